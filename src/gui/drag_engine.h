#pragma once

#include <functional>
#include <vector>

#include "display/container.h"

namespace qor {

// An object that a DragEngine can move.
class IDraggable : public Container {
public:
    virtual void _dragPosition(int x, int y) = 0;
    virtual void dragStarted() {}
    virtual void dragEnded() {}  // also called if dragStarted() wasn't
};

// Drags objects with the mouse or with several fingers at once. A drag starts some frames after the press, so
// that a tap doesn't move anything. If the pointer is released earlier but far from the press, that counts as
// a drag, too. Destroyed objects are removed automatically.
class DragEngine {
public:
    // Attaches an object to a pointer. A pointer can drag several objects, but an object follows only one
    // pointer. The object moves to the pointer's position plus `shift`, after `delay` frames.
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
        bool started;  // whether _startDragID() was called
    };
    Drag* find(const WeakRef<IDraggable>& object);  // null if the object isn't dragged
    void endDrags(const std::function<bool(const Drag&)>& which);

    std::vector<Drag> m_drags;
};

}  // namespace qor
