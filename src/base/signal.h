#pragma once

#include <algorithm>
#include <cstring>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

namespace qor {

// Marks that a callback is running. Objects that are released during a callback are deleted later (see `Own`
// in release.h).
class CallbackScope {
public:
    CallbackScope() { ++running; }
    ~CallbackScope() { --running; }
    CallbackScope(const CallbackScope&) = delete;

private:
    friend struct DeferredDelete;
    friend void deleteReleased();
    static constinit inline thread_local int running = 0;  // number of running callbacks
};

// Emits `uncaughtError` with the current exception, and logs it unless a listener has handled it. Call this
// only inside a catch block.
void reportUncaught();

// Calls a function and reports its exceptions. Returns false if there was an exception.
template <class Call>
bool callSafely(Call&& call) {
    const CallbackScope callback;
    try {
        call();
        return true;
    } catch (...) {
        reportUncaught();
        return false;
    }
}

// Base class for objects that listen to signals. Destroying or detaching a listener removes it from all
// signals.
class Listener {
public:
    Listener() = default;
    Listener(const Listener&) {}
    Listener& operator=(const Listener&) { return *this; }

    void detach() {
        if (m_alive) *m_alive = false;
        m_alive.reset();
    }

protected:
    ~Listener() { detach(); }

private:
    template <class... Args>
    friend class Signal;
    friend class Timers;

    std::shared_ptr<const bool> alive() {
        if (!m_alive) m_alive = std::make_shared<bool>(true);
        return m_alive;
    }

    std::shared_ptr<bool> m_alive;
};

// Calls its listeners immediately, in the order in which they were added. Adding the same listener twice has
// no effect. Adding or removing a listener during an emission only affects the next one. Listeners may emit
// or destroy the signal that calls them.
template <class... Args>
class Signal {
public:
    Signal() = default;
    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;

    template <class L, class C, class... P>
    void add(L& listener, void (C::*call)(P...)) {
        insert(link(listener, call));
    }
    template <class L, class C, class... P>
    void addOnce(L& listener, void (C::*call)(P...)) {
        Link once = link(listener, call);
        once.wasCalled = std::make_shared<bool>(false);
        insert(std::move(once));
    }

    template <class L, class C, class... P>
    void remove(L& listener, void (C::*call)(P...)) {
        const Link removed = link(listener, call);
        if (m_links) std::erase_if(writableLinks(), [&](const Link& link) { return link == removed; });
    }
    void removeAll() { m_links.reset(); }

    bool empty() const {
        return !m_links || std::none_of(m_links->begin(), m_links->end(),
                                        [](const Link& link) { return link.isActive(); });
    }

    void operator()(Args... args) const {
        const CallbackScope callback;
        // These are copies, because a listener may destroy the signal.
        const bool catches = m_catchesErrors;
        const std::shared_ptr<const std::vector<Link>> links = m_links;
        if (!links) return;
        for (const Link& link : *links) {
            if (!link.isActive()) continue;
            if (link.wasCalled) *link.wasCalled = true;
            if (catches)
                callSafely([&] { link.call(link, args...); });
            else
                link.call(link, args...);
        }
    }

protected:
    explicit Signal(bool catchesErrors) : m_catchesErrors(catchesErrors) {}

private:
    // A listener of this signal.
    struct Link {
        void* object;
        void (*call)(const Link&, Args...);
        alignas(void*) std::byte member[2 * sizeof(void*)];  // pointer to the member function
        std::shared_ptr<const bool> alive;  // false once the listener was destroyed or detached
        std::shared_ptr<bool> wasCalled;    // null unless added by addOnce()

        bool isActive() const { return *alive && !(wasCalled && *wasCalled); }
        bool operator==(const Link& other) const {
            return object == other.object && call == other.call &&
                   std::memcmp(member, other.member, sizeof member) == 0;
        }
    };

    template <class L, class C, class... P>
    static Link link(L& listener, void (C::*member)(P...)) {
        static_assert(std::is_base_of_v<C, L>, "the listener has no such member function");
        static_assert(std::is_base_of_v<Listener, L>, "listeners derive from Listener");
        static_assert(sizeof member == sizeof Link::member);
        Link link{static_cast<C*>(&listener),
                  [](const Link& self, Args... args) {
                      void (C::*function)(P...);
                      std::memcpy(&function, self.member, sizeof function);
                      (static_cast<C*>(self.object)->*function)(args...);
                  },
                  {},
                  static_cast<Listener&>(listener).alive(),
                  {}};
        std::memcpy(link.member, &member, sizeof member);
        return link;
    }

    void insert(Link link) {
        if (!m_links) m_links = std::make_shared<std::vector<Link>>();
        std::vector<Link>& links = writableLinks();
        std::erase_if(links, [](const Link& existing) { return !existing.isActive(); });
        if (std::find(links.begin(), links.end(), link) == links.end()) links.push_back(std::move(link));
    }

    // Returns the list of listeners, which the caller may change. During an emission, the list is copied
    // first, because the emission still uses the old list.
    std::vector<Link>& writableLinks() {
        if (m_links.use_count() > 1) m_links = std::make_shared<std::vector<Link>>(*m_links);
        return *m_links;
    }

    std::shared_ptr<std::vector<Link>> m_links;
    const bool m_catchesErrors = false;
};

// A signal that reports exceptions of its listeners and goes on to the next listener.
template <class... Args>
class SafeSignal : public Signal<Args...> {
public:
    SafeSignal() : Signal<Args...>(true) {}
};

// An exception that a callback has thrown.
struct UncaughtError {
    std::string message;
    std::string kind = {};  // type of the exception, such as "std::runtime_error"
    bool handled = false;   // a listener sets this to prevent logging
};
inline Signal<UncaughtError&> uncaughtError;

}  // namespace qor
