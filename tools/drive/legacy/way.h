#pragma once

#include "battle/gui.h"
#include "display/bitmap.h"
#include "display/symbol.h"
#include "gui/texts.h"
#include "world/map/map_logic.h"

namespace qor::legacy {

// A waypoint that the player can move.
class Checkpoint : public Container {
public:
    Checkpoint(BattleGui& gui, GridPoint onCell);

    IntPoint _getPosition() const { return {toInt32(x), toInt32(y)}; }
    void _setPosition(IntPoint to);
    void settle();  // moves to the centre of `cell`
    void _setIndexTextInfo(int index);

    GridPoint cell;

private:
    BattleGui& m_gui;
    std::string m_skinName;
    Own<Render> m_skin;
    Own<Clip> m_onlyAir;
    ShadowText m_index{14, 0xFFFFFF, 0};
};

// Draws the route from one portal to the enemy's base. If the route is closed, only its start is shown; the
// lines appear while the pointer is over the start.
class Way : public Container {
public:
    static constexpr size_t MAX_CHECKPOINTS = 4;  // without the start and the finish

    Way(BattleGui& gui, const Portal& portal);

    void _show(bool shown);
    Checkpoint& _addCheckpoint(GridPoint cell, size_t index);
    void _removeCheckpoint(const Checkpoint& point);
    const std::vector<Own<Checkpoint>>& _getAllCheckpoint() const { return m_points; }
    bool _canDeployNewCheckPoint() const { return m_points.size() < MAX_CHECKPOINTS; }

    // Returns true if a waypoint can be placed in this cell. `dragged` is the waypoint that the player is
    // moving, or null for a new one.
    bool isFree(GridPoint cell, const Checkpoint* dragged) const;
    // Returns the positions of all waypoints, including the start and the finish.
    std::vector<IntPoint> _getCheckpointPath() const;

    // A preview of a waypoint that a press would add.
    struct NewCheckpoint {
        size_t segment;  // index of the line between two waypoints, from the start of the route
        IntPoint at;
    };
    void draw(const std::optional<NewCheckpoint>& newCheckpoint);

    std::function<void()> clicked;

private:
    void onClick(PointerEvent&) { clicked(); }
    void _viewWay(PointerEvent&);
    void onLeave(PointerEvent&);
    void line(IntPoint from, IntPoint to, int thickness, uint32_t color);
    void renumber();

    BattleGui& m_gui;
    const Portal& m_portal;
    const IntPoint m_start, m_goal;
    bool m_shown = false;
    Container m_lines, m_startMark;
    Own<Render> m_startSkin, m_end;
    TextField m_letter;
    std::vector<Own<Checkpoint>> m_points;
};

}  // namespace qor::legacy
