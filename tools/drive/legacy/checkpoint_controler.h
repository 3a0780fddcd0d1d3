#pragma once

#include "tools/drive/legacy/way.h"

namespace qor::legacy {

// Lets the player edit the routes of their portals. A press near the line adds a waypoint where the pointer
// is released. Waypoints can be dragged, and removed by a double click. While Control is pressed, new
// waypoints are added at the end of the route, wherever the player presses; Shift removes all waypoints.
class CheckpointControler : public Container {
public:
    explicit CheckpointControler(BattleGui& gui);

    void _openWay(int portal);
    void _closeWay();
    std::vector<GridPoint> cells(int portal) const;  // of the waypoints, without start and finish

    std::function<void(int portal)> _wayClicked;

private:
    void onKey(KeyEvent& event);
    void onFrame();
    void onPress(PointerEvent& event);
    void onRelease(PointerEvent&);
    void onDrag(PointerEvent& event);
    void onDoubleClick(PointerEvent& event);

    IntPoint pointer() const;
    std::optional<size_t> segmentAt(IntPoint place) const;
    void showDetector(GridPoint cell);
    void release();

    BattleGui& m_gui;
    std::vector<Own<Way>> m_ways;  // by portal
    Way* m_open = nullptr;
    bool m_toLast = false;

    std::optional<size_t> m_segment;  // the part of the route where a press would insert a waypoint
    bool m_isPlacing = false;         // the player is placing a new waypoint
    Checkpoint* m_dragged = nullptr;

    FilledRectangle m_tile;  // highlights the tile for a new waypoint
    Container m_info;
    ShadowText m_count{14, 0xFFFFFF, 0};
    Own<Clip> m_yes, m_no;
};

}  // namespace qor::legacy
