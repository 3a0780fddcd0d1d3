#pragma once

#include <string_view>
#include <vector>

#include "display/interactive.h"

namespace qor {

class Stage;

// Dispatches mouse, touch and keyboard events to the objects of a stage. The window calls these functions;
// tests call them to simulate input. Positions are in stage pixels.
class Input : public Listener {
public:
    explicit Input(Stage& stage) : m_stage(stage) {}

    void move(Point to);
    void press(Point at, bool isTouch = false);
    void release(Point at, bool isOutside = false);  // outside the window, the event's target is the stage
    void leaveWindow();
    void wheel(double steps);  // positive when scrolling down

    // A finger that also acts as the pointer sends its touch event first, then press(), move() or release().
    void touchBegin(int finger, Point at);
    void touchMove(int finger, Point at);
    void touchEnd(int finger, Point at);

    void keyDown(int code);  // call it repeatedly while the key is held down
    void keyUp(int code);
    void type(std::string_view text);  // UTF-8
    // Shows text that the system's input method (IME) is still composing. `caret` is a position in it, in
    // characters.
    void compose(std::string_view text, int caret);
    void setModifiers(bool ctrl, bool shift);

    // Call it once per displayed frame. It emits `enter` and `leave` for objects that moved under the
    // pointer.
    void frame();

    Point pointer() const { return m_pointer; }
    bool pressed() const { return m_isPressed; }
    bool lastPressWasTouch() const { return m_lastPressWasTouch; }  // false if it was the mouse
    // Returns true if the pointer is over the object or its children, and no other object covers it.
    bool isOver(const Interactive& object) const;
    // Returns true if the object under the pointer, or one of its parents, wants a hand as mouse cursor.
    bool handCursor() const;
    // Returns the object under the pointer or its nearest parent that has a tooltip; null if there is none.
    const Interactive* tooltipTarget() const;

    // Gives an object the keyboard focus; null gives it to the stage. Objects lose it when they leave the
    // stage.
    void focus(Interactive* object);
    Interactive& focused() const;
    bool isEditingText() const { return m_focused && m_focused->acceptsText(); }

    // The object's origin follows the pointer until stopDrag(), but stays in the rectangle `within`, which is
    // in the coordinates of the object's parent.
    void startDrag(DisplayObject& object, const Rectangle& within);
    void stopDrag() { m_draggedObject = nullptr; }

    // Returns the topmost object at a position that accepts pointer events, or else the stage.
    Interactive& hitTest(Point position) const;

private:
    using PointerSignal = Signal<PointerEvent&> Interactive::*;
    using KeySignal = Signal<KeyEvent&> Interactive::*;
    using Path = std::vector<WeakRef<Interactive>>;  // the target, then all its parents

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

// Key codes of the game. The code of a letter or digit is its ASCII character, for letters the capital one.
namespace Key {
constexpr int BACKSPACE = 8, TAB = 9, ENTER = 13, SHIFT = 16, CONTROL = 17, ESCAPE = 27, END = 35, HOME = 36,
              LEFT = 37, RIGHT = 39, DELETE = 46, BACK = 16777238;
}

}  // namespace qor
