#pragma once

#include "base/signal.h"

namespace qor {

// Something that is so as long as anybody wants it.
class Wanted {
public:
    explicit operator bool() const { return m_wishes > 0; }
    Signal<bool> changed;

private:
    friend class Wish;
    int m_wishes = 0;
};

// Who keeps one, wants it.
class Wish {
public:
    explicit Wish(Wanted& wanted) : m_wanted(wanted) {
        if (m_wanted.m_wishes++ == 0) m_wanted.changed(true);
    }
    ~Wish() {
        if (--m_wanted.m_wishes == 0) m_wanted.changed(false);
    }
    Wish(const Wish&) = delete;
    Wish& operator=(const Wish&) = delete;

private:
    Wanted& m_wanted;
};

}  // namespace qor
