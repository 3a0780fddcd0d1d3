#pragma once

#include "battle/gui.h"
#include "display/shape.h"

namespace qor {

class GridTileDefinition;
struct TowerFactorySettings;

// The distances at which a tower can hit, in pixels.
struct Range {
    int min = 0, max = 0;
    bool operator==(const Range&) const = default;
};
Range _getRangeForTower(const Entity& tower);
Range _getRangeForSettings(const TowerFactorySettings& type);        // range of the first fire mode
Range _getRangeOnTile(Range range, const GridTileDefinition& tile);  // adds the tile's bonuses

// Draws a tower's range as a ring around the origin.
class RangeRing : public Shape {
public:
    explicit RangeRing(double opacity) { alpha = opacity; }
    void show(Range range);

private:
    Range m_range;
};

// Draws the range of the selected tower, of the tower under the pointer and, while the build cursor is
// active, of all the player's towers.
class RangeControler : public Listener {
public:
    explicit RangeControler(BattleGui& gui);

private:
    void show(RangeRing& ring, const Entity& tower);
    void onSelected(Entity& tower);
    void onNothingSelected();
    void onOver(const IUserData& object);
    void onOut(const IUserData& object);

    void onCursorActivated(const BaseEntityFactory&);
    void onCursorDeactivated() { m_allRanges.removeFromParent(); }
    void onRangeChanged(Entity& tower);
    void drawAllRanges();

    BattleGui& m_gui;
    RangeRing m_selectedRing{0.5}, m_hoverRing{0.25};
    const Entity *m_selected = nullptr, *m_hovered = nullptr;
    Shape m_allRanges;
};

}  // namespace qor
