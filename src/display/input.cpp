#include "display/input.h"

#include <algorithm>
#include <climits>

#include "display/container.h"
#include "display/stage.h"
#include "display/text_field.h"

namespace qor {
namespace {

struct Hit {
    Interactive* target = nullptr;
    bool solid = false;  // something is there, though it may be deaf
};

bool reachable(const DisplayObject& object, Point inParent) {
    const bool isFlat = object.scaleX == 0 || object.scaleY == 0;
    return object.visible && !isFlat && !object.isMask() &&
           (!object.mask() || contains(object.maskArea(), inParent));
}

// What is deaf lets an object beneath it have the pointer, else the nearest container around that isn't.
Hit find(Container& container, Point at) {
    if (container.viewport) {
        if (!contains(container.localBounds(), at)) return {};
        at = {at.x + container.viewport->x, at.y + container.viewport->y};
    }
    bool solid = false;
    const auto children = container.children();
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
        if (!hit.solid) continue;
        solid = true;
        if (!container.childrenPointerEnabled) break;
        if (hit.target) return hit;
        if (!interactive && container.pointerEnabled) break;
    }
    return {solid && container.pointerEnabled ? &container : nullptr, solid};
}

}  // namespace

Interactive& Input::hitTest(Point place) const {
    const Hit hit = find(m_stage, place);
    return hit.target ? *hit.target : m_stage;
}

Input::Path Input::pathOf(Interactive& target) {
    Path path;
    for (Interactive* at = &target; at; at = at->parent()) path.push_back(at);
    return path;
}

PointerEvent Input::event(Interactive& target, int finger) const {
    return {target, &target, m_pointer, finger, 0, m_ctrl, m_shift};
}

void Input::send(PointerSignal signal, const Path& path, int finger, double steps) {
    if (!path.front()) return;
    PointerEvent event = this->event(*path.front(), finger);
    event.wheelSteps = steps;
    for (const WeakRef<Interactive>& each : path) {
        if (!each) continue;
        event.currentTarget = each.get();
        (each.get()->*signal)(event);
        if (event.propagationStopped) return;
    }
}

void Input::changeOver(Path now) {
    const Path before = std::move(m_over);
    m_over = now;
    const auto in = [](const Path& path, const WeakRef<Interactive>& object) {
        return std::find(path.begin(), path.end(), object) != path.end();
    };
    for (const WeakRef<Interactive>& each : before)
        if (each && !in(now, each)) {
            PointerEvent left = event(*each);
            each->leave(left);
        }
    for (auto each = now.rbegin(); each != now.rend(); ++each)
        if (*each && !in(before, *each) && in(m_over, *each)) {
            (*each)->removedFromStage.add(*this, &Input::leaveGone);
            PointerEvent entered = event(**each);
            (*each)->enter(entered);
        }
}

// What vanishes under the pointer is left at once: at the next frame it may be no more.
void Input::leaveGone() {
    Path left = m_over;
    std::erase_if(left, [&](const WeakRef<Interactive>& each) { return !each || !m_stage.contains(*each); });
    changeOver(std::move(left));
}

void Input::refresh() { changeOver(m_inside ? pathOf(hitTest(m_pointer)) : Path{}); }

void Input::frame() {
    ++m_sinceClick;
    refresh();
}

void Input::move(Point to) {
    m_pointer = to;
    m_inside = true;
    if (m_dragged && m_dragged->parent()) {
        const Point place = m_dragged->parent()->stageToLocal(to);
        m_dragged->x = std::clamp(place.x, m_dragArea.x, m_dragArea.x + m_dragArea.width);
        m_dragged->y = std::clamp(place.y, m_dragArea.y, m_dragArea.y + m_dragArea.height);
    }
    refresh();
    if (m_down && m_pressedOn) m_pressedOn->pointed(to, true);
    send(&Interactive::move, pathOf(hitTest(to)));
}

void Input::press(Point at, bool byFinger) {
    m_byFinger = byFinger;
    m_pointer = at;
    m_inside = m_down = true;
    refresh();
    Interactive& target = this->hitTest(at);
    const Path path = pathOf(target);
    m_pressedOn = target;
    if (target.takesFocus()) focus(&target);
    target.pointed(at, false);
    send(&Interactive::press, path);
}

