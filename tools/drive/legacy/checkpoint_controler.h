#pragma once

#include "tools/drive/legacy/way.h"

namespace qor::legacy {

// Changes the ways of the player's portals with mouse and keyboard. Near the line a press begins a point and
// the release puts it down; points are dragged, and taken away by a double click. With Ctrl a new one goes
// before the finish, from anywhere; Shift takes all away.
class CheckpointControler : public Container {
public:
    explicit CheckpointControler(BattleGui& gui);

    void _openWay(int portal);
    void _closeWay();
    std::vector<GridPoint> cells(int portal) const;  // of its points between both ends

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

    std::optional<size_t> m_segment;  // into which a new point would go
    bool m_locked = false;            // it is being put there
    Checkpoint* m_dragged = nullptr;

    FilledRectangle m_tile;  // where a point would stand
    Container m_info;
    ShadowText m_count{14, 0xFFFFFF, 0};
    Own<Clip> m_yes, m_no;
};

}  // namespace qor::legacy
