#pragma once

#include <array>

#include "battle/cursor/ranges.h"
#include "display/symbol.h"
#include "display/text_field.h"

namespace qor {

// Lets the player choose a cell for a new tower. Shows the tower's range, and marks the tiles where the tower
// can't be built.
class CursorAnimator : public Container {
public:
    explicit CursorAnimator(BattleGui& gui);

private:
    // Width, in tiles, of the square around the cursor in which forbidden tiles are marked.
    static constexpr int DETECT_SIZE = 7;

    void onActivated(const BaseEntityFactory& tower);
    void onDeactivated();
    void onFrame();
    void onMapChanged(const GridTileDefinition&) { m_areMarksCurrent = false; }
    void onEnter(PointerEvent&) { setVisible(true); }
    void onLeave(PointerEvent&) { setVisible(false); }
    void onPress(PointerEvent& event);
    void onRelease(PointerEvent&);
    void onAnyRelease(PointerEvent&) { m_held = false; }

    IntPoint cursorPosition() const;  // in pixels of the battlefield
    void beginPress();
    void setVisible(bool isVisible);
    void updateMarks();
    void showReason(const char* reason);
    BuildPlace check(GridPoint cell) const;

    BattleGui& m_gui;
    const BaseEntityFactory* m_tower = nullptr;
    GridPoint m_cell;
    bool m_held = false;       // true if the press began in the tower menu or on the battlefield
    IntPoint m_pressPosition;  // in pixels of the screen
    bool m_areMarksCurrent = false;

    FilledRectangle m_ground;  // transparent, receives the pointer events
    Container m_marks;         // the origin is the upper left corner of `m_cell`
    Own<Clip> m_grid, m_allowed;
    std::array<Own<Clip>, DETECT_SIZE * DETECT_SIZE> m_forbidden;
    RangeRing m_range{0.5};
    Own<Clip> m_icon;
    TextField m_reason{DISPLAY_FONT, 11, 0xFFFFFF};  // why the tower can't be built in `m_cell`
};

}  // namespace qor
