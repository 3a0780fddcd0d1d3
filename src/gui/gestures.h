#pragma once

#include <functional>
#include <span>

#include "display/global_stage.h"

namespace qor {

// How a motion goes on after the release, by the way of its last frame in pixels, neither end included.
struct Fling {
    int above, below, frames;
    double power;  // pixels in its first frame
};
extern const std::span<const Fling> MAP_FLINGS, LIST_FLINGS;

// Follows the pointer while it is held, and goes on in its last direction when it was let go in motion. Who
// owns it tells of the press and of every release.
class MouseGestoControler : public Listener {
public:
    // `moved` gets the way since the frame before, as the pointer went.
    MouseGestoControler(GlobalStage& stage, std::function<void(IntPoint by)> moved,
                        std::span<const Fling> flings = MAP_FLINGS);

    void _mouseDown();  // stops the motion
    void _mouseUp();
    void _cancel();  // the press was meant for something else

private:
    void onFrame();

    GlobalStage& m_stage;
    const std::function<void(IntPoint)> m_moved;
    const std::span<const Fling> m_flings;
    bool m_held = false;
    IntPoint m_last;  // the pointer in the frame before

    int m_framesLeft = 0, m_frames = 0;  // of the motion after the release
    double m_power = 0;                  // pixels in its first frame
    Point m_direction;
};

// A press that is held for a moment and then dragged: tells in each frame how far, from -1 to 1 on each axis.
class HoldSwipeMouse : public Listener {
public:
    static constexpr int HOLD_TIME_TO_SWIPE = 3;  // frames
    static constexpr int MIN_LENGTH = 15;         // pixels that don't count yet
    static constexpr int TOTAL_LENGHT = 148;      // beyond them, to 1

    explicit HoldSwipeMouse(GlobalStage& stage) : m_stage(stage) {}

    void _mouseDown();
    void _mouseUp();  // after a _mouseDown

    std::function<void()> started;
    std::function<void(double x, double y)> progressed, ended;

private:
    void onFrame();
    Point progress() const;

    GlobalStage& m_stage;
    IntPoint m_start;
    int m_wait = 0;  // frames
    bool m_swipes = false;
};

// The amount that a swipe from -1 to 1 stands for. The farther it goes, the faster the amount grows.
int _recountProgress(double swipe, int largest);

// Whether a press and its release are close to each other.
bool isTap(IntPoint pressed, IntPoint released);

// A tap on one object.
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
