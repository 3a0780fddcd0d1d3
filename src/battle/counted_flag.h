#pragma once

#include "base/signal.h"

namespace qor {

// A flag that is set while at least one `FlagHold` for it exists.
class CountedFlag {
public:
    explicit operator bool() const { return m_holds > 0; }
    Signal<bool> changed;

private:
    friend class FlagHold;
    int m_holds = 0;
};

class FlagHold {
public:
    explicit FlagHold(CountedFlag& wanted) : m_flag(wanted) {
        if (m_flag.m_holds++ == 0) m_flag.changed(true);
    }
    ~FlagHold() {
        if (--m_flag.m_holds == 0) m_flag.changed(false);
    }
    FlagHold(const FlagHold&) = delete;
    FlagHold& operator=(const FlagHold&) = delete;

private:
    CountedFlag& m_flag;
};

}  // namespace qor
