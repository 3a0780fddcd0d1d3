#include "gui/gestures.h"

#include <cmath>

namespace qor {
namespace {

constexpr Fling MAP_SPEEDS[] = {{20, 50, 15, 50}, {50, 70, 20, 100}, {70, INT32_MAX, 30, 85}},
                LIST_SPEEDS[] = {{20, INT32_MAX, 50, 20}};

IntPoint pointerOf(const GlobalStage& stage) { return {stage._mouseX(), stage._mouseY()}; }

}  // namespace

const std::span<const Fling> MAP_FLINGS = MAP_SPEEDS, LIST_FLINGS = LIST_SPEEDS;

MouseGestoControler::MouseGestoControler(GlobalStage& stage, std::function<void(IntPoint by)> moved,
                                         std::span<const Fling> flings)
    : m_stage(stage), m_moved(std::move(moved)), m_flings(flings) {
    stage._onEnterFrame.add(*this, &MouseGestoControler::onFrame);
}

void MouseGestoControler::_mouseDown() {
    m_isPressed = true;
    m_framesLeft = 0;
    m_last = pointerOf(m_stage);
}

void MouseGestoControler::_mouseUp() {
    if (!m_isPressed) return;
    m_isPressed = false;
    const IntPoint now = pointerOf(m_stage);
    const double dx = now._x - m_last._x, dy = now._y - m_last._y, length = std::hypot(dx, dy);
    const int distance = static_cast<int>(length);
    for (const Fling& fling : m_flings) {
        if (distance <= fling.minDistance || distance >= fling.maxDistance) continue;
        m_framesLeft = m_frames = fling.frames;
        m_power = fling.initialSpeed;
        m_direction = {dx / length, dy / length};
    }
}

void MouseGestoControler::_cancel() {
    m_isPressed = false;
    m_framesLeft = 0;
}

void MouseGestoControler::onFrame() {
    if (m_isPressed) {
        const IntPoint now = pointerOf(m_stage), by = {now._x - m_last._x, now._y - m_last._y};
        m_last = now;
        if (by._x != 0 || by._y != 0) m_moved(by);
    } else if (m_framesLeft > 0) {
        const double step = m_power * m_framesLeft-- / m_frames;
        m_moved({toInt32(step * m_direction.x), toInt32(step * m_direction.y)});
    }
}

void HoldSwipeMouse::_mouseDown() {
    m_isSwiping = false;
    m_framesToHold = HOLD_TIME_TO_SWIPE;
    m_start = pointerOf(m_stage);
    m_stage._onEnterFrame.add(*this, &HoldSwipeMouse::onFrame);
}

void HoldSwipeMouse::_mouseUp() {
    m_stage._onEnterFrame.remove(*this, &HoldSwipeMouse::onFrame);
    if (!std::exchange(m_isSwiping, false) || !ended) return;
    const Point at = progress();
    ended(at.x, at.y);
}

void HoldSwipeMouse::onFrame() {
    if (m_framesToHold > 0) {
        --m_framesToHold;
        return;
    }
    if (!std::exchange(m_isSwiping, true) && started) started();
    if (!m_isSwiping || !progressed) return;  // `started` may have called _mouseUp()
    const Point at = progress();
    progressed(at.x, at.y);
}

Point HoldSwipeMouse::progress() const {
    const auto axis = [](int distance) {
        const double part = std::clamp((std::abs(distance) - MIN_LENGTH) / double(TOTAL_LENGHT), 0.0, 1.0);
        return distance < 0 ? -part : part;
    };
    const IntPoint now = pointerOf(m_stage);
    return {axis(now._x - m_start._x), axis(now._y - m_start._y)};
}

// The number of units grows twice as fast in the second third of the swipe, and four times as fast in the
// last.
int _recountProgress(double swipe, int largest) {
    const double distance = std::abs(swipe);
    const double share = distance <= 1 / 3.0   ? distance * 3 / 7
                         : distance <= 2 / 3.0 ? 1 / 7.0 + (distance - 1 / 3.0) * 6 / 7
                                               : 3 / 7.0 + (distance - 2 / 3.0) * 12 / 7;
    constexpr double ROUNDING = 1e-9;
    return toInt32(std::copysign(share * largest + ROUNDING, swipe));
}

bool isTap(IntPoint pressed, IntPoint released) {
    constexpr int TOLERANCE = 35;
    return std::abs(released._x - pressed._x) < TOLERANCE && std::abs(released._y - pressed._y) < TOLERANCE;
}

MouseTouchOnPlace::MouseTouchOnPlace(Interactive& object, std::function<void()> tapped)
    : m_tapped(std::move(tapped)) {
    object.press.add(*this, &MouseTouchOnPlace::onPress);
    object.release.add(*this, &MouseTouchOnPlace::onRelease);
}

void MouseTouchOnPlace::onPress(PointerEvent& event) {
    m_pressed = true;
    event.currentTarget->stage()->release.addOnce(*this, &MouseTouchOnPlace::onAnyRelease);
    m_at = _getIntPointFromPoint(event.stagePosition);
}

void MouseTouchOnPlace::onRelease(PointerEvent& event) {
    if (std::exchange(m_pressed, false) && isTap(m_at, _getIntPointFromPoint(event.stagePosition)))
        m_tapped();
}

}  // namespace qor
