/*
 * Draws one portal's route and keeps its waypoints. m_points holds them in route order, and
 * _getCheckpointPath adds start and finish around them, so the number of a segment is also the
 * index in m_points where a new waypoint on it belongs. While the route is open,
 * CheckpointControler calls draw() each frame; a closed route shows its start marker, and its
 * lines while the pointer is over that marker. A Checkpoint has a position, which follows the
 * pointer during a drag, and a cell, which changes only when the drop is accepted.
 */
#include "tools/drive/legacy/way.h"

#include <cmath>

#include "base/maths.h"
#include "battle/portals/portal_tab.h"
#include "battle/portals/route.h"
#include "world/orders/sending.h"

namespace qor::legacy {
namespace {

constexpr int TILE = MapConfig::TILE_WIDTH;
constexpr uint32_t LINE = 0xFFFFFFFF, PREVIEW = 0x804FE0FF, NEW_LINE = 0xFF6FC0CA, FULL = 0xFFFF0000;

}  // namespace

Checkpoint::Checkpoint(BattleGui& gui, GridPoint onCell)
    : cell(onCell), m_gui(gui), m_onlyAir(makeSymbol("CheckPointStatus_AIR")) {
    name = "checkpointControler";
    handCursor = doubleClickEnabled = true;
    childrenPointerEnabled = false;
    addAt(m_index, {14, 6});
    addAt(*m_onlyAir, {-35, -35});
    settle();
}

void Checkpoint::settle() { _setPosition(_gridToScreenCenter(cell, TILE)); }

void Checkpoint::_setPosition(IntPoint to) {
    x = to._x;
    y = to._y;
    const GridTileDefinition& tile = m_gui.world._getMapLogic()._getMapObjectByPixel(to);
    // isFree asks only about air waypoints, so this symbol tells the player where a ground
    // waypoint can't be placed.
    m_onlyAir->visible = !tile._canBeGroundWaypointPlaced(m_gui.player._getMapPosition());
    const char* const skin = tile._isUsedByBuilding() ? "GUI_CHECKPOINT_ATTACK" : "GUI_CHECKPOINT_NORMAL";
    // This runs each frame during a drag, and without the comparison each call would create a new
    // animation.
    if (m_skinName == skin) return;
    m_skinName = skin;
    m_skin = centredAnimation(m_gui.view._getStage(), skin);
    add(*m_skin, 0);
}

void Checkpoint::_setIndexTextInfo(int index) { m_index.setText(std::to_string(index)); }

Way::Way(BattleGui& gui, const Portal& portal)
    : m_gui(gui),
      m_portal(portal),
      m_start(portal._getPortalDefinition().buttonPosition),
      m_goal(_gridToScreenCenter(portal._getFinishPlace().gridCoordinate, TILE)),
      m_end(centredAnimation(gui.view._getStage(), "GUI_CHECKPOINT_FINAL")),
      m_letter(DISPLAY_FONT, 25, 0xFFFFFF) {
    pointerEnabled = m_lines.pointerEnabled = m_lines.childrenPointerEnabled = false;
    add(m_lines);
    addAt(*m_end, {double(m_goal._x), double(m_goal._y)});
    m_startMark.name = "checkpointControler";
    m_startMark.handCursor = true;
    m_startMark.childrenPointerEnabled = false;
    m_letter.setText(portalLetter(portal._getId()));
    addAt(m_startMark, {double(m_start._x), double(m_start._y)});
    m_startMark.click.add(*this, &Way::onClick);
    m_startMark.enter.add(*this, &Way::_viewWay);
    m_startMark.leave.add(*this, &Way::onLeave);
    _show(false);
}

void Way::_show(bool shown) {
    m_shown = shown;
    m_startSkin = centredAnimation(m_gui.view._getStage(),
                                   shown ? "GUI_CHECKPOINT_START_OPEN" : "GUI_CHECKPOINT_START_CLOSE");
    m_startMark.add(*m_startSkin);
    // Added again, so that the letter lies above the new skin.
    m_startMark.addAt(m_letter, {-13, -16});
    m_end->visible = shown;
    for (const auto& point : m_points) point->visible = shown;
    // Removes a preview on opening and the route on closing. draw() fills an open route again at
    // the next frame.
    m_lines.removeAll();
}

Checkpoint& Way::_addCheckpoint(GridPoint cell, size_t index) {
    const auto place = m_points.begin() + static_cast<ptrdiff_t>(index);
    // With two waypoints, index 1 makes the new one number 2 and the old second one number 3.
    // `index` may equal the size, which appends.
    Checkpoint& made = **m_points.insert(place, make<Checkpoint>(m_gui, cell));
    add(made);
    renumber();
    return made;
}

void Way::_removeCheckpoint(const Checkpoint& point) {
    std::erase_if(m_points, [&](const auto& each) { return each.get() == &point; });
    renumber();
}

void Way::renumber() {
    for (size_t i = 0; i < m_points.size(); ++i) m_points[i]->_setIndexTextInfo(static_cast<int>(i) + 1);
}

bool Way::isFree(GridPoint cell, const Checkpoint* dragged) const {
    const GridTileDefinition& tile = m_gui.world._getMapLogic()._getMapObjectByPosition(cell);
    if (!tile._canBeAirWaypointPlaced(m_gui.player._getMapPosition())) return false;
    // Start and finish count too: 3 waypoints give 5, so a fourth needs a MAX_WAYPOINTS of at
    // least 6. A dragged waypoint is already counted, so the limit doesn't apply to it.
    if (!dragged && std::ssize(m_points) + 2 >= MAX_WAYPOINTS) return false;
    if (cell == m_portal._getPortalDefinition().firstGridTile) return false;
    if (cell == m_portal._getFinishPlace().gridCoordinate) return false;
    // The dragged waypoint doesn't block its own cell and can be dropped there again.
    return std::none_of(m_points.begin(), m_points.end(),
                        [&](const auto& point) { return point.get() != dragged && point->cell == cell; });
}

std::vector<IntPoint> Way::_getCheckpointPath() const {
    std::vector<IntPoint> path{m_start};
    for (const auto& point : m_points) path.push_back(point->_getPosition());
    path.push_back(m_goal);
    return path;
}

void Way::draw(const std::optional<NewCheckpoint>& newCheckpoint) {
    m_lines.removeAll();
    const std::vector<IntPoint> path = _getCheckpointPath();
    for (size_t i = 1; i < path.size(); ++i) line(path[i - 1], path[i], 2, LINE);
    if (!newCheckpoint) return;
    const uint32_t color = _canDeployNewCheckPoint() ? NEW_LINE : FULL;
    line(path[newCheckpoint->segment], newCheckpoint->at, 1, color);
    line(newCheckpoint->at, path[newCheckpoint->segment + 1], 1, color);
}

void Way::line(IntPoint from, IntPoint to, int thickness, uint32_t color) {
    // The line is a flat bar that starts at `from` and is then rotated: dx 30 and dy 40 give a
    // length of 50 and about 53 degrees.
    const double dx = to._x - from._x, dy = to._y - from._y;
    FilledRectangle& drawn = m_lines.addOwnedAt(make<FilledRectangle>(std::hypot(dx, dy), thickness, color),
                                                {double(from._x), double(from._y)});
    drawn.rotation = std::atan2(dy, dx) * 180 / PI;
}

void Way::_viewWay(PointerEvent&) {
    if (m_shown) return;
    const std::vector<IntPoint> path = _getCheckpointPath();
    for (size_t i = 1; i < path.size(); ++i) line(path[i - 1], path[i], 1, PREVIEW);
}

void Way::onLeave(PointerEvent&) {
    if (!m_shown) m_lines.removeAll();
}

}  // namespace qor::legacy
