#pragma once

#include <string>
#include <string_view>

#include "display/display_object.h"

namespace qor {

class Interactive;

struct PointerEvent {
    Interactive& target;         // the innermost object under the pointer
    Interactive* currentTarget;  // the target or the parent that emits the signal
    Point stagePosition;         // in stage pixels
    int touchId = 0;             // identifies the finger
    double wheelSteps = 0;       // positive when scrolling down
    bool ctrl = false, shift = false;
    bool propagationStopped = false;  // set it to true so that parents don't receive the event
};

struct KeyEvent {
    Interactive& target;
    Interactive* currentTarget;
    int code;
    bool ctrl = false, shift = false;
    bool propagationStopped = false;
    bool defaultPrevented = false;  // set it to true so that text fields don't react to the key
};

// Base class of containers and text fields, which receive pointer and keyboard events. Events bubble: first
// the target emits them, then each parent up to the stage. Only `enter`, `leave`, `focusIn` and `focusOut`
// don't bubble.
class Interactive : public DisplayObject {
public:
    bool pointerEnabled = true;
    bool handCursor = false;
    bool doubleClickEnabled = false;
    std::string tooltip;

    Signal<PointerEvent&> press, move, release, click, doubleClick, enter, leave, wheel;
    Signal<PointerEvent&> touchBegin, touchMove, touchEnd;
    Signal<KeyEvent&> keyDown, keyUp;
    Signal<> focusIn, focusOut;

protected:
    // Text fields override these. onPointer() is called before the event's signal is emitted, onKey() after
    // it.
    friend class Input;
    virtual bool acceptsFocus() const { return false; }  // if true, a press sets the keyboard focus
    virtual bool acceptsText() const { return false; }
    virtual void onPointer(Point, bool /*dragging*/) {}
    virtual void onKey(const KeyEvent&) {}
    virtual void onTextEntered(std::string_view) {}
    virtual void onComposition(std::string_view, int) {}
};

}  // namespace qor
