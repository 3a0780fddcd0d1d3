#pragma once

#include <functional>
#include <vector>

#include "display/container.h"

namespace qor {

class IDraggable : public Container {
public:
    virtual void _dragPosition(int x, int y) = 0;
    virtual void dragStarted() {}
    virtual void dragEnded() {}  // after a tap, this is called without dragStarted()
};

// Drags objects with the mouse or with fingers. Each finger can drag its own object. An object may be
// destroyed while it is dragged.
class DragEngine {
public:
    // Makes an object follow a pointer (the mouse or a finger) at the distance `shift`, unless it already
    // follows one. The object starts to move after `delay` frames, so that a tap doesn't move it. A quick
    // swipe moves it when the pointer is released.
    void _addDragObject(IDraggable& object, int pointer, IntPoint at, IntPoint shift = {}, int delay = 0);
    void _removeDraggalableObject(IDraggable& object);
    void _startDragID(int pointer, IntPoint at);   // call it whenever the pointer moves
    void _removeDragID(int pointer, IntPoint at);  // call it when the pointer is released
    void _removeAllActualDrags();
    int _totalDragIDs() const;  // number of pointers that drag something

    void _update();  // call it once per displayed frame

private:
    struct Drag {
        WeakRef<IDraggable> object;
        int pointer;
        IntPoint from, at, shift;
        int delay;     // frames until the object starts to move; negative once it moves
        bool started;  // whether _startDragID() was called for this pointer
    };
    Drag* find(const WeakRef<IDraggable>& object);  // null if the object isn't dragged
    void endDrags(const std::function<bool(const Drag&)>& which);

    std::vector<Drag> m_drags;
};

}  // namespace qor
