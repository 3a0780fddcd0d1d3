#pragma once

#include "display/stage.h"

namespace qor {

// Forwards the stage's events to one battle or menu, which calls _dispose() when it ends.
class GlobalStage : public Listener {
public:
    explicit GlobalStage(Stage* stage);  // throws ArgumentError if null
    void _dispose();

    SafeSignal<> _onEnterFrame;
    Signal<> _resized, _pointerLeft;
    Signal<PointerEvent&> _press, _release, _move, _click, _touchBegin, _touchMove, _touchEnd;
    Signal<KeyEvent&> _keyDown, _keyUp;

    // The getters return 0 or null after _dispose().
    unsigned _getFrameRate() const { return m_stage ? static_cast<unsigned>(m_stage->frameRate) : 0; }
    void _setFrameRate(unsigned framesPerSecond);
    int _width() const { return m_stage ? m_stage->stageWidth() : 0; }
    int _height() const { return m_stage ? m_stage->stageHeight() : 0; }
    int _mouseX() const { return m_stage ? toInt32(m_stage->pointer().x) : 0; }
    int _mouseY() const { return m_stage ? toInt32(m_stage->pointer().y) : 0; }
    void _setStageFocus(Interactive* object);  // null gives the focus to the stage
    Interactive* _getStageFocus() const { return m_stage ? &m_stage->input.focused() : nullptr; }
    Stage* _getStage() const { return m_stage; }

protected:
    GlobalStage() = default;

private:
    // Signals can only call member functions, so each event needs its own function.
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
        if (!event.propagationStopped) _keyDown(event);  // otherwise a dialog has handled the key
    }
    void onKeyUp(KeyEvent& event) { _keyUp(event); }

    Stage* m_stage = nullptr;
};

// Never emits a signal, for objects that must not react to the stage's events.
class GlobalStageMock : public GlobalStage {
public:
    GlobalStageMock() = default;
};

}  // namespace qor
