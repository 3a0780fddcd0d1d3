#pragma once

#include <functional>
#include <vector>

#include "display/container.h"

namespace qor {

// What a DragEngine moves.
class IDraggable : public Container {
public:
    virtual void _dragPosition(int x, int y) = 0;
    virtual void dragStarted() {}
    virtual void dragEnded() {}  // also when it ended before it had started
};

// Moves objects with the pointers that hold them: the mouse, or several fingers at once. A drag begins some
// frames after the press, so that a tap moves nothing; who is quicker has dragged if he let go elsewhere. An
// object that dies is held no more, and hears nothing of it.
class DragEngine {
public:
    // Held by at most one pointer; each pointer can hold several.
    void _addDragObject(IDraggable& object, int pointer, IntPoint at, IntPoint shift = {}, int delay = 0);
    void _removeDraggalableObject(IDraggable& object);
    void _startDragID(int pointer, IntPoint at);   // and wherever it moves from then on
    void _removeDragID(int pointer, IntPoint at);  // lets all go there that it holds
    void _removeAllActualDrags();
    int _totalDragIDs() const;  // pointers that hold something

    void _update();  // once a frame

private:
    struct Held {
        WeakRef<IDraggable> object;
        int pointer;
        IntPoint from, at, shift;
        int delay;     // frames left; below 0 it moves
        bool started;  // the pointer has moved since
    };
    Held* find(const WeakRef<IDraggable>& object);  // null: not held
    void letGo(const std::function<bool(const Held&)>& which);

    std::vector<Held> m_held;
};

}  // namespace qor
