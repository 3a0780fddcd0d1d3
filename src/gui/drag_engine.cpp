#include "gui/drag_engine.h"

#include <algorithm>
#include <set>

#include "gui/gestures.h"

namespace qor {

void DragEngine::_addDragObject(IDraggable& object, int pointer, IntPoint at, IntPoint shift, int delay) {
    if (!find(object)) m_drags.push_back({object, pointer, at, at, shift, delay, false});
}

void DragEngine::_startDragID(int pointer, IntPoint at) {
    for (Drag& drag : m_drags) {
        if (drag.pointer != pointer) continue;
        drag.at = at;
        drag.started = true;
    }
}

void DragEngine::_removeDraggalableObject(IDraggable& object) {
    endDrags([&](const Drag& drag) { return drag.object == &object; });
}

void DragEngine::_removeDragID(int pointer, IntPoint at) {
    _startDragID(pointer, at);
    endDrags([&](const Drag& drag) { return drag.pointer == pointer; });
}

void DragEngine::_removeAllActualDrags() {
    endDrags([](const Drag&) { return true; });
}

int DragEngine::_totalDragIDs() const {
    std::set<int> pointers;
    for (const Drag& drag : m_drags)
        if (drag.object) pointers.insert(drag.pointer);
    return static_cast<int>(pointers.size());
}

void DragEngine::_update() {
    std::vector<WeakRef<IDraggable>> objects;
    for (const Drag& drag : m_drags) objects.push_back(drag.object);
    for (const WeakRef<IDraggable>& object : objects) {
        Drag* drag = find(object);
        if (!drag || !drag->started || drag->delay-- > 0) continue;
        if (drag->delay == -1) object->dragStarted();
        drag = find(object);
        if (drag) object->_dragPosition(drag->at._x + drag->shift._x, drag->at._y + drag->shift._y);
    }
}

DragEngine::Drag* DragEngine::find(const WeakRef<IDraggable>& object) {
    const auto drag = std::find_if(m_drags.begin(), m_drags.end(),
                                   [&](const Drag& each) { return object && each.object == object; });
    return drag == m_drags.end() ? nullptr : &*drag;
}

void DragEngine::endDrags(const std::function<bool(const Drag&)>& which) {
    for (;;) {
        const auto found = std::find_if(m_drags.begin(), m_drags.end(), which);
        if (found == m_drags.end()) return;
        const Drag gone = *found;
        m_drags.erase(found);
        if (!gone.started || !gone.object) continue;
        const bool isDragged = gone.delay < 0, isFlicked = !isDragged && !isTap(gone.from, gone.at);
        if (isFlicked) gone.object->dragStarted();
        if (isDragged || isFlicked)
            gone.object->_dragPosition(gone.at._x + gone.shift._x, gone.at._y + gone.shift._y);
        gone.object->dragEnded();
    }
}

}  // namespace qor
