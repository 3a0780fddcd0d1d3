#pragma once

#include <chrono>
#include <map>
#include <mutex>
#include <optional>
#include <string>

namespace qor::server {

// A token bucket for each key: allows a burst of `burst`, then `perSecond`. Requests beyond that are delayed,
// or refused if the delay would be too long. Each server has its own buckets.
class RateLimiter {
public:
    RateLimiter(double burst, double perSecond) : m_burst(burst / perSecond), m_perSecond(perSecond) {}

    // Returns how long to delay the request, or nothing if it is refused; a refused request costs no tokens.
    std::optional<std::chrono::milliseconds> acquire(const std::string& key, double amount = 1);
    void refund(const std::string& key);  // puts one token back

private:
    using Seconds = std::chrono::duration<double>;
    static Seconds now() { return std::chrono::steady_clock::now().time_since_epoch(); }
    static constexpr Seconds MAX_DELAY{15};

    const Seconds m_burst;
    const double m_perSecond;
    std::mutex m_mutex;
    std::map<std::string, Seconds> m_fullAt;  // when each bucket will be full again
    size_t m_cleanupSize = 1000;
};

}  // namespace qor::server
