#pragma once

#include <chrono>
#include <map>
#include <mutex>
#include <optional>
#include <string>

namespace qor::server {

// Who may do how much: `free` at once, and so much more with each second. Whoever goes beyond it waits, or is
// refused. All limits on what somebody does are such, so that each is a line. Each server counts for itself.
class Budget {
public:
    Budget(double free, double perSecond) : m_free(free / perSecond), m_perSecond(perSecond) {}

    // How long he waits then. Nothing: it would be too long, and he hasn't done it.
    std::optional<std::chrono::milliseconds> spend(const std::string& who, double amount = 1);
    void giveBack(const std::string& who);  // what he did with an amount of 1

private:
    using Seconds = std::chrono::duration<double>;
    static Seconds now() { return std::chrono::steady_clock::now().time_since_epoch(); }
    static constexpr Seconds LONGEST_WAIT{15};

    const Seconds m_free;
    const double m_perSecond;
    std::mutex m_mutex;
    std::map<std::string, Seconds> m_paid;  // when he will have paid for all that he did
    size_t m_cleanAt = 1000;
};

}  // namespace qor::server