void Input::release(Point at, bool outside) {
    m_pointer = at;
    m_inside = !outside;
    m_down = false;
    refresh();
    const Path path = pathOf(outside ? m_stage : this->hitTest(at));
    const bool clicked = !outside && m_pressedOn == path.front();
    m_pressedOn = nullptr;
    send(&Interactive::release, path);
    if (outside) m_stage.pointerLeft();
    if (!clicked) return;
    send(&Interactive::click, path);

    // Half a second for the second click.
    const bool again = m_clickedOn == path.front() && m_sinceClick <= m_stage.frameRate / 2;
    m_clickedOn = again ? nullptr : path.front();
    m_sinceClick = 0;
    if (again && path.front() && path.front()->doubleClickEnabled) send(&Interactive::doubleClick, path);
}

void Input::leaveWindow() {
    if (!m_inside || m_down) return;
    m_inside = false;
    refresh();
    m_stage.pointerLeft();
}

void Input::wheel(double steps) { send(&Interactive::wheel, pathOf(hitTest(m_pointer)), 0, steps); }

void Input::touchBegin(int finger, Point at) {
    m_byFinger = true;
    touch(&Interactive::touchBegin, finger, at);
}

void Input::touchMove(int finger, Point at) { touch(&Interactive::touchMove, finger, at); }
void Input::touchEnd(int finger, Point at) { touch(&Interactive::touchEnd, finger, at); }

// The pointer stays where the first finger is, whatever the others do.
void Input::touch(PointerSignal signal, int finger, Point at) {
    const Point pointer = std::exchange(m_pointer, at);
    send(signal, pathOf(this->hitTest(at)), finger);
    m_pointer = pointer;
}

bool Input::isOver(const Interactive& object) const {
    return std::any_of(m_over.begin(), m_over.end(),
                       [&](const WeakRef<Interactive>& each) { return each.get() == &object; });
}

bool Input::handCursor() const {
    return std::any_of(m_over.begin(), m_over.end(),
                       [](const WeakRef<Interactive>& each) { return each && each->handCursor; });
}

const Interactive* Input::tooltipTarget() const {
    const auto found = std::find_if(m_over.begin(), m_over.end(), [](const WeakRef<Interactive>& each) {
        return each && !each->tooltip.empty();
    });
    return found == m_over.end() ? nullptr : &**found;
}

void Input::startDrag(DisplayObject& object, const Rectangle& within) {
    m_dragged = object;
    m_dragArea = within;
}

void Input::setModifiers(bool ctrl, bool shift) {
    m_ctrl = ctrl;
    m_shift = shift;
}

KeyEvent Input::send(KeySignal signal, int code) {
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
    const KeyEvent event = send(&Interactive::keyDown, code);
    if (event.defaultPrevented || !target || !(target == m_focus)) return;
    if (code != Key::TAB || !isEditingText()) return target->keyed(event);

    // Tab leads round the fields of a form; with Shift backward.
    std::vector<TextField*> fields;
    for (DisplayObject* const each : target->parent()->children())
        if (auto* const field = dynamic_cast<TextField*>(each); field && field->isInput())
            fields.push_back(field);
    if (m_shift) std::reverse(fields.begin(), fields.end());
    std::rotate(fields.begin(), std::find(fields.begin(), fields.end(), target.get()) + 1, fields.end());
    TextField& next = *fields.front();
    focus(&next);
    if (m_focus == &next) next.select(0, INT_MAX);  // what is typed now takes its place
}

void Input::keyUp(int code) { send(&Interactive::keyUp, code); }

void Input::type(std::string_view text) { focused().typed(text); }

void Input::compose(std::string_view text, int caret) { focused().composed(text, caret); }

Interactive& Input::focused() const { return m_focus ? *m_focus : m_stage; }

void Input::focus(Interactive* object) {
    if (object == &m_stage) object = nullptr;
    if (m_focus == object) return;
    const WeakRef<Interactive> before = m_focus;
    m_focus = object;
    if (before) {
        before->removedFromStage.remove(*this, &Input::loseFocus);
        before->focusOut();
    }
    if (!object || !(m_focus == object)) return;
    object->removedFromStage.add(*this, &Input::loseFocus);
    object->focusIn();
}

void Input::loseFocus() { focus(nullptr); }

}  // namespace qor
