/*
 * Counts connections by owner and cuts old ones when an owner has too many or leaves too much
 * unread. belongTo moves a Place to the end of its owner's list, so makeRoom meets the one that
 * was silent longest first. leave and makeRoom expect the caller to hold m_mutex.
 */
#include "server/callers.h"

#include <boost/asio/post.hpp>

namespace qor::server {
namespace {

constexpr size_t MOST = 100;  // an address may be that of a whole school
constexpr size_t MOST_UNREAD = 20 << 20;

}  // namespace

Callers::Place::Place(Callers& callers, const Stream& stream, const std::string& owner)
    : m_callers(callers), m_stream(stream) {
    belongTo(owner);
}

Callers::Place::~Place() {
    const std::lock_guard alone(m_callers.m_mutex);
    leave();
}

void Callers::Place::belongTo(const std::string& owner, size_t unread) {
    const std::lock_guard alone(m_callers.m_mutex);
    // makeRoom only marks a Place as lost; its user learns of it here.
    if (m_isLost) throw system_error(asio::error::operation_aborted);
    leave();
    m_owner = owner;
    m_unread = unread;
    if (owner == NOBODY) return;
    Places& places = m_callers.m_places[owner];
    places.push_back(this);
    makeRoom(places);
}

void Callers::Place::leave() {
    const auto places = m_callers.m_places.find(m_owner);
    if (places == m_callers.m_places.end()) return;
    places->second.remove(this);
    if (places->second.empty()) m_callers.m_places.erase(places);
}

void Callers::makeRoom(Places& places) {
    size_t count = places.size(), unread = 0;
    for (const Place* place : places) unread += place->m_unread;
    // With 101 places the first one goes. The newest stays even if its own unread bytes exceed the
    // limit.
    std::erase_if(places, [&, newest = places.back()](Place* place) {
        const bool isInTheWay = count > MOST || (unread > MOST_UNREAD && place->m_unread > 0);
        if (!isInTheWay || place == newest) return false;
        --count;
        unread -= place->m_unread;
        place->m_isLost = true;
        // The lambda holds its own copy of the stream, because the Place may be gone when it runs.
        asio::post(place->m_stream.socket().get_executor(), [stream = place->m_stream]() mutable {
            error_code none;  // else the system would keep what he doesn't read
            stream.socket().set_option(asio::socket_base::linger(true, 0), none);
            stream.cut();
        });
        return true;
    });
}

}  // namespace qor::server
