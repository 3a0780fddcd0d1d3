#pragma once

#include "battle/gui.h"
#include "display/symbol.h"
#include "display/text_field.h"
#include "gui/drag_engine.h"
#include "gui/gestures.h"

namespace qor {

class Route;

Own<Render> centredAnimation(Gstage& field, std::string_view name);

// A waypoint that the player can drag. A new waypoint joins the route when the player releases it.
class RoutePoint : public IDraggable {
public:
    static constexpr int SETTLED = -1;
    // `intoSegment`: the segment of the route that a new waypoint will divide, counted from the portal.
    // SETTLED: the waypoint is already part of the route.
    RoutePoint(Route& route, IntPoint at, int intoSegment = SETTLED);

    bool isNew() const { return segment != SETTLED; }
    IntPoint at() const { return {toInt32(x), toInt32(y)}; }
    void dragTo(IntPoint to);
    void settle();   // moves the waypoint to the centre of `cell`
    void refresh();  // checks whether the waypoint can be placed at its position
    bool fits() const { return m_fits; }

    int segment;
    GridPoint cell;  // changes only when the player releases the waypoint

private:
    void _dragPosition(int toX, int toY) override { dragTo({toX, toY}); }
    void dragStarted() override;
    void dragEnded() override;
    void showMark(DisplayObject& mark, bool shown);
    void setSkin(std::string_view render);

    Route& m_route;
    bool m_fits = true, m_isDragged = false;
    GridPoint m_checkedCell{-1, -1};  // the cell that refresh() has checked last
    FilledRectangle m_tile;           // highlights the tile below a dragged waypoint
    std::string m_skinName;
    Own<Render> m_skin;
    Own<Clip> m_canAdd, m_canNotAdd, m_overBuildings;
};

// Draws the route from one portal to the enemy's base, and lets the player edit its waypoints.
class Route : public Container {
public:
    Route(BattleGui& gui, const Portal& portal);

    // If `open` is false, the route shows only the portal's letter and can't be edited.
    void _open(bool open);
    bool isOpen() const { return m_open; }
    // If true, a press anywhere adds a waypoint at the end of the route. Else a press on the line inserts a
    // waypoint there.
    void _setModeJoinToLast(bool toLast) { m_toLast = toLast; }
    void _removeAllCheckpoint();
    void refresh();                        // call when the map has changed
    std::vector<GridPoint> cells() const;  // the cells of the waypoints, without the route's ends

    std::function<void()> startTapped;

private:
    friend class RoutePoint;

    static constexpr int MOUSE = -1;  // pointer id; the ids of fingers begin at 0

    int count() const { return static_cast<int>(m_points.size()) + 2; }
    // Index 0 is the portal, the last index the enemy's base.
    IntPoint drawnAt(int index) const;
    GridPoint cellOf(int index) const;
    // Returns where units pass this point of the route. The route's ends are drawn beside that place.
    IntPoint passedAt(int index) const;
    bool isCellFree(GridPoint cell, const RoutePoint* except) const;
    std::optional<int> segmentAt(IntPoint place) const;

    struct PointerDistances;
    const PointerDistances& distances() const;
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
    void released(RoutePoint& point, bool wasDragged);
    void removePoint(RoutePoint& point);
    void emitEditing();
    void drawLines();
    void showStart(const char* render, double letterSize, Point letterAt);

    BattleGui& m_gui;
    const Portal& m_portal;
    const IntPoint m_start, m_finish;  // where both ends of the route are drawn, in pixels
    bool m_open = false, m_toLast = false, m_closing = false, m_editing = false;

    Container m_lines, m_startMark;
    MouseTouchOnPlace m_startTap;
    Own<Render> m_startSkin, m_finishSkin;
    TextField m_letter;
    std::vector<Own<RoutePoint>> m_points;
    std::vector<Own<RoutePoint>> m_new;  // new waypoints that the player is placing, one by each finger
    Own<RoutePoint> m_hover;             // preview of the waypoint that a press would create
    DragEngine m_drags;
    std::vector<Own<Bitmap>> m_linePictures;
};

}  // namespace qor
