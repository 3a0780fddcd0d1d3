/*
 * Limits requests by storing one time for each key, so buckets refill without a timer.
 */
#include "server/rate_limiter.h"

#include <algorithm>

namespace qor::server {

std::optional<std::chrono::milliseconds> RateLimiter::acquire(const std::string& key, double amount) {
    const std::lock_guard lock(m_mutex);
    const Seconds time = now();
    if (m_fullAt.size() >= m_cleanupSize) {
        // A full bucket equals a missing one, so erasing it changes no result.
        std::erase_if(m_fullAt, [&](const auto& entry) { return entry.second <= time; });
        m_cleanupSize = 2 * m_fullAt.size() + 1000;
    }
    Seconds& fullAt = m_fullAt[key];
    const Seconds newFullAt = std::max(fullAt, time) + Seconds(amount / m_perSecond);
    // With burst 300 and 100 per second, `m_burst` is 3 seconds: of 301 simultaneous requests, the
    // last waits 10 ms.
    const Seconds delay = newFullAt - time - m_burst;
    if (delay > MAX_DELAY) return std::nullopt;
    fullAt = newFullAt;
    return std::chrono::ceil<std::chrono::milliseconds>(std::max(delay, Seconds(0)));
}

void RateLimiter::refund(const std::string& key) {
    const std::lock_guard lock(m_mutex);
    const auto found = m_fullAt.find(key);
    if (found != m_fullAt.end()) found->second -= Seconds(1 / m_perSecond);
}

}  // namespace qor::server
