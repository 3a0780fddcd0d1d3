#pragma once

#include "battle/portals/route.h"

namespace qor {

// Contains the routes of all portals of the player. The player can edit one of them while it is open. While
// Control is pressed, new waypoints are added at the end of the route; Shift removes all waypoints.
class CheckpointControlerV2 : public Container {
public:
    explicit CheckpointControlerV2(BattleGui& gui);

    void _setWaysAreShown(bool shown);
    bool _getWaysAreShown() const { return m_shown; }
    void _setOpenedWay(int portal);
    std::vector<GridPoint> cells(int portal) const { return m_routes[portal]->cells(); }

    std::function<void(int portal)> startTapped;

private:
    void onKeyDown(KeyEvent& event);
    void onKeyUp(KeyEvent& event);
    void onHidden(bool hidden) { visible = !hidden; }
    void joinToLast(bool toLast);
    void onMapChanged(const GridTileDefinition&) { m_routes[m_opened]->refresh(); }

    BattleGui& m_gui;
    std::vector<Own<Route>> m_routes;  // by portal
    int m_opened = 0;
    bool m_shown = false;
};

}  // namespace qor
