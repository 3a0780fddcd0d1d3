#pragma once

#include <string_view>
#include <vector>

#include "display/interactive.h"

namespace qor {

class Stage;

// Dispatches mouse, touch and keyboard events to the objects of a stage. Positions are in pixels of the
// stage, before the window scales it.
class Input : public Listener {
public:
    explicit Input(Stage& stage) : m_stage(stage) {}

    void move(Point to);
    void press(Point at, bool isTouch = false);
    // `isOutside`: whether the position is outside the stage. The stage itself then receives the event.
    void release(Point at, bool isOutside = false);
    void leaveWindow();
    void wheel(double steps);  // positive when scrolling down

    // The first finger also acts as the mouse pointer: after these functions, also call press(), move() or
    // release() for it.
    void touchBegin(int finger, Point at);
    void touchMove(int finger, Point at);
    void touchEnd(int finger, Point at);

    void keyDown(int code);  // for repeats of a held key, call this only while the player edits text
    void keyUp(int code);
    void type(std::string_view text);  // UTF-8
    // Shows text that the input method (IME) is still composing. `caret` is the caret's position in `text`,
    // in characters.
    void compose(std::string_view text, int caret);
    void setModifiers(bool ctrl, bool shift);

    // Call it once per displayed frame. It emits `enter` and `leave` if objects have moved under the pointer.
    void frame();

    Point pointer() const { return m_pointer; }
    bool pressed() const { return m_isPressed; }
    bool lastPressWasTouch() const { return m_lastPressWasTouch; }
    // Returns true if the pointer is over the object or its children, and no other object covers it.
    bool isOver(const Interactive& object) const;
    bool handCursor() const;
    // Returns the innermost object under the pointer that has a tooltip, or null.
    const Interactive* tooltipTarget() const;

    // Gives an object the keyboard focus; null gives it to the stage. Objects that leave the stage lose the
    // focus.
    void focus(Interactive* object);
    Interactive& focused() const;
    bool isEditingText() const { return m_focused && m_focused->acceptsText(); }

    // The object follows the pointer until stopDrag(), but stays in the rectangle `within`, in the
    // coordinates of the object's parent.
    void startDrag(DisplayObject& object, const Rectangle& within);
    void stopDrag() { m_draggedObject = nullptr; }

    // Returns the topmost object at `position` that accepts pointer events, or else the stage.
    Interactive& hitTest(Point position) const;

private:
    using PointerSignal = Signal<PointerEvent&> Interactive::*;
    using KeySignal = Signal<KeyEvent&> Interactive::*;
    using Path = std::vector<WeakRef<Interactive>>;  // an event's target, then all its parents

    static Path pathOf(Interactive& target);
    PointerEvent makeEvent(Interactive& target, int finger = 0) const;
    void dispatch(PointerSignal signal, const Path& path, int finger = 0, double steps = 0);
    void dispatchTouch(PointerSignal signal, int finger, Point at);
    KeyEvent dispatch(KeySignal signal, int code);
    void updateHover();
    void setHovered(Path now);
    void onHoveredRemoved();
    void loseFocus();

    Stage& m_stage;
    Point m_pointer;
    bool m_isPointerInside = false, m_isPressed = false, m_lastPressWasTouch = false, m_ctrl = false,
         m_shift = false;
    Path m_hovered;
    WeakRef<Interactive> m_pressTarget, m_lastClickTarget, m_focused;
    int m_framesSinceClick = 0;
    WeakRef<DisplayObject> m_draggedObject;
    Rectangle m_dragArea;
};

// The key code of a letter or digit is its ASCII character, in upper case.
namespace Key {
constexpr int BACKSPACE = 8, TAB = 9, ENTER = 13, SHIFT = 16, CONTROL = 17, ESCAPE = 27, END = 35, HOME = 36,
              LEFT = 37, RIGHT = 39, DELETE = 46, BACK = 16777238;
}

}  // namespace qor
