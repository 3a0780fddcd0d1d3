#include "gui/drag_engine.h"

#include <algorithm>
#include <set>

#include "gui/gestures.h"

namespace qor {

void DragEngine::_addDragObject(IDraggable& object, int pointer, IntPoint at, IntPoint shift, int delay) {
    if (!find(object)) m_held.push_back({object, pointer, at, at, shift, delay, false});
}

void DragEngine::_startDragID(int pointer, IntPoint at) {
    for (Held& held : m_held) {
        if (held.pointer != pointer) continue;
        held.at = at;
        held.started = true;
    }
}

void DragEngine::_removeDraggalableObject(IDraggable& object) {
    letGo([&](const Held& held) { return held.object == &object; });
}

void DragEngine::_removeDragID(int pointer, IntPoint at) {
    _startDragID(pointer, at);
    letGo([&](const Held& held) { return held.pointer == pointer; });
}

void DragEngine::_removeAllActualDrags() {
    letGo([](const Held&) { return true; });
}

int DragEngine::_totalDragIDs() const {
    std::set<int> pointers;
    for (const Held& held : m_held)
        if (held.object) pointers.insert(held.pointer);
    return static_cast<int>(pointers.size());
}

void DragEngine::_update() {
    std::vector<WeakRef<IDraggable>> objects;
    for (const Held& held : m_held) objects.push_back(held.object);
    for (const WeakRef<IDraggable>& object : objects) {
        Held* held = find(object);
        if (!held || !held->started || held->delay-- > 0) continue;
        if (held->delay == -1) object->dragStarted();
        held = find(object);
        if (held) object->_dragPosition(held->at._x + held->shift._x, held->at._y + held->shift._y);
    }
}

DragEngine::Held* DragEngine::find(const WeakRef<IDraggable>& object) {
    const auto held = std::find_if(m_held.begin(), m_held.end(),
                                   [&](const Held& each) { return object && each.object == object; });
    return held == m_held.end() ? nullptr : &*held;
}

void DragEngine::letGo(const std::function<bool(const Held&)>& which) {
    for (;;) {
        const auto found = std::find_if(m_held.begin(), m_held.end(), which);
        if (found == m_held.end()) return;
        const Held gone = *found;
        m_held.erase(found);
        if (!gone.started || !gone.object) continue;
        const bool isDragged = gone.delay < 0, isFlicked = !isDragged && !isTap(gone.from, gone.at);
        if (isFlicked) gone.object->dragStarted();
        if (isDragged || isFlicked)
            gone.object->_dragPosition(gone.at._x + gone.shift._x, gone.at._y + gone.shift._y);
        gone.object->dragEnded();
    }
}

}  // namespace qor
