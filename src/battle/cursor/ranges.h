#pragma once

#include "battle/gui.h"
#include "display/shape.h"

namespace qor {

class GridTileDefinition;
struct TowerFactorySettings;

// Between which distances a tower reaches, in pixels.
struct Range {
    int min = 0, max = 0;
    bool operator==(const Range&) const = default;
};
Range _getRangeForTower(const Entity& tower);
Range _getRangeForSettings(const TowerFactorySettings& type);        // in its first fire mode
Range _getRangeOnTile(Range range, const GridTileDefinition& tile);  // some let towers see farther

// A ring around its own origin.
class RangeRing : public Shape {
public:
    explicit RangeRing(double opacity) { alpha = opacity; }
    void show(Range range);

private:
    Range m_shown;
};

// On the battlefield: the range of the selected tower, fainter that of the one under the pointer, and while a
// place is sought those of all own towers together.
class RangeControler : public Listener {
public:
    explicit RangeControler(BattleGui& gui);

private:
    void show(RangeRing& ring, const Entity& tower);
    void onSelected(Entity& tower);
    void onNothingSelected();
    void onOver(const IUserData& object);
    void onOut(const IUserData& object);

    void onPlaceSought(const BaseEntityFactory&);
    void onPlaceFound() { m_all.removeFromParent(); }
    void onRangeChanged(Entity& tower);
    void drawAll();

    BattleGui& m_gui;
    RangeRing m_selectedRing{0.5}, m_hoverRing{0.25};
    const Entity *m_selected = nullptr, *m_hovered = nullptr;
    Shape m_all;
};

}  // namespace qor
