#pragma once

#include <memory>
#include <type_traits>
#include <utility>

#include "base/signal.h"

namespace qor {

// Base class for objects that may be removed while one of their functions is running. For example, a click on
// a button may remove the button's menu.
class Releasable : public Listener {
public:
    virtual ~Releasable();

    // Disconnects the object from everything that could still call or show it. An object may be detached
    // several times. Overrides must call the base class's function.
    virtual void detach() { Listener::detach(); }

protected:
    // Removes the object from all signals and clears all WeakRefs to it. A destructor that calls other
    // objects must call this first, so that they can't use the half-destroyed object.
    void invalidate() {
        Listener::detach();
        clearRefs();
    }

private:
    template <class T>
    friend class WeakRef;
    friend struct DeferredDelete;

    void clearRefs();

    // All WeakRefs to this object share this pointer to it. clearRefs() makes it null for all of them.
    std::shared_ptr<Releasable*> m_self;
};

struct DeferredDelete {
    void operator()(Releasable* object) const;
};

// A unique_ptr whose deleter calls the object's detach() immediately. If a callback is running, which may
// still use the object, the next deleteReleased() deletes the object.
template <class T>
using Own = std::unique_ptr<T, DeferredDelete>;

template <class T, class... Args>
Own<T> make(Args&&... args) {
    return Own<T>(new T(std::forward<Args>(args)...));
}

// Deletes the objects that were released during callbacks. The main loop calls this after each displayed
// frame.
void deleteReleased();

// A pointer that becomes null when the object's `Own` deletes the object, even if the deletion is deferred.
template <class T>
class WeakRef {
public:
    WeakRef() = default;
    WeakRef(std::nullptr_t) {}
    WeakRef(T* object) {
        if (!object) return;
        auto& self = const_cast<std::remove_const_t<T>*>(object)->Releasable::m_self;
        if (!self) self = std::make_shared<Releasable*>(const_cast<std::remove_const_t<T>*>(object));
        m_self = self;
        m_object = object;
    }
    WeakRef(T& object) : WeakRef(&object) {}

    T* get() const { return m_self && *m_self ? m_object : nullptr; }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }
    bool operator==(const WeakRef& other) const { return get() == other.get(); }
    bool operator==(const T* other) const { return get() == other; }

private:
    std::shared_ptr<Releasable*> m_self;
    T* m_object = nullptr;
};

}  // namespace qor
