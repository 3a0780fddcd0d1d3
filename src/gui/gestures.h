#pragma once

#include <functional>
#include <span>

#include "display/global_stage.h"

namespace qor {

// How scrolling continues after the pointer is released in motion (inertia). Applies if the pointer moved
// more than `minDistance` and less than `maxDistance` pixels since the last frame.
struct Fling {
    int minDistance, maxDistance, frames;
    double initialSpeed;  // pixels per frame; decreases to 0 within `frames`
};
extern const std::span<const Fling> MAP_FLINGS, LIST_FLINGS;

// Scrolls with the pointer while it is pressed, and continues with inertia if it is released in motion. The
// owner must call _mouseDown() and _mouseUp().
class MouseGestoControler : public Listener {
public:
    // Calls `moved` with the movement since the last frame, in pixels.
    MouseGestoControler(GlobalStage& stage, std::function<void(IntPoint by)> moved,
                        std::span<const Fling> flings = MAP_FLINGS);

    void _mouseDown();  // also stops inertia
    void _mouseUp();
    void _cancel();  // ignores the current press and stops inertia

private:
    void onFrame();

    GlobalStage& m_stage;
    const std::function<void(IntPoint)> m_moved;
    const std::span<const Fling> m_flings;
    bool m_isPressed = false;
    IntPoint m_last;  // the pointer's position in the last frame

    int m_framesLeft = 0, m_frames = 0;  // remaining and total duration of the inertia
    double m_power = 0;                  // initial speed in pixels per frame
    Point m_direction;
};

// Recognises a press that is held for a moment and then dragged. Calls `progressed` in each frame with the
// distance from the press on each axis, from -1 to 1.
class HoldSwipeMouse : public Listener {
public:
    static constexpr int HOLD_TIME_TO_SWIPE = 3;  // frames
    static constexpr int MIN_LENGTH = 15;         // dead zone in pixels; the progress is 0 there
    static constexpr int TOTAL_LENGHT = 148;      // pixels beyond the dead zone until the progress is 1

    explicit HoldSwipeMouse(GlobalStage& stage) : m_stage(stage) {}

    void _mouseDown();
    void _mouseUp();  // call it only after _mouseDown()

    std::function<void()> started;
    std::function<void(double x, double y)> progressed, ended;

private:
    void onFrame();
    Point progress() const;

    GlobalStage& m_stage;
    IntPoint m_start;
    int m_framesToHold = 0;  // until the swipe starts
    bool m_isSwiping = false;
};

// Converts a swipe's progress (-1 to 1) to an amount between -`largest` and `largest`. The amount grows
// faster towards the end of the swipe.
int _recountProgress(double swipe, int largest);

// Returns true if the pointer was released close to where it was pressed.
bool isTap(IntPoint pressed, IntPoint released);

// Calls `tapped` when the player taps an object.
class MouseTouchOnPlace : public Listener {
public:
    MouseTouchOnPlace(Interactive& object, std::function<void()> tapped);

private:
    void onPress(PointerEvent& event);
    void onRelease(PointerEvent& event);
    void onAnyRelease(PointerEvent&) { m_pressed = false; }

    const std::function<void()> m_tapped;
    bool m_pressed = false;
    IntPoint m_at;
};

}  // namespace qor
