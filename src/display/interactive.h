#pragma once

#include <string>
#include <string_view>

#include "display/display_object.h"

namespace qor {

class Interactive;

struct PointerEvent {
    Interactive& target;         // the innermost object under the pointer
    Interactive* currentTarget;  // the one whose signal this is
    Point stagePosition;         // on the stage
    int touchId = 0;             // the finger's id
    double wheelSteps = 0;       // of the wheel, downward
    bool ctrl = false, shift = false;
    bool propagationStopped = false;  // set it, and no container above hears of it
};

struct KeyEvent {
    Interactive& target;
    Interactive* currentTarget;
    int code;
    bool ctrl = false, shift = false;
    bool propagationStopped = false;
    bool defaultPrevented = false;  // set it, and the key has no further effect
};

// What the pointer and the keyboard reach: containers and text fields. Events go to the target, then to the
// containers around it, at last to the stage; enter, leave and the focus concern only the object itself.
class Interactive : public DisplayObject {
public:
    bool pointerEnabled = true;
    bool handCursor = false;
    bool doubleClickEnabled = false;
    std::string tooltip;  // what it is, in a few words

    Signal<PointerEvent&> press, move, release, click, doubleClick, enter, leave, wheel;
    Signal<PointerEvent&> touchBegin, touchMove, touchEnd;
    Signal<KeyEvent&> keyDown, keyUp;
    Signal<> focusIn, focusOut;

protected:
    // What text fields do with them, after the signals.
    friend class Input;
    virtual bool takesFocus() const { return false; }  // when pressed
    virtual bool takesText() const { return false; }
    virtual void pointed(Point, bool /*dragging*/) {}
    virtual void keyed(const KeyEvent&) {}
    virtual void typed(std::string_view) {}
    virtual void composed(std::string_view, int) {}
};

}  // namespace qor
