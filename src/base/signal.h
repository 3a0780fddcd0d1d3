#pragma once

#include <algorithm>
#include <cstring>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

namespace qor {

// Stands as long as something is called back. What is let go meanwhile may still be in use (release.h).
class Callback {
public:
    Callback() { ++running; }
    ~Callback() { --running; }
    Callback(const Callback&) = delete;

private:
    friend struct Release;
    friend void releaseNow();
    static constinit inline thread_local int running = 0;
};

// Inside a catch block: says what was thrown to `uncaughtError`, and logs it unless somebody handles it.
void reportUncaught();

// For callbacks whose failure concerns neither their caller nor each other. False when it failed.
template <class Call>
bool guarded(Call&& call) {
    const Callback callback;
    try {
        call();
        return true;
    } catch (...) {
        reportUncaught();
        return false;
    }
}

// Base of whatever listens to signals: all its links end with it, or when it falls silent.
class Listener {
public:
    Listener() = default;
    Listener(const Listener&) {}
    Listener& operator=(const Listener&) { return *this; }

    void silence() {
        if (m_alive) *m_alive = false;
        m_alive.reset();
    }

protected:
    ~Listener() { silence(); }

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

// Calls its listeners at once, in the order of adding. A listener is an object and one of its member
// functions, and is held once. A dispatch reaches everyone who listened when it began and still lives;
// they may add, remove, dispatch again or destroy the signal itself.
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
    // Called by the next dispatch only.
    template <class L, class C, class... P>
    void addOnce(L& listener, void (C::*call)(P...)) {
        Link once = link(listener, call);
        once.spent = std::make_shared<bool>(false);
        insert(std::move(once));
    }

    template <class L, class C, class... P>
    void remove(L& listener, void (C::*call)(P...)) {
        const Link gone = link(listener, call);
        if (m_links) std::erase_if(own(), [&](const Link& held) { return held == gone; });
    }
    void removeAll() { m_links.reset(); }

    bool empty() const {
        return !m_links ||
               std::none_of(m_links->begin(), m_links->end(), [](const Link& link) { return link.live(); });
    }

    void operator()(Args... args) const {
        const Callback callback;
        const bool guards = m_guards;
        const std::shared_ptr<const std::vector<Link>> links = m_links;  // `this` may end during a call
        if (!links) return;
        for (const Link& link : *links) {
            if (!link.live()) continue;
            if (link.spent) *link.spent = true;
            if (guards)
                guarded([&] { link.call(link, args...); });
            else
                link.call(link, args...);
        }
    }

protected:
    explicit Signal(bool guards) : m_guards(guards) {}

private:
    struct Link {
        void* object;
        void (*call)(const Link&, Args...);
        alignas(void*) std::byte member[2 * sizeof(void*)];
        std::shared_ptr<const bool> alive;
        std::shared_ptr<bool> spent;  // of one-shot links

        bool live() const { return *alive && !(spent && *spent); }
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
        std::vector<Link>& links = own();
        std::erase_if(links, [](const Link& held) { return !held.live(); });
        if (std::find(links.begin(), links.end(), link) == links.end()) links.push_back(std::move(link));
    }

    // The list for changing: a running dispatch keeps the one that it walks.
    std::vector<Link>& own() {
        if (m_links.use_count() > 1) m_links = std::make_shared<std::vector<Link>>(*m_links);
        return *m_links;
    }

    std::shared_ptr<std::vector<Link>> m_links;
    const bool m_guards = false;
};

// Where a listener that fails must neither stop the sender nor keep the signal from the others.
template <class... Args>
class SafeSignal : public Signal<Args...> {
public:
    SafeSignal() : Signal<Args...>(true) {}
};

// What a callback threw and nobody caught.
struct UncaughtError {
    std::string message;
    std::string kind = {};  // its type
    bool handled = false;   // set it, and the error isn't logged
};
inline Signal<UncaughtError&> uncaughtError;  // of the whole program

}  // namespace qor
