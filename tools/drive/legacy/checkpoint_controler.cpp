/*
 * Lets the pointer edit the one route that is open. Each frame, onFrame either moves the dragged
 * waypoint or asks segmentAt which part of the route the pointer is near, and then showDetector
 * and Way::draw show the result. onPress fixes that part, and onRelease inserts the new waypoint
 * there or gives a dragged one its new cell. m_segment, m_isPlacing and m_dragged carry this state
 * between the handlers. release() clears all three, so the code that closes the route or removes
 * waypoints calls it first.
 */
#include "tools/drive/legacy/checkpoint_controler.h"

#include <fmt/format.h>

#include "base/geometry.h"

namespace qor::legacy {
namespace {

constexpr int TILE = MapConfig::TILE_WIDTH;
// Without Control, a press up to 35 pixels from a point of the route is left to the marker there.
// A segment counts only below 50, so at 40 a press inserts a waypoint and at exactly 50 it
// doesn't.
constexpr int MIN_TO_WAYPOINT = 35, MAX_TO_ROUTE = 50;  // distances of a new waypoint, in pixels
constexpr uint32_t ALLOWED = 0x7700CC00, REFUSED = 0x77FF0000;

}  // namespace

CheckpointControler::CheckpointControler(BattleGui& gui)
    : m_gui(gui),
      m_tile(TILE, TILE, ALLOWED),
      m_yes(makeSymbol("CheckPointStatus_CanAdd")),
      m_no(makeSymbol("CheckPointStatus_CanNotAdd")) {
    name = "checkpointControler";
    pointerEnabled = false;
    for (const auto& portal : gui.player._getPortals()) {
        m_ways.push_back(make<Way>(gui, *portal));
        // _openWay and cells() use the portal's id as an index into m_ways, so the ids must count
        // up from 0 in the order of _getPortals().
        m_ways.back()->clicked = [this, id = portal->_getId()] { _wayClicked(id); };
        add(*m_ways.back());
    }
    m_info.pointerEnabled = m_info.childrenPointerEnabled = false;
    m_info.addAt(*m_yes, {15, -45});
    m_info.addAt(*m_no, {15, -45});
    m_info.addAt(m_count, {45, -42});
    // Index 0 puts the tile below the routes, while m_info is added last and lies above them.
    add(m_tile, 0);
    add(m_info);
    m_tile.visible = m_info.visible = false;

    gui.view._getStage()._addGraphicsContainerToStage(*this, CURSOR);
    gui.stage._keyDown.add(*this, &CheckpointControler::onKey);
    gui.stage._keyUp.add(*this, &CheckpointControler::onKey);
    gui.stage._press.add(*this, &CheckpointControler::onPress);
    gui.stage._release.add(*this, &CheckpointControler::onRelease);
    gui.stage._onEnterFrame.add(*this, &CheckpointControler::onFrame);
}

void CheckpointControler::_openWay(int portal) {
    _closeWay();
    m_open = m_ways[portal].get();
    m_open->_show(true);
}

void CheckpointControler::_closeWay() {
    if (!m_open) return;
    release();
    m_open->_show(false);
    m_open = nullptr;
    // Key events are ignored while no route is open, so a Control key noted earlier would
    // otherwise carry over to the next route.
    m_toLast = false;
    m_tile.visible = m_info.visible = false;
}

std::vector<GridPoint> CheckpointControler::cells(int portal) const {
    std::vector<GridPoint> cells;
    for (const auto& point : m_ways[portal]->_getAllCheckpoint()) cells.push_back(point->cell);
    return cells;
}

void CheckpointControler::onKey(KeyEvent& event) {
    if (!m_open || m_gui.panels._isOpened(GuiCoordinator::INSTANT_MESSENGER)) return;
    m_toLast = event.ctrl;
    if (!event.shift) return;
    release();
    while (!m_open->_getAllCheckpoint().empty())
        m_open->_removeCheckpoint(*m_open->_getAllCheckpoint().back());
}

IntPoint CheckpointControler::pointer() const {
    return _getIntPointFromPoint(stageToLocal(m_gui.stage._getStage()->pointer()));
}

void CheckpointControler::onFrame() {
    if (!m_open) return;
    const IntPoint at = pointer();
    // While a waypoint is being placed, m_segment keeps its value from the press, so the waypoint
    // goes into that part even if the pointer is released near another one.
    if (m_dragged)
        m_dragged->_setPosition(at);
    else if (!m_isPlacing)
        m_segment = segmentAt(at);
    showDetector(_screenToGrid(at, TILE));
    m_open->draw(m_segment ? std::optional(Way::NewCheckpoint{*m_segment, at}) : std::nullopt);
}

// Returns nothing while the pointer is over a panel, because a press is meant for the panel then.
std::optional<size_t> CheckpointControler::segmentAt(IntPoint place) const {
    const Input& input = m_gui.stage._getStage()->input;
    if (!m_gui.view._getStage().contains(input.hitTest(input.pointer()))) return {};
    const std::vector<IntPoint> path = m_open->_getCheckpointPath();
    // This is the last segment, as the path contains start and finish too. With 3 waypoints it has
    // 5 points, and segment 3 leads from the last waypoint to the finish.
    if (m_toLast) return path.size() - 2;
    for (const IntPoint point : path)
        if (_getLenght(point, place) <= MIN_TO_WAYPOINT) return {};
    std::optional<size_t> nearest;
    int least = MAX_TO_ROUTE;
    for (size_t i = 0; i + 1 < path.size(); ++i) {
        const auto distance = _getDistancePointToLine(path[i], path[i + 1], place);
        if (!distance || *distance >= least) continue;
        least = *distance;
        nearest = i;
    }
    return nearest;
}

void CheckpointControler::showDetector(GridPoint cell) {
    m_tile.visible = m_segment || m_dragged;
    m_info.visible = m_segment.has_value();
    if (!m_tile.visible) return;
    const IntPoint corner = _screenTopLeftScreenGrid(cell, TILE), at = pointer();
    m_tile.x = corner._x;
    m_tile.y = corner._y;
    const bool free = m_open->isFree(cell, m_dragged), fits = free && m_open->_canDeployNewCheckPoint();
    m_tile.color = free ? ALLOWED : REFUSED;
    m_info.x = at._x;
    m_info.y = at._y;
    m_yes->visible = fits;
    m_no->visible = !fits;
    m_count.setText(fmt::format("{}/{}", m_open->_getAllCheckpoint().size(), Way::MAX_CHECKPOINTS));
}

void CheckpointControler::onPress(PointerEvent& event) {
    // With Control, there is a segment even over a waypoint, so a press that onDrag has already
    // taken must be ignored here.
    if (m_dragged || !m_segment || !m_gui.view._getStage().contains(event.target)) return;
    m_isPlacing = true;
    m_gui._checkpointsStartedDrag(true);
}

void CheckpointControler::onRelease(PointerEvent&) {
    const GridPoint cell = _screenToGrid(pointer(), TILE);
    // If the cell isn't free, `cell` stays as it was and release() moves the marker back there.
    if (m_dragged && m_open->isFree(cell, m_dragged)) m_dragged->cell = cell;
    if (m_isPlacing && m_open->isFree(cell, nullptr) && m_open->_canDeployNewCheckPoint()) {
        Checkpoint& point = m_open->_addCheckpoint(cell, *m_segment);
        point.press.add(*this, &CheckpointControler::onDrag);
        point.doubleClick.add(*this, &CheckpointControler::onDoubleClick);
    }
    release();
}

void CheckpointControler::onDrag(PointerEvent& event) {
    m_dragged = static_cast<Checkpoint*>(event.currentTarget);
    m_segment.reset();
    m_gui._checkpointsStartedDrag(true);
}

void CheckpointControler::onDoubleClick(PointerEvent& event) {
    release();
    m_open->_removeCheckpoint(*static_cast<Checkpoint*>(event.currentTarget));
}

// Ends all dragging, and resets `m_segment`, because the player may open another route next.
void CheckpointControler::release() {
    m_segment.reset();
    if (!m_dragged && !m_isPlacing) return;
    if (m_dragged) m_dragged->settle();
    m_dragged = nullptr;
    m_isPlacing = false;
    m_gui._checkpointsStartedDrag(false);
}

}  // namespace qor::legacy
