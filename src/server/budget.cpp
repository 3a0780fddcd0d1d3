/*
 * Keeps for each name the moment at which its spending is paid off, and turns the distance of that
 * moment from the present into a wait or a refusal.
 */
#include "server/budget.h"

#include <algorithm>

namespace qor::server {

std::optional<std::chrono::milliseconds> Budget::spend(const std::string& who, double amount) {
    const std::lock_guard alone(m_mutex);
    const Seconds present = now();
    if (m_paid.size() >= m_cleanAt) {
        std::erase_if(m_paid, [&](const auto& entry) { return entry.second <= present; });
        m_cleanAt = 2 * m_paid.size() + 1000;
    }
    Seconds& paid = m_paid[who];
    // With 5 free and 1 per second, the sixth call at once gives present + 6 s and so waits 1 s.
    const Seconds then = std::max(paid, present) + Seconds(amount / m_perSecond);
    const Seconds wait = then - present - m_free;
    if (wait > LONGEST_WAIT) return std::nullopt;
    paid = then;
    return std::chrono::ceil<std::chrono::milliseconds>(std::max(wait, Seconds(0)));
}

void Budget::giveBack(const std::string& who) {
    const std::lock_guard alone(m_mutex);
    const auto found = m_paid.find(who);
    if (found != m_paid.end()) found->second -= Seconds(1 / m_perSecond);
}

}  // namespace qor::server
