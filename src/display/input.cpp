/*
 * Turns raw pointer, touch and key input into signals on the objects of a stage. Pointer input
 * goes through hitTest() to find a target, pathOf() to list it and its parents, and dispatch() to
 * emit the signal from the target outwards; key input starts at the focused object instead.
 * Listeners may move, remove or destroy objects at any time, so paths and remembered targets are
 * weak references, and state is updated before signals are emitted. m_pointer has to be set first,
 * because makeEvent() copies the position from it.
 */
#include "display/input.h"

#include <algorithm>
#include <climits>

#include "display/container.h"
#include "display/stage.h"
#include "display/text_field.h"

namespace qor {
namespace {

// Covered without a target means that the search may go on beneath, but that a parent may still
// claim the event.
struct Hit {
    Interactive* target = nullptr;
    bool isCovered = false;  // whether any object is at the position, even one that ignores the pointer
};

// A scale of 0 must be excluded before find() inverts the child's matrix. The mask is tested in
// the parent's coordinates.
bool reachable(const DisplayObject& object, Point inParent) {
    const bool isFlat = object.scaleX == 0 || object.scaleY == 0;
    return object.visible && !isFlat && !object.isMask() &&
           (!object.mask() || contains(object.maskArea(), inParent));
}

// Finds the target of a pointer event. If an object doesn't accept the event, it goes to an object beneath,
// or else to the nearest parent that accepts it.
Hit find(Container& container, Point at) {
    if (container.viewport) {
        if (!contains(container.localBounds(), at)) return {};
        // Children are placed in scrolled coordinates: with a viewport at y = 50, a pointer at y =
        // 10 meets what lies at 60.
        at = {at.x + container.viewport->x, at.y + container.viewport->y};
    }
    bool isCovered = false;
    const auto children = container.children();
    // Later children are in front, so start with the last.
    for (auto each = children.rbegin(); each != children.rend(); ++each) {
        DisplayObject& child = **each;
        if (!reachable(child, at)) continue;
        const Point inside = child.matrix().inverse()(at);
        Hit hit;
        auto* const interactive = dynamic_cast<Interactive*>(&child);
        if (auto* const inner = dynamic_cast<Container*>(interactive)) {
            hit = find(*inner, inside);
        } else if (contains(child.localBounds(), inside)) {
            hit = {interactive && interactive->pointerEnabled ? interactive : nullptr, true};
        }
        if (!hit.isCovered) continue;
        isCovered = true;
        // If the children are disabled, the container stands in for them. An interactive child
        // without a target lets the search continue beneath it, whereas a plain child ends it if
        // the container accepts events.
        if (!container.childrenPointerEnabled) break;
        if (hit.target) return hit;
        if (!interactive && container.pointerEnabled) break;
    }
    return {isCovered && container.pointerEnabled ? &container : nullptr, isCovered};
}

}  // namespace

Interactive& Input::hitTest(Point position) const {
    const Hit hit = find(m_stage, position);
    return hit.target ? *hit.target : m_stage;
}

// The path contains at least the target, so callers may use front().
Input::Path Input::pathOf(Interactive& target) {
    Path path;
    for (Interactive* at = &target; at; at = at->parent()) path.push_back(at);
    return path;
}

PointerEvent Input::makeEvent(Interactive& target, int finger) const {
    return {target, &target, m_pointer, finger, 0, m_ctrl, m_shift};
}

void Input::dispatch(PointerSignal signal, const Path& path, int finger, double steps) {
    // An earlier signal for the same path, such as `release` before `click`, may have destroyed
    // the target.
    if (!path.front()) return;
    PointerEvent event = makeEvent(*path.front(), finger);
    event.wheelSteps = steps;
    for (const WeakRef<Interactive>& each : path) {
        if (!each) continue;
        event.currentTarget = each.get();
        (each.get()->*signal)(event);
        if (event.propagationStopped) return;
    }
}

// Compares the old and new paths, so that objects on both get no signal: going from one button to
// its neighbour leaves their common parent alone. `leave` runs from the inside out, `enter` from
// the outside in.
void Input::setHovered(Path now) {
    const Path before = std::move(m_hovered);
    m_hovered = now;
    const auto in = [](const Path& path, const WeakRef<Interactive>& object) {
        return std::find(path.begin(), path.end(), object) != path.end();
    };
    for (const WeakRef<Interactive>& each : before)
        if (each && !in(now, each)) {
            PointerEvent left = makeEvent(*each);
            each->leave(left);
        }
    // A listener may change m_hovered through a nested call, so check that the object is still in
    // it before emitting `enter`.
    for (auto each = now.rbegin(); each != now.rend(); ++each)
        if (*each && !in(before, *each) && in(m_hovered, *each)) {
            (*each)->removedFromStage.add(*this, &Input::onHoveredRemoved);
            PointerEvent entered = makeEvent(**each);
            (*each)->enter(entered);
        }
}

// Emits `leave` immediately, because the removed object may be destroyed before the next frame.
void Input::onHoveredRemoved() {
    Path left = m_hovered;
    // Only drops objects that are gone. Whatever is now under the pointer gets `enter` at the next
    // updateHover().
    std::erase_if(left, [&](const WeakRef<Interactive>& each) { return !each || !m_stage.contains(*each); });
    setHovered(std::move(left));
}

void Input::updateHover() { setHovered(m_isPointerInside ? pathOf(hitTest(m_pointer)) : Path{}); }

void Input::frame() {
    ++m_framesSinceClick;
    updateHover();
}

void Input::move(Point to) {
    m_pointer = to;
    m_isPointerInside = true;
    // Move the dragged object before updateHover(), so that the hit test sees its new place.
    // Clamping is in the parent's coordinates: with an area from 0 to 100, a pointer at 130 puts
    // it at 100.
    if (m_draggedObject && m_draggedObject->parent()) {
        const Point place = m_draggedObject->parent()->stageToLocal(to);
        m_draggedObject->x = std::clamp(place.x, m_dragArea.x, m_dragArea.x + m_dragArea.width);
        m_draggedObject->y = std::clamp(place.y, m_dragArea.y, m_dragArea.y + m_dragArea.height);
    }
    updateHover();
    // The pressed object keeps following the pointer, even outside its own bounds.
    if (m_isPressed && m_pressTarget) m_pressTarget->onPointer(to, true);
    // Listeners may have changed the stage since updateHover(), so search again.
    dispatch(&Interactive::move, pathOf(hitTest(to)));
}

void Input::press(Point at, bool isTouch) {
    m_lastPressWasTouch = isTouch;
    m_pointer = at;
    m_isPointerInside = m_isPressed = true;
    updateHover();
    Interactive& target = this->hitTest(at);
    // Take the path before focus() and onPointer() run, because they may change the object's
    // parents.
    const Path path = pathOf(target);
    m_pressTarget = target;
    // Pressing an object that doesn't accept the focus leaves the focus where it was.
    if (target.acceptsFocus()) focus(&target);
    target.onPointer(at, false);
    dispatch(&Interactive::press, path);
}

void Input::release(Point at, bool isOutside) {
    m_pointer = at;
    m_isPointerInside = !isOutside;
    m_isPressed = false;
    updateHover();
    const Path path = pathOf(isOutside ? m_stage : this->hitTest(at));
    // A click needs the press and the release on the same object. Decide it now, because listeners
    // of `release` may change things.
    const bool clicked = !isOutside && m_pressTarget == path.front();
    m_pressTarget = nullptr;
    dispatch(&Interactive::release, path);
    if (isOutside) m_stage.pointerLeft();
    if (!clicked) return;
    dispatch(&Interactive::click, path);

    // A double click is two clicks within half a second.
    const bool isSecond = m_lastClickTarget == path.front() && m_framesSinceClick <= m_stage.frameRate / 2;
    // Forget the target after a double click, so that a third click starts a new pair. At 24
    // frames per second, the second click must come within 12 frames.
    m_lastClickTarget = isSecond ? nullptr : path.front();
    m_framesSinceClick = 0;
    if (isSecond && path.front() && path.front()->doubleClickEnabled)
        dispatch(&Interactive::doubleClick, path);
}

void Input::leaveWindow() {
    // While the button is held, the pointer still counts as inside, so that dragging goes on;
    // release() handles the exit later.
    if (!m_isPointerInside || m_isPressed) return;
    m_isPointerInside = false;
    updateHover();
    m_stage.pointerLeft();
}

void Input::wheel(double steps) { dispatch(&Interactive::wheel, pathOf(hitTest(m_pointer)), 0, steps); }

void Input::touchBegin(int finger, Point at) {
    m_lastPressWasTouch = true;
    dispatchTouch(&Interactive::touchBegin, finger, at);
}

void Input::touchMove(int finger, Point at) { dispatchTouch(&Interactive::touchMove, finger, at); }
void Input::touchEnd(int finger, Point at) { dispatchTouch(&Interactive::touchEnd, finger, at); }

// While listeners handle a touch event, m_pointer is the position of its finger.
void Input::dispatchTouch(PointerSignal signal, int finger, Point at) {
    // Restore the position afterwards, so that a second finger doesn't move the pointer that
    // hovering and move() work with.
    const Point pointer = std::exchange(m_pointer, at);
    dispatch(signal, pathOf(this->hitTest(at)), finger);
    m_pointer = pointer;
}

// The hovered path includes all parents of the innermost object, so this is true for them too.
bool Input::isOver(const Interactive& object) const {
    return std::any_of(m_hovered.begin(), m_hovered.end(),
                       [&](const WeakRef<Interactive>& each) { return each.get() == &object; });
}

bool Input::handCursor() const {
    return std::any_of(m_hovered.begin(), m_hovered.end(),
                       [](const WeakRef<Interactive>& each) { return each && each->handCursor; });
}

const Interactive* Input::tooltipTarget() const {
    const auto found = std::find_if(m_hovered.begin(), m_hovered.end(), [](const WeakRef<Interactive>& each) {
        return each && !each->tooltip.empty();
    });
    return found == m_hovered.end() ? nullptr : &**found;
}

void Input::startDrag(DisplayObject& object, const Rectangle& within) {
    // The reference is weak, so dragging ends by itself if the object is destroyed.
    m_draggedObject = object;
    m_dragArea = within;
}

void Input::setModifiers(bool ctrl, bool shift) {
    m_ctrl = ctrl;
    m_shift = shift;
}

// Returns the event so that keyDown() can see whether a listener prevented the default action.
KeyEvent Input::dispatch(KeySignal signal, int code) {
    Interactive& target = focused();
    KeyEvent event = {target, &target, code, m_ctrl, m_shift};
    for (const WeakRef<Interactive>& each : pathOf(target)) {
        if (!each) continue;
        event.currentTarget = each.get();
        (each.get()->*signal)(event);
        if (event.propagationStopped) break;
    }
    return event;
}

void Input::keyDown(int code) {
    const WeakRef<Interactive> target = focused();
    const KeyEvent event = dispatch(&Interactive::keyDown, code);
    // Stop if a listener destroyed the target or moved the focus. Without a focused object, the
    // target is the stage but m_focused is null, so this returns as well.
    if (event.defaultPrevented || !target || !(target == m_focused)) return;
    if (code != Key::TAB || !isEditingText()) return target->processKey(event);

    // Tab moves the focus to the next input field, Shift+Tab to the previous one.
    std::vector<TextField*> fields;
    // Only fields with the same parent take part, in the order of the children.
    for (DisplayObject* const each : target->parent()->children())
        if (auto* const field = dynamic_cast<TextField*>(each); field && field->isInput())
            fields.push_back(field);
    if (m_shift) std::reverse(fields.begin(), fields.end());
    // Brings the field after the current one to the front and wraps around at the end. With A, B,
    // C and the focus on B, the order becomes C, A, B; with Shift, it becomes A, C, B.
    std::rotate(fields.begin(), std::find(fields.begin(), fields.end(), target.get()) + 1, fields.end());
    TextField& next = *fields.front();
    focus(&next);
    // Listeners of the focus change may have sent the focus elsewhere.
    if (m_focused == &next) next.select(0, INT_MAX);  // select everything, so that typing replaces it
}

void Input::keyUp(int code) { dispatch(&Interactive::keyUp, code); }

void Input::type(std::string_view text) { focused().onTextEntered(text); }

void Input::compose(std::string_view text, int caret) { focused().onComposition(text, caret); }

Interactive& Input::focused() const { return m_focused ? *m_focused : m_stage; }

void Input::focus(Interactive* object) {
    // A focused stage is represented by null, which focused() turns back into the stage.
    if (object == &m_stage) object = nullptr;
    if (m_focused == object) return;
    const WeakRef<Interactive> before = m_focused;
    m_focused = object;
    if (before) {
        // Stop listening first, so that an object that has lost the focus can't clear it for its
        // successor when it leaves the stage.
        before->removedFromStage.remove(*this, &Input::loseFocus);
        before->focusOut();
    }
    // focusOut() may have led to a nested focus() call, whose choice then stands.
    if (!object || !(m_focused == object)) return;
    object->removedFromStage.add(*this, &Input::loseFocus);
    object->focusIn();
}

void Input::loseFocus() { focus(nullptr); }

}  // namespace qor
