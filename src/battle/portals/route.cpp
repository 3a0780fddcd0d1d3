/*
 * Lets the player edit a portal's route: waypoints between a fixed start and finish. Only an open
 * route listens to the stage. A press finds a waypoint or creates one in begin() and hands it to
 * `m_drags`; the release comes back through RoutePoint::dragEnded() to released(), which inserts,
 * moves or removes the waypoint. Point indices count the start as 0 and the finish as count() - 1,
 * and segment i joins points i and i + 1. Waypoints being created are in `m_new`, the preview
 * under the mouse is `m_hover`, and neither belongs to cells().
 */
#include "battle/portals/route.h"

#include <fmt/format.h>

#include <cmath>

#include "base/geometry.h"
#include "base/maths.h"
#include "battle/portals/portal_tab.h"
#include "world/entities/entity.h"
#include "world/map/map_logic.h"
#include "world/orders/sending.h"

namespace qor {
namespace {

constexpr int TILE = MapConfig::TILE_WIDTH;
constexpr int FRAMES_BEFORE_DRAG = 3;  // a shorter press on a waypoint removes it
constexpr double NEW_POINT_OPACITY = 0.7;

constexpr uint32_t ALLOWED = 0x7700CC00, REFUSED = 0x77FF0000;
constexpr int LINE_PICTURE_WIDTH = 75;

// Each color fills one row of pixels, so the number of colors is the thickness of the line.
std::shared_ptr<const BitmapData> linePicture(std::initializer_list<uint32_t> rows) {
    auto made = std::make_shared<BitmapData>(LINE_PICTURE_WIDTH, static_cast<int>(rows.size()));
    int y = 0;
    for (const uint32_t color : rows) {
        made->fill({0, y, LINE_PICTURE_WIDTH, y + 1}, color);
        ++y;
    }
    return made;
}

void centre(DisplayObject& mark) {
    const Rectangle area = mark.localBounds();
    mark.moveTo({-std::round(area.width / 2), -std::round(area.height / 2)});
}

}  // namespace

Own<Render> centredAnimation(Gstage& field, std::string_view name) {
    Own<Render> render = field._getPictures()._getRender(name);
    render->_setRegistrationPoint({0.5, 0.5});
    render->_setLoobDefinition(RenderLoopDefinition::SIMPLE_LOOP);
    return render;
}

RoutePoint::RoutePoint(Route& route, IntPoint place, int intoSegment)
    : segment(intoSegment),
      cell(_screenToGrid(place, TILE)),
      m_route(route),
      m_tile(TILE - 2, TILE - 2, 0),
      m_canAdd(makeSymbol("CheckPointStatus_CanAdd")),
      m_canNotAdd(makeSymbol("CheckPointStatus_CanNotAdd")),
      m_overBuildings(makeSymbol("CheckPointStatus_AIR")) {
    handCursor = !isNew();
    // A new waypoint is below the pointer; if it took part in hit tests, hover() would find it
    // instead of the battlefield.
    pointerEnabled = !isNew();
    // Events then have the waypoint itself as target, which begin() compares with `m_points`.
    childrenPointerEnabled = false;
    centre(*m_canAdd);
    centre(*m_canNotAdd);
    m_overBuildings->x = m_overBuildings->y = -35;
    // A new waypoint stays where the pointer is; a placed one goes to the center of its cell.
    if (isNew())
        dragTo(place);
    else
        settle();
}

// The waypoint follows the pointer freely while `m_tile` stays on the grid cell below it.
void RoutePoint::dragTo(IntPoint to) {
    moveTo(to);
    const IntPoint corner = _screenTopLeftScreen(to, TILE);
    m_tile.moveTo({corner._x - x, corner._y - y});
    // Moving within a cell changes none of the checks in refresh(), so they run only on entering
    // another.
    if (const GridPoint over = _screenToGrid(to, TILE); over != m_checkedCell) refresh();
}

void RoutePoint::settle() { dragTo(_gridToScreenCenter(cell, TILE)); }

void RoutePoint::refresh() {
    m_checkedCell = _screenToGrid(at(), TILE);
    const GridTileDefinition& tile =
        m_route.m_gui.world._getMapLogic()._getMapObjectByPosition(m_checkedCell);
    const int side = m_route.m_gui.player._getMapPosition();
    const bool forAir = tile._canBeAirWaypointPlaced(side);
    // A placed waypoint is already counted, so the limit applies only to new ones.
    const bool room = !isNew() || m_route.count() < MAX_WAYPOINTS;
    m_fits = forAir && room && m_route.isCellFree(m_checkedCell, this);

    setSkin(tile._isUsedByBuilding() ? "GUI_CHECKPOINT_ATTACK" : "GUI_CHECKPOINT_NORMAL");
    m_tile.color = m_fits ? ALLOWED : REFUSED;
    showMark(m_tile, m_isDragged || isNew());
    // Goes to the back after setSkin() has put a new picture there, so the tile lies behind it.
    add(m_tile, 0);
    showMark(*m_canAdd, isNew() && m_fits);
    showMark(*m_canNotAdd, !m_fits);
    const bool onlyForAir = forAir && !tile._canBeGroundWaypointPlaced(side);
    showMark(*m_overBuildings, onlyForAir);
    tooltip = onlyForAir ? "Aircraft fly over it, the others pass by" : "";
}

void RoutePoint::showMark(DisplayObject& mark, bool shown) {
    if (mark.parent() != this) add(mark);
    mark.visible = shown;
}

void RoutePoint::setSkin(std::string_view render) {
    // Keeping the same picture lets its animation run on instead of starting again.
    if (m_skinName == render) return;
    m_skinName = render;
    m_skin = centredAnimation(m_route.m_gui.view._getStage(), render);
    m_skin->alpha = isNew() ? NEW_POINT_OPACITY : 1;
    add(*m_skin, 0);
}

void RoutePoint::dragStarted() {
    m_isDragged = true;
    // Adding it again puts it in front of the other waypoints.
    if (!isNew()) parent()->add(*this);
    refresh();
}

// `m_isDragged` is cleared first, because released() may destroy this waypoint; nothing may use
// its members afterwards.
void RoutePoint::dragEnded() { m_route.released(*this, std::exchange(m_isDragged, false)); }

// Distances in pixels, for a mouse or for fingers, which are less precise and hide what is below them.
struct Route::PointerDistances {
    int minToStart, minToPoint;  // a new waypoint keeps this distance from the start and other waypoints
    int maxToLine;               // a press this close to the route inserts a waypoint
    IntPoint dragOffset, newPointOffset;  // position of the waypoint relative to the pointer
};

const Route::PointerDistances& Route::distances() const {
    static constexpr PointerDistances MOUSE_DISTANCES{55, 30, 55, {0, 0}, {0, 0}},
        FINGER_DISTANCES{70, 55, 50, {-5, -30}, {-5, -25}};
    return byFinger() ? FINGER_DISTANCES : MOUSE_DISTANCES;
}

Route::Route(BattleGui& gui, const Portal& portal)
    : m_gui(gui),
      m_portal(portal),
      m_start(portal._getPortalDefinition().buttonPosition),
      m_finish(_screenCenterScreen(portal._getFinishPlace().finishAnimPoint, TILE)),
      m_startTap(m_startMark, [this] { startTapped(); }),
      m_finishSkin(centredAnimation(gui.view._getStage(), "GUI_CHECKPOINT_FINAL")),
      m_letter(DISPLAY_FONT, 30, 0xFFFFFF) {
    pointerEnabled = m_lines.pointerEnabled = m_lines.childrenPointerEnabled = false;
    add(m_lines);
    m_finishSkin->moveTo(m_finish);
    add(*m_finishSkin);
    m_startMark.name = "MAP_DRAG";  // objects with this name can be used to drag the battlefield
    m_startMark.handCursor = true;
    m_startMark.childrenPointerEnabled = false;
    m_startMark.moveTo(m_start);
    m_letter.setText(portalLetter(portal._getId()));
    add(m_startMark);
    // _open() returns early if nothing changes, so this makes the next call set the closed look.
    m_open = true;
    _open(false);
}

void Route::showStart(const char* render, double letterSize, Point letterAt) {
    m_startSkin = centredAnimation(m_gui.view._getStage(), render);
    m_startMark.add(*m_startSkin);
    m_letter.setFont(DISPLAY_FONT, letterSize);
    m_startMark.addAt(m_letter, letterAt);
}

void Route::_open(bool open) {
    if (m_open == open) return;
    m_open = open;
    const auto listen = [&](auto& signal, auto call) {
        open ? signal.add(*this, call) : signal.remove(*this, call);
    };
    listen(m_gui.stage._onEnterFrame, &Route::frame);
    listen(m_gui.stage._touchBegin, &Route::onTouchBegin);
    listen(m_gui.stage._touchMove, &Route::onTouchMove);
    listen(m_gui.stage._touchEnd, &Route::onTouchEnd);
    listen(m_gui.stage._press, &Route::onPress);
    listen(m_gui.stage._release, &Route::onRelease);
    if (open) {
        showStart("GUI_CHECKPOINT_START_OPEN", 30, {-14, -19});
        refresh();
        if (parent()) parent()->add(*this, 0);  // behind the letters of the other routes
    } else {
        showStart("GUI_CHECKPOINT_START_CLOSE", 25, {-13, -16});
        m_hover = nullptr;
        // Ending the drags leads to released(), which must not insert or remove waypoints just
        // because the route closes. A dragged waypoint still takes its new cell if it fits.
        m_closing = true;
        m_drags._removeAllActualDrags();
        m_closing = false;
        emitEditing();
    }
    m_lines.visible = m_finishSkin->visible = open;
    for (const auto& point : m_points) point->visible = open;
}

void Route::refresh() {
    if (!m_open) return;
    for (const auto& point : m_points) point->refresh();
    for (const auto& point : m_new) point->refresh();
    if (m_hover) m_hover->refresh();
}

void Route::_removeAllCheckpoint() {
    while (!m_points.empty()) removePoint(*m_points.back());
    refresh();
}

std::vector<GridPoint> Route::cells() const {
    std::vector<GridPoint> cells;
    for (const auto& point : m_points) cells.push_back(point->cell);
    return cells;
}

IntPoint Route::drawnAt(int index) const {
    // With two waypoints, count() is 4: index 0 is the start, 1 and 2 are `m_points[0]` and
    // `m_points[1]`, and 3 is the finish.
    return index == 0 ? m_start : index == count() - 1 ? m_finish : m_points[index - 1]->at();
}

GridPoint Route::cellOf(int index) const {
    // For a waypoint, this is its last accepted cell, even while it is dragged elsewhere.
    return index > 0 && index < count() - 1 ? m_points[index - 1]->cell : _screenToGrid(drawnAt(index), TILE);
}

IntPoint Route::passedAt(int index) const {
    // At both ends, the cell comes from the portal's data, not from the place where the mark is
    // drawn.
    const GridPoint cell = index == 0             ? m_portal._getPortalDefinition().firstGridTile
                           : index == count() - 1 ? m_portal._getFinishPlace().gridCoordinate
                                                  : cellOf(index);
    return _gridToScreenCenter(cell, TILE);
}

bool Route::isCellFree(GridPoint cell, const RoutePoint* except) const {
    // Includes the start and the finish. `except` lets a waypoint be dropped back on its own cell.
    for (int i = 0; i < count(); ++i) {
        const bool middle = i > 0 && i < count() - 1;
        if ((!middle || m_points[i - 1].get() != except) && cellOf(i) == cell) return false;
    }
    return true;
}

// Returns the segment into which a press at `place` inserts a waypoint, if any.
std::optional<int> Route::segmentAt(IntPoint place) const {
    for (int i = 0; i < count(); ++i) {
        // No waypoint is inserted on or near an existing point, whichever segment is closest.
        if (_screenToGrid(drawnAt(i), TILE) == _screenToGrid(place, TILE)) return {};
        if (_getLenght(passedAt(i), place) <= (i == 0 ? distances().minToStart : distances().minToPoint))
            return {};
    }
    // With two waypoints this is segment 2, which leads to the finish.
    if (m_toLast) return count() - 2;
    std::optional<int> nearest;
    int least = distances().maxToLine;
    for (int i = 0; i < count() - 1; ++i) {
        const auto distance = _getDistancePointToLine(drawnAt(i), drawnAt(i + 1), place);
        if (!distance || *distance >= least) continue;
        least = *distance;
        nearest = i;
    }
    return nearest;
}

IntPoint Route::placeOf(Point onStage) const { return _getIntPointFromPoint(stageToLocal(onStage)); }

// Returns whether a press on `target` may create a waypoint.
bool Route::canBeginOn(const Interactive& target) const {
    const auto* const button = dynamic_cast<const GuiButton*>(&target);
    // A tower's button keeps its own press; anything else on the battlefield may start a waypoint.
    return m_gui.view._getStage().contains(target) && !(button && button->object.entity->isTower());
}

// onTouchBegin() has already handled a finger's press.
void Route::onPress(PointerEvent& event) {
    if (!byFinger()) begin(event, MOUSE);
}

void Route::begin(const PointerEvent& event, int pointer) {
    m_hover = nullptr;
    const IntPoint place = placeOf(event.stagePosition);
    RoutePoint* held = nullptr;
    for (const auto& point : m_points)
        if (&event.target == point.get()) held = point.get();
    if (!held && canBeginOn(event.target)) {
        if (const auto segment = segmentAt(place)) {
            m_new.push_back(make<RoutePoint>(*this, place, *segment));
            held = m_new.back().get();
            add(*held);
        }
    }
    if (!held) return;
    // A new waypoint is dragged at once. A placed one waits for some frames, so that a tap can be
    // told from a drag.
    m_drags._addDragObject(*held, pointer, place,
                           held->isNew() ? distances().newPointOffset : distances().dragOffset,
                           held->isNew() ? 0 : FRAMES_BEFORE_DRAG);
    m_drags._startDragID(pointer, place);
    emitEditing();
}

void Route::end(const PointerEvent& event, int pointer) {
    m_drags._removeDragID(pointer, placeOf(event.stagePosition));
    emitEditing();
}

void Route::frame() {
    // The mouse has no listener for moves here, so its position is passed on in each frame.
    m_drags._startDragID(MOUSE, placeOf(stage()->pointer()));
    hover();
    m_drags._update();
    // Last, so that the lines end where the waypoints are after this frame's moves.
    drawLines();
}

void Route::hover() {
    const Input& input = stage()->input;
    const IntPoint place = placeOf(input.pointer());
    // Only a mouse that isn't pressed gets a preview, since a finger has no position between
    // touches.
    const bool begins = !byFinger() && !input.pressed() && canBeginOn(input.hitTest(input.pointer()));
    const auto segment = begins ? segmentAt(place) : std::nullopt;
    if (!segment) {
        m_hover = nullptr;
        return;
    }
    if (!m_hover) {
        m_hover = make<RoutePoint>(*this, place, *segment);
        add(*m_hover, m_lines.index() + 1);
    }
    m_hover->segment = *segment;
    m_hover->dragTo(place);
}

// A new waypoint that fits is replaced by a placed one; a dragged waypoint moves or returns; a
// tapped waypoint disappears.
void Route::released(RoutePoint& point, bool wasDragged) {
    if (point.isNew()) {
        if (point.fits() && !m_closing) {
            // Segment 0 leads to the first waypoint, so the new one goes before the element with
            // the segment's number.
            const auto place = m_points.begin() + point.segment;
            add(**m_points.insert(place, make<RoutePoint>(*this, point.at())));
        } else if (count() == MAX_WAYPOINTS && !m_closing) {
            m_gui.notifier._guiCoordAskedWriteToConsole(
                fmt::format("A way has no more than {} points.", MAX_WAYPOINTS - 2));
        }
        // Destroys `point`, which must not be used after this.
        std::erase_if(m_new, [&](const auto& each) { return each.get() == &point; });
    } else if (wasDragged) {
        // If it doesn't fit, `cell` is unchanged and settle() takes the waypoint back there.
        if (point.fits()) point.cell = _screenToGrid(point.at(), TILE);
        point.settle();
    } else if (!m_closing) {
        removePoint(point);  // a tap removes the waypoint
    }
    // This change may affect where another finger can place its waypoint.
    refresh();
}

void Route::removePoint(RoutePoint& point) {
    const auto place = std::find_if(m_points.begin(), m_points.end(),
                                    [&](const auto& each) { return each.get() == &point; });
    // Keeps the waypoint alive until the function ends, when `m_points` and the segment numbers
    // agree again.
    const Own<RoutePoint> gone = std::move(*place);
    // Segments `index` and `index` + 1 become one. Without `m_points[1]`, segment 1 keeps its
    // number and segment 2 becomes 1.
    const int index = static_cast<int>(place - m_points.begin());
    m_points.erase(place);
    // Segments behind the removed waypoint have new numbers.
    for (const auto& placed : m_new)
        if (placed->segment > index) --placed->segment;
}

void Route::emitEditing() {
    const bool editing = m_drags._totalDragIDs() > 0;
    // Emits only on a change, so begin() and end() can call this for each finger.
    if (std::exchange(m_editing, editing) != editing) m_gui._checkpointsStartedDrag(editing);
}

void Route::drawLines() {
    static const auto LINE = linePicture({0xFFFFFFFF, 0xFFCCCCCC, 0xFFCCCCCC, 0xFFFFFFFF}),
                      FITS = linePicture({0xFF00CC00, 0xFF00CC00}),
                      REFUSES = linePicture({0xFFCC0000, 0xFFCC0000});
    size_t drawn = 0;
    const auto draw = [&](IntPoint from, IntPoint to, const std::shared_ptr<const BitmapData>& pixels) {
        // Pictures from the previous frame are used again, and one is made only when they run out.
        if (drawn == m_linePictures.size()) {
            m_linePictures.push_back(make<Bitmap>());
            m_linePictures.back()->smooth = true;
            m_lines.add(*m_linePictures.back());
        }
        Bitmap& line = *m_linePictures[drawn++];
        line.pixels = pixels;
        line.moveTo(from);
        line.rotation = std::atan2(to._y - from._y, to._x - from._x) * 180 / PI;
        // A line of 150 pixels is the picture stretched to twice its width.
        line.scaleX = double(_getLenght(from, to)) / LINE_PICTURE_WIDTH;
    };
    for (int i = 0; i < count() - 1; ++i) draw(drawnAt(i), drawnAt(i + 1), LINE);
    const auto drawNew = [&](const RoutePoint& point) {
        const auto& pixels = point.fits() ? FITS : REFUSES;
        draw(point.at(), drawnAt(point.segment), pixels);
        draw(drawnAt(point.segment + 1), point.at(), pixels);
    };
    for (const auto& point : m_new) drawNew(*point);
    if (m_hover) drawNew(*m_hover);
    // Removes pictures left from a frame with more lines.
    m_linePictures.resize(drawn);
}

}  // namespace qor
