/*
 * Moves a tower's icon with the pointer and marks the tiles where the tower can't stand.
 * Activation stores the tower, puts the cursor on the stage and subscribes `onFrame`; deactivation
 * takes both back. The icon moves in each frame, but marks, range and reason are worked out again
 * only when the pointer reaches another cell or the map has changed. A release that ends a held
 * press emits the cell.
 */
#include "battle/cursor/build_cursor.h"

#include <cmath>

#include "display/settings.h"
#include "display/tween.h"
#include "gui/gestures.h"
#include "world/config/entity_factory.h"
#include "world/map/map_logic.h"

namespace qor {
namespace {

constexpr int TILE = MapConfig::TILE_WIDTH;
constexpr int GRID_SIZE = 9;  // width and height, in tiles
constexpr int MARK_SHIFT = 1;
constexpr int REASON_ABOVE = -56, REASON_BELOW = TILE + 4;
constexpr int REASON_STAY_FRAMES = 45, REASON_FADE_FRAMES = 15;

// Returns the opacity of the mark on a forbidden tile. `distance`: from the cursor, in tiles.
double opacityAt(double distance) {
    // Full strength up to 7/3 tiles, then a linear fade: distance 2 gives 0.7, distance 3 gives
    // 0.3, and 3.5 or more gives 0. The corners of the square therefore stay empty.
    constexpr double MAX_OPACITY = 0.7, FADE_START = 7 / 3.0, FADE_END = 3.5;
    return MAX_OPACITY * std::clamp((FADE_END - distance) / (FADE_END - FADE_START), 0.0, 1.0);
}

// Returns why the tower can't be built on the tile. Empty if it can, or if the reason is visible on the map.
const char* reasonOf(BuildPlace answer, const GridTileDefinition& tile, const BaseEntityFactory& tower) {
    if (answer == BuildPlace::BLOCKING) return "The enemy needs a way through";
    if (answer != BuildPlace::FORBIDDEN) return "";
    if (!tile.build[tower._getPlayer()._getMapPosition()])
        return tile._isWalkable() ? "Outside your building ground" : "";
    if (tile.isHarvestPlant()) return "Only for mines";
    const TowerFactorySettings& type = tower._getSettings();
    // A mine is recognised by what it lacks: weapons and extra modules.
    const bool isMine = type.fire.empty() && type.extraModules.empty();
    return isMine ? "Mines need a harvest plant" : "";
}

}  // namespace

CursorAnimator::CursorAnimator(BattleGui& gui)
    : m_gui(gui),
      m_ground(gui.view._getStage()._widthGstage(), gui.view._getStage()._heightGstage(), 0),
      m_grid(makeSymbol("Gui_BuildPlace_BuildGrid")),
      m_allowed(makeSymbol("Gui_BuildPlace_Allowed")) {
    childrenPointerEnabled = false;
    add(m_ground);
    add(m_marks);

    // The integer division gives -4, so four of the nine tiles lie on each side of the cursor's
    // cell.
    m_grid->x = m_grid->y = -GRID_SIZE / 2 * TILE;
    m_marks.add(*m_grid);
    m_allowed->x = m_allowed->y = MARK_SHIFT;
    m_allowed->blend = Blend::add;
    m_marks.add(*m_allowed);
    for (int i = 0; i < DETECT_SIZE * DETECT_SIZE; ++i) {
        // Turns the index into an offset from the cursor: 0 is (-3, -3), 24 is the middle (0, 0)
        // and 48 is (3, 3). `updateMarks` relies on the same order.
        const int column = i % DETECT_SIZE - DETECT_SIZE / 2, row = i / DETECT_SIZE - DETECT_SIZE / 2;
        m_forbidden[i] = makeSymbol("Gui_BuildPlace_NotAllowed");
        m_forbidden[i]->moveTo(IntPoint{column * TILE + MARK_SHIFT, row * TILE + MARK_SHIFT});
        m_forbidden[i]->alpha = column == 0 && row == 0 ? 1 : opacityAt(std::hypot(column, row));
        m_marks.add(*m_forbidden[i]);
    }
    m_range.x = m_range.y = (TILE + 1) / 2;
    m_marks.add(m_range);
    m_reason.setBackground(0xD8000000);

    enter.add(*this, &CursorAnimator::onEnter);
    leave.add(*this, &CursorAnimator::onLeave);
    press.add(*this, &CursorAnimator::onPress);
    release.add(*this, &CursorAnimator::onRelease);
    // Listens on the stage, so that a press also ends when the pointer is released outside the
    // cursor.
    gui.stage._release.add(*this, &CursorAnimator::onAnyRelease);
    gui._cursorActivationRequired.add(*this, &CursorAnimator::onActivated);
    gui._cursorDeativationRequired.add(*this, &CursorAnimator::onDeactivated);
    gui.notifier._guiNotifMapDefChanged.add(*this, &CursorAnimator::onMapChanged);
}

void CursorAnimator::onActivated(const BaseEntityFactory& tower) {
    // Also stops the fade of a text left over from the last use, which would otherwise go on to
    // remove the new text.
    showReason("");
    m_tower = &tower;
    // Forces new marks for the new tower, even if the pointer is still in the same cell as last
    // time.
    m_areMarksCurrent = false;
    m_icon = makeSymbol(tower._getSettings().gui->buildPlaceIconId);
    add(*m_icon);
    // Must precede `beginPress` and `onFrame`, which read the pointer through `stage()`.
    m_gui.view._getStage()._addGraphicsContainerToStage(*this, CURSOR);
    // Counts the press in the tower menu as begun here, so the player can drag a tower onto the
    // battlefield and release it there.
    beginPress();
    setVisible(false);  // until the pointer enters the battlefield
    m_gui.stage._onEnterFrame.add(*this, &CursorAnimator::onFrame);
    onFrame();
}

void CursorAnimator::onDeactivated() {
    m_gui.stage._onEnterFrame.remove(*this, &CursorAnimator::onFrame);
    removeFromParent();
    tween(m_reason, REASON_FADE_FRAMES, {{&DisplayObject::alpha, 0}},
          {.delay = REASON_STAY_FRAMES, .done = [this] { m_reason.removeFromParent(); }});
}

IntPoint CursorAnimator::cursorPosition() const {
    const Input& input = stage()->input;
    const IntPoint at = _getIntPointFromPoint(m_gui.view._getStage().stageToLocal(input.pointer()));
    // A moving finger selects a tile beside it, because the finger hides the tile below.
    const bool isMoved = !isTap(m_pressPosition, _getIntPointFromPoint(input.pointer()));
    return input.lastPressWasTouch() && isMoved ? at + SettingsGuiTouch::_cursorShift : at;
}

void CursorAnimator::onFrame() {
    const IntPoint at = cursorPosition();
    m_icon->moveTo(at);
    const GridPoint cell = _screenToGrid(at, TILE);
    if (m_areMarksCurrent && cell == m_cell) return;
    m_cell = cell;
    m_areMarksCurrent = true;
    updateMarks();
}

void CursorAnimator::setVisible(bool isVisible) {
    m_marks.visible = m_icon->visible = isVisible;
    // Once the cursor has left the stage, the reason lingers on its own, and a late leave event
    // mustn't hide it.
    if (parent()) m_reason.visible = isVisible;
}

void CursorAnimator::updateMarks() {
    m_marks.moveTo(IntPoint{m_cell._x * TILE, m_cell._y * TILE});
    // Opacity is tested first, which spares the fully transparent tiles a check of the build
    // place.
    for (int i = 0; i < DETECT_SIZE * DETECT_SIZE; ++i)
        m_forbidden[i]->visible = m_forbidden[i]->alpha > 0 &&
                                  check({m_cell._x + i % DETECT_SIZE - DETECT_SIZE / 2,
                                         m_cell._y + i / DETECT_SIZE - DETECT_SIZE / 2}) != BuildPlace::FREE;
    // The middle mark belongs to the cursor's own cell and has opacity 1, so its visibility
    // depends on the check alone.
    m_allowed->visible = !m_forbidden[DETECT_SIZE * DETECT_SIZE / 2]->visible;
    m_icon->alpha = m_allowed->visible ? 1 : 0.5;  // makes the red mark behind the icon visible

    const GridTileDefinition& tile = m_gui.world._getMapLogic()._getMapObjectByPosition(m_cell);
    m_range.show(_getRangeOnTile(_getRangeForSettings(m_tower->_getSettings()), tile));
    showReason(reasonOf(check(m_cell), tile, *m_tower));
}

// The text isn't part of the cursor, because it stays visible a moment longer.
void CursorAnimator::showReason(const char* reason) {
    stopTweens(m_reason);
    m_reason.removeFromParent();
    m_reason.setText(reason);
    if (m_reason.text().empty()) return;
    m_reason.alpha = 1;
    // Centres the text on the cell but keeps it on the screen: with the left edge at 0, a text 100
    // wide around x = 20 would start at -30 and is moved to 0.
    const double edge = m_gui.view._getStage().stageToLocal({0, 0}).x, width = m_reason.width();
    m_reason.x = std::round(
        std::clamp(m_cell._x * TILE + (TILE - width) / 2, edge, edge + BattleGui::viewSize()._x - width));
    // The top two rows have too little room above them, so there the text goes below the tile.
    m_reason.y = m_cell._y * TILE + (m_cell._y > 1 ? REASON_ABOVE : REASON_BELOW);
    m_gui.view._getStage()._addGraphicsContainerToStage(m_reason, CURSOR);
}

BuildPlace CursorAnimator::check(GridPoint cell) const {
    return m_gui.world._checkBuildPlace(*m_tower, cell);
}

void CursorAnimator::beginPress() {
    m_held = true;
    m_pressPosition = _getIntPointFromPoint(stage()->input.pointer());
}

void CursorAnimator::onPress(PointerEvent& event) {
    beginPress();
    event.propagationStopped = true;
}

// Ignores a release whose press began elsewhere, such as on the minimap.
void CursorAnimator::onRelease(PointerEvent&) {
    if (!m_held) return;
    onFrame();  // the pointer may have moved since the last frame
    m_gui._buildPlaceChosen(m_cell);
}

}  // namespace qor
