#pragma once

#include "battle/portals/route.h"

namespace qor {

// The routes of all the player's portals, on the battlefield. One of them is chosen; it can be changed while
// they are shown. Control and Shift help.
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
