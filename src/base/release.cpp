/*
 * Ends an object's life in two steps: it is detached and its WeakRefs cleared at once, but its
 * memory stays until no callback can be using it.
 */
#include "base/release.h"

#include <utility>
#include <vector>

namespace qor {
namespace {

std::vector<Releasable*>& released() {
    // Not freed, because destructors of static objects may use it.
    static auto* list = new std::vector<Releasable*>;
    return *list;
}

}  // namespace

Releasable::~Releasable() { clearRefs(); }

void Releasable::clearRefs() {
    if (m_self) *m_self = nullptr;
    m_self.reset();
}

void DeferredDelete::operator()(Releasable* object) const {
    object->detach();
    object->clearRefs();
    CallbackScope::running ? released().push_back(object) : delete object;
}

void deleteReleased() {
    const int outer = std::exchange(CallbackScope::running, 0);
    while (!released().empty()) {
        std::vector<Releasable*> objects;
        // Destructors may release more objects, so the loop walks a private list and repeats until
        // none are left.
        objects.swap(released());
        for (const Releasable* object : objects) delete object;
    }
    CallbackScope::running = outer;
}

}  // namespace qor
