#pragma once

#include "battle/gui.h"
#include "display/symbol.h"
#include "display/text_field.h"
#include "gui/drag_engine.h"
#include "gui/gestures.h"

namespace qor {

class Route;

// A picture of the battle that moves, about its middle.
Own<Render> routeMark(Gstage& field, std::string_view name);

// A point between a portal and the enemy's base, which the player may drag. A new one is only a shade that
// seeks its place.
class RoutePoint : public IDraggable {
public:
    static constexpr int SETTLED = -1;
    // A new one goes into a segment of the route, counted from the portal.
    RoutePoint(Route& route, IntPoint at, int intoSegment = SETTLED);

    bool isNew() const { return segment != SETTLED; }
    IntPoint at() const { return {toInt32(x), toInt32(y)}; }
    void carryTo(IntPoint to);
    void settle();   // in the middle of its tile
    void refresh();  // what its tile allows
    bool fits() const { return m_fits; }

    int segment;
    GridPoint cell;  // on which it stands

private:
    void _dragPosition(int toX, int toY) override { carryTo({toX, toY}); }
    void dragStarted() override;
    void dragEnded() override;
    void showMark(DisplayObject& mark, bool shown);
    void setSkin(std::string_view render);

    Route& m_route;
    bool m_fits = true, m_lifted = false;
    GridPoint m_seen{-1, -1};  // the cell that is shown
    FilledRectangle m_tile;    // under it, while it is carried
    std::string m_skinName;
    Own<Render> m_skin;
    Own<Clip> m_canAdd, m_canNotAdd, m_overBuildings;
};

// The way that units take from one portal to the enemy's base, drawn by the player on the battlefield.
class Route : public Container {
public:
    Route(BattleGui& gui, const Portal& portal);

    // Closed, only the portal's letter is seen.
    void _open(bool open);
    bool isOpen() const { return m_open; }
    // New points go in where the line is nearest, or before the last one from anywhere.
    void _setModeJoinToLast(bool toLast) { m_toLast = toLast; }
    void _removeAllCheckpoint();
    void refresh();                        // the map has changed
    std::vector<GridPoint> cells() const;  // of its points between both ends

    std::function<void()> startTapped;

private:
    friend class RoutePoint;

    static constexpr int MOUSE = -1;  // fingers count from 0

    int count() const { return static_cast<int>(m_points.size()) + 2; }
    IntPoint seenAt(int index) const;   // where a point is drawn
    GridPoint cellOf(int index) const;  // which it takes
    IntPoint goesTo(int index) const;   // where units pass
    bool isFree(GridPoint cell, const RoutePoint* but) const;
    std::optional<int> segmentAt(IntPoint place) const;

    struct Aim;
    const Aim& aim() const;
    bool byFinger() const { return stage()->input.lastPressWasTouch(); }
    IntPoint placeOf(Point onStage) const;
    bool canBeginOn(const Interactive& target) const;
    void onPress(PointerEvent& event);
    void onRelease(PointerEvent& event) { end(event, MOUSE); }
    void onTouchBegin(PointerEvent& event) { begin(event, event.touchId); }
    void onTouchMove(PointerEvent& event) {
        m_drags._startDragID(event.touchId, placeOf(event.stagePosition));
    }
    void onTouchEnd(PointerEvent& event) { end(event, event.touchId); }
    void begin(const PointerEvent& event, int pointer);
    void end(const PointerEvent& event, int pointer);
    void frame();
    void hover();
    void released(RoutePoint& point, bool wasLifted);
    void takeAway(RoutePoint& point);
    void tellEditing();
    void drawLines();
    void showStart(const char* render, double letterSize, Point letterAt);

    BattleGui& m_gui;
    const Portal& m_portal;
    const IntPoint m_start, m_finish;  // where both ends are drawn
    bool m_open = false, m_toLast = false, m_closing = false, m_editing = false;

    Container m_lines, m_startMark;
    MouseTouchOnPlace m_startTap;
    Own<Render> m_startSkin, m_finishSkin;
    TextField m_letter;
    std::vector<Own<RoutePoint>> m_points;
    std::vector<Own<RoutePoint>> m_new;  // one for each finger that places one
    Own<RoutePoint> m_hover;             // what a press would begin
    DragEngine m_drags;
    std::vector<Own<Bitmap>> m_strips;
};

}  // namespace qor
