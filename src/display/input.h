#pragma once

#include <string_view>
#include <vector>

#include "display/interactive.h"

namespace qor {

class Stage;

// What happened to the pointer, the fingers and the keys, brought to the objects of a stage in the order on
// which the game relies. The window calls this, and so do tests. Places are in stage pixels.
class Input : public Listener {
public:
    explicit Input(Stage& stage) : m_stage(stage) {}

    void move(Point to);
    void press(Point at, bool byFinger = false);
    void release(Point at, bool outside = false);  // outside of the window the target is the stage
    void leaveWindow();
    void wheel(double steps);               // downward, where the pointer is
    void touchBegin(int finger, Point at);  // each of them before the pointer's event of the same finger
    void touchMove(int finger, Point at);
    void touchEnd(int finger, Point at);
    void keyDown(int code);  // again and again while it is held
    void keyUp(int code);
    void type(std::string_view text);                // finished text, UTF-8
    void compose(std::string_view text, int caret);  // text that the system's input method still works on
    void setModifiers(bool ctrl, bool shift);

    // Pictures move under a resting pointer: enter and leave are looked after once a frame.
    void frame();

    Point pointer() const { return m_pointer; }
    bool pressed() const { return m_down; }
    bool lastPressWasTouch() const { return m_byFinger; }  // was the latest press
    // The pointer is on the object or on something in it, and nothing else lies above.
    bool isOver(const Interactive& object) const;
    bool handCursor() const;                   // the object under the pointer, or one around it, asks for it
    const Interactive* tooltipTarget() const;  // the innermost of them that has a tip

    // Null: the stage. An object loses the focus when it leaves the stage.
    void focus(Interactive* object);
    Interactive& focused() const;
    bool isEditingText() const { return m_focus && m_focus->takesText(); }

    // The object's origin follows the pointer, within a rectangle of its parent's coordinates.
    void startDrag(DisplayObject& object, const Rectangle& within);
    void stopDrag() { m_dragged = nullptr; }

    Interactive& hitTest(Point place) const;  // the target there: the stage when there is nothing

private:
    using PointerSignal = Signal<PointerEvent&> Interactive::*;
    using KeySignal = Signal<KeyEvent&> Interactive::*;
    using Path = std::vector<WeakRef<Interactive>>;  // the target, then the containers around it

    static Path pathOf(Interactive& target);
    PointerEvent event(Interactive& target, int finger = 0) const;
    void send(PointerSignal signal, const Path& path, int finger = 0, double steps = 0);
    void touch(PointerSignal signal, int finger, Point at);
    KeyEvent send(KeySignal signal, int code);
    void refresh();  // who is under the pointer now
    void changeOver(Path now);
    void leaveGone();
    void loseFocus();

    Stage& m_stage;
    Point m_pointer;
    bool m_inside = false, m_down = false, m_byFinger = false, m_ctrl = false, m_shift = false;
    Path m_over;
    WeakRef<Interactive> m_pressedOn, m_clickedOn, m_focus;
    int m_sinceClick = 0;  // frames
    WeakRef<DisplayObject> m_dragged;
    Rectangle m_dragArea;
};

// Key codes as the game uses them; letters and digits are their capital's character.
namespace Key {
constexpr int BACKSPACE = 8, TAB = 9, ENTER = 13, SHIFT = 16, CONTROL = 17, ESCAPE = 27, END = 35, HOME = 36,
              LEFT = 37, RIGHT = 39, DELETE = 46, BACK = 16777238;
}

}  // namespace qor
