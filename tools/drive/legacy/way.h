#pragma once

#include "battle/gui.h"
#include "display/bitmap.h"
#include "display/symbol.h"
#include "gui/texts.h"
#include "world/map/map_logic.h"

namespace qor::legacy {

// A point of a way that the player may move.
class Checkpoint : public Container {
public:
    Checkpoint(BattleGui& gui, GridPoint onCell);

    IntPoint _getPosition() const { return {toInt32(x), toInt32(y)}; }
    void _setPosition(IntPoint to);
    void settle();  // in the middle of its cell
    void _setIndexTextInfo(int index);

    GridPoint cell;

private:
    BattleGui& m_gui;
    std::string m_skinName;
    Own<Render> m_skin;
    Own<Clip> m_onlyAir;
    ShadowText m_index{14, 0xFFFFFF, 0};
};

// The way from one portal to the enemy's base, as it is drawn on the battlefield. Closed, only its start is
// seen, and the rest while the pointer is there.
class Way : public Container {
public:
    static constexpr size_t MAXIMUM = 4;  // points between both ends

    Way(BattleGui& gui, const Portal& portal);

    void _show(bool shown);
    Checkpoint& _addCheckpoint(GridPoint cell, size_t index);
    void _removeCheckpoint(const Checkpoint& point);
    const std::vector<Own<Checkpoint>>& _getAllCheckpoint() const { return m_points; }
    bool _canDeployNewCheckPoint() const { return m_points.size() < MAXIMUM; }

    // A point may stand there, apart from one that is carried.
    bool isFree(GridPoint cell, const Checkpoint* carried) const;
    // Where it is drawn, from the start to the finish.
    std::vector<IntPoint> _getCheckpointPath() const;

    // With a new point that would go into a segment, counted from the start.
    struct Ghost {
        size_t segment;
        IntPoint at;
    };
    void draw(const std::optional<Ghost>& ghost);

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
