#pragma once

#include <memory>
#include <type_traits>
#include <utility>

#include "base/signal.h"

namespace qor {

// Something that may be let go inside its own callback: a click removes the menu together with the button.
class Releasable : public Listener {
public:
    virtual ~Releasable();

    // Cuts everything by which it could still be reached or heard. Letting go does this at once; whoever
    // overrides it calls the one above. It may come twice.
    virtual void silence() { Listener::silence(); }

protected:
    // For destructors that still call others: what it was before can't be reached or heard any more.
    void end() {
        Listener::silence();
        forget();
    }

private:
    template <class T>
    friend class Ref;
    friend struct Release;

    void forget();  // all Refs become null

    std::shared_ptr<Releasable*> m_self;  // made for the first Ref
};

struct Release {
    void operator()(Releasable* object) const;
};

// The one owner. What it lets go falls silent at once. Inside a callback it is freed by the next
// releaseNow(); else it ends like any member, before what stands above it.
template <class T>
using Own = std::unique_ptr<T, Release>;

template <class T, class... Args>
Own<T> make(Args&&... args) {
    return Own<T>(new T(std::forward<Args>(args)...));
}

// Frees what was let go. The frame driver calls this at the end of each frame.
void releaseNow();

// Any other link that may outlive its object: null once the object is let go or destroyed.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) {
        if (!object) return;
        auto& self = const_cast<std::remove_const_t<T>*>(object)->Releasable::m_self;
        if (!self) self = std::make_shared<Releasable*>(const_cast<std::remove_const_t<T>*>(object));
        m_self = self;
        m_object = object;
    }
    Ref(T& object) : Ref(&object) {}

    T* get() const { return m_self && *m_self ? m_object : nullptr; }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }
    bool operator==(const Ref& other) const { return get() == other.get(); }
    bool operator==(const T* other) const { return get() == other; }

private:
    std::shared_ptr<Releasable*> m_self;
    T* m_object = nullptr;
};

}  // namespace qor
