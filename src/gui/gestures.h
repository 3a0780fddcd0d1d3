#pragma once

#include <functional>
#include <span>

#include "display/global_stage.h"

namespace qor {

// How scrolling continues after the player releases a moving pointer. Applies if the pointer moved more than
// `minDistance` and less than `maxDistance` pixels within the last frame.
struct Fling {
    int minDistance, maxDistance, frames;
    double initialSpeed;  // pixels per frame; decreases to 0 within `frames`
};
extern const std::span<const Fling> MAP_FLINGS, LIST_FLINGS;

// Scrolls with the pointer while it is pressed, then continues with inertia. The owner must call _mouseDown()
// and _mouseUp().
class MouseGestoControler : public Listener {
public:
    // Calls `moved` in each frame with the distance to scroll, in pixels.
    MouseGestoControler(GlobalStage& stage, std::function<void(IntPoint by)> moved,
                        std::span<const Fling> flings = MAP_FLINGS);

    void _mouseDown();
    void _mouseUp();
    void _cancel();  // stops scrolling, even if the pointer is still pressed

private:
    void onFrame();

    GlobalStage& m_stage;
    const std::function<void(IntPoint)> m_moved;
    const std::span<const Fling> m_flings;
    bool m_isPressed = false;
    IntPoint m_last;  // the pointer's position in the previous frame

    int m_framesLeft = 0, m_frames = 0;  // remaining and total frames of inertia
    double m_power = 0;                  // speed when the inertia begins, in pixels per frame
    Point m_direction;
};

// Recognises a press that is held for a moment and then dragged. Calls `progressed` in each frame with the
// swipe's progress in x and y, from -1 to 1.
class HoldSwipeMouse : public Listener {
public:
    static constexpr int HOLD_TIME_TO_SWIPE = 3;  // frames
    // A swipe's progress grows from 0 at MIN_LENGTH pixels to 1 at MIN_LENGTH + TOTAL_LENGHT pixels.
    static constexpr int MIN_LENGTH = 15;
    static constexpr int TOTAL_LENGHT = 148;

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
    int m_framesToHold = 0;  // frames until the swipe starts
    bool m_isSwiping = false;
};

// Converts a swipe's progress (-1 to 1) to the number of units, at most `largest`, that the swipe orders or,
// if negative, cancels.
int _recountProgress(double swipe, int largest);

// Returns true if the pointer was released close to where it was pressed.
bool isTap(IntPoint pressed, IntPoint released);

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
