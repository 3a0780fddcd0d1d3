#pragma once

#include <string>
#include <string_view>

#include "display/display_object.h"

namespace qor {

class Interactive;

struct PointerEvent {
    Interactive& target;         // the innermost object under the pointer
    Interactive* currentTarget;  // the object that emits the signal: the target or one of its parents
    Point stagePosition;         // in pixels of the stage, before the window scales it
    int touchId = 0;
    double wheelSteps = 0;  // positive when scrolling down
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

// Base class of containers and text fields, which receive pointer and keyboard events. Events bubble from the
// target up to the stage, except `enter`, `leave`, `focusIn` and `focusOut`.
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
    // Text fields override these functions. onPointer() is called before the event's signal is emitted,
    // processKey() after it.
    friend class Input;
    virtual bool acceptsFocus() const { return false; }  // true if a press gives this object the focus
    virtual bool acceptsText() const { return false; }
    virtual void onPointer(Point, bool /*dragging*/) {}
    virtual void processKey(const KeyEvent&) {}
    virtual void onTextEntered(std::string_view) {}
    virtual void onComposition(std::string_view, int) {}
};

}  // namespace qor
