#pragma once

#include "display/stage.h"

namespace qor {

// The stage as one context of the program sees it. What listens here, listens only until the context ends:
// that disposes the wrapper, and no listener of a battle or a menu stays behind on the stage.
class GlobalStage : public Listener {
public:
    explicit GlobalStage(Stage* stage);  // none: ArgumentError
    void _dispose();

    SafeSignal<> _onEnterFrame;  // once for each displayed frame
    Signal<> _resized, _pointerLeft;
    Signal<PointerEvent&> _press, _release, _move, _click, _touchBegin, _touchMove, _touchEnd;
    Signal<KeyEvent&> _keyDown, _keyUp;

    // After disposal: 0 and null.
    unsigned _getFrameRate() const { return m_stage ? static_cast<unsigned>(m_stage->frameRate) : 0; }
    void _setFrameRate(unsigned framesPerSecond);
    int _width() const { return m_stage ? m_stage->stageWidth() : 0; }
    int _height() const { return m_stage ? m_stage->stageHeight() : 0; }
    int _mouseX() const { return m_stage ? toInt32(m_stage->pointer().x) : 0; }
    int _mouseY() const { return m_stage ? toInt32(m_stage->pointer().y) : 0; }
    void _setStageFocus(Interactive* object);  // null: the stage itself
    Interactive* _getStageFocus() const { return m_stage ? &m_stage->input.focused() : nullptr; }
    Stage* _getStage() const { return m_stage; }

protected:
    GlobalStage() = default;  // without a stage: hears nothing

private:
    // One for each event, since a listener is a member function.
    void onFrame() { _onEnterFrame(); }
    void onResized() { _resized(); }
    void onPointerLeft() { _pointerLeft(); }
    void onPress(PointerEvent& event) { _press(event); }
    void onRelease(PointerEvent& event) { _release(event); }
    void onMove(PointerEvent& event) { _move(event); }
    void onClick(PointerEvent& event) { _click(event); }
    void onTouchBegin(PointerEvent& event) { _touchBegin(event); }
    void onTouchMove(PointerEvent& event) { _touchMove(event); }
    void onTouchEnd(PointerEvent& event) { _touchEnd(event); }
    void onKeyDown(KeyEvent& event) {
        if (!event.propagationStopped) _keyDown(event);  // else it was for what lies over this context
    }
    void onKeyUp(KeyEvent& event) { _keyUp(event); }

    Stage* m_stage = nullptr;
};

// For parts that must not listen to the stage: takes every listener and never calls it.
class GlobalStageMock : public GlobalStage {
public:
    GlobalStageMock() = default;
};

}  // namespace qor
