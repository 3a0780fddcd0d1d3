/*
 * Keeps one list of live connections for each client address and resets the longest idle ones when
 * a list exceeds its limits. A Slot joins the back of a list through assignTo, which also moves it
 * there again on later calls, and leaves on destruction, all under the limiter's one mutex.
 */
#include "server/connection_limiter.h"

#include <boost/asio/post.hpp>

namespace qor::server {
namespace {

constexpr size_t MAX_CONNECTIONS = 100;  // per address, which a whole school may share
constexpr size_t MAX_UNREAD_BYTES = 20 << 20;

}  // namespace

ConnectionLimiter::Slot::Slot(ConnectionLimiter& limiter, const Stream& stream, const std::string& address)
    : m_limiter(limiter), m_stream(stream) {
    assignTo(address);
}

ConnectionLimiter::Slot::~Slot() {
    const std::lock_guard lock(m_limiter.m_mutex);
    remove();
}

void ConnectionLimiter::Slot::assignTo(const std::string& address, size_t unreadBytes) {
    const std::lock_guard lock(m_limiter.m_mutex);
    if (m_isClosed) throw system_error(asio::error::operation_aborted);
    remove();
    m_address = address;
    m_unreadBytes = unreadBytes;
    if (address == UNLIMITED) return;
    Slots& slots = m_limiter.m_slots[address];
    slots.push_back(this);
    closeExcess(slots);
}

// Call with the limiter's mutex held. A closed slot has already left its list, so this changes
// nothing for it.
void ConnectionLimiter::Slot::remove() {
    const auto slots = m_limiter.m_slots.find(m_address);
    if (slots == m_limiter.m_slots.end()) return;
    slots->second.remove(this);
    if (slots->second.empty()) m_limiter.m_slots.erase(slots);
}

void ConnectionLimiter::closeExcess(Slots& slots) {
    size_t count = slots.size(), unreadBytes = 0;
    for (const Slot* slot : slots) unreadBytes += slot->m_unreadBytes;
    std::erase_if(slots, [&, newest = slots.back()](Slot* slot) {
        const bool isExcess =
            count > MAX_CONNECTIONS || (unreadBytes > MAX_UNREAD_BYTES && slot->m_unreadBytes > 0);
        // The newest slot stays even if it exceeds the byte limit alone. With 101 connections,
        // only the oldest goes, because `count` is then back at 100.
        if (!isExcess || slot == newest) return false;
        --count;
        unreadBytes -= slot->m_unreadBytes;
        slot->m_isClosed = true;
        // The slot may be destroyed before this runs, so the handler holds its own Stream.
        asio::post(slot->m_stream.socket().get_executor(), [stream = slot->m_stream]() mutable {
            // Discard unsent data, which the kernel would keep otherwise.
            error_code ignored;
            stream.socket().set_option(asio::socket_base::linger(true, 0), ignored);
            stream.abort();
        });
        return true;
    });
}

}  // namespace qor::server
