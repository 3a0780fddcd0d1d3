#pragma once

#include <array>

#include "battle/cursor/ranges.h"
#include "display/symbol.h"
#include "display/text_field.h"

namespace qor {

// Seeks the place for a tower: it follows the pointer over the battlefield, marks the tiles where this tower
// can't stand, shows how far it would reach, and tells where the pointer was let go.
class CursorAnimator : public Container {
public:
    explicit CursorAnimator(BattleGui& gui);

private:
    static constexpr int DETECT_SIZE = 7;  // tiles

    void onActivated(const BaseEntityFactory& tower);
    void onDeactivated();
    void onFrame();
    void onMapChanged(const GridTileDefinition&) { m_upToDate = false; }
    void onEnter(PointerEvent&) { show(true); }
    void onLeave(PointerEvent&) { show(false); }
    void onPress(PointerEvent& event);
    void onRelease(PointerEvent&);
    void onAnyRelease(PointerEvent&) { m_held = false; }

    IntPoint pixel() const;  // of the battlefield, that the cursor points at
    void hold();
    void show(bool seen);
    void mark();
    void say(const char* reason);
    BuildPlace check(GridPoint cell) const;

    BattleGui& m_gui;
    const BaseEntityFactory* m_tower = nullptr;
    GridPoint m_cell;
    bool m_held = false;      // since a press on a tower's item, or on the battlefield
    IntPoint m_pressed;       // where that was
    bool m_upToDate = false;  // all that depends on the cell

    FilledRectangle m_ground;  // what the pointer finds
    Container m_tiles;         // with its origin in the cell's corner
    Own<Clip> m_grid, m_allowed;
    std::array<Own<Clip>, DETECT_SIZE * DETECT_SIZE> m_refused;
    RangeRing m_range{0.5};
    Own<Clip> m_icon;
    TextField m_reason{DISPLAY_FONT, 11, 0xFFFFFF};  // that the tower can't stand there
};

}  // namespace qor
