#pragma once

#include "battle/portals/route.h"

namespace qor {

// The routes of the player's portals. While the menu for portals is open, clicking near the selected portal's
// route inserts a waypoint there. With Control held, clicking anywhere adds a waypoint at the route's end.
// Pressing Shift removes all waypoints.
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
    std::vector<Own<Route>> m_routes;  // one for each portal
    int m_opened = 0;
    bool m_shown = false;
};

}  // namespace qor
