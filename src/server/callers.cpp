#include "server/callers.h"

#include <boost/asio/post.hpp>

namespace qor::server {
namespace {

constexpr size_t MOST = 100;  // an address may be that of a whole school
constexpr size_t MOST_UNREAD = 32 << 20;

}  // namespace

Callers::Place::Place(Callers& callers, const std::string& address, const Stream& stream)
    : m_callers(callers), m_address(address), m_stream(stream) {
    const std::lock_guard alone(m_callers.m_mutex);
    Places& places = m_callers.m_places[m_address];
    places.push_back(this);
    makeRoom(places);
}

Callers::Place::~Place() {
    const std::lock_guard alone(m_callers.m_mutex);
    if (m_isLost) return;
    Places& places = m_callers.m_places.at(m_address);
    places.remove(this);
    if (places.empty()) m_callers.m_places.erase(m_address);
}

void Callers::Place::isUsed(size_t unread) {
    const std::lock_guard alone(m_callers.m_mutex);
    if (m_isLost) throw system_error(asio::error::operation_aborted);
    m_unread = unread;
    Places& places = m_callers.m_places.at(m_address);
    places.remove(this);
    places.push_back(this);
    makeRoom(places);
}

void Callers::makeRoom(Places& places) {
    size_t unread = 0;
    for (const Place* place : places) unread += place->m_unread;
    while (places.size() > MOST || (unread > MOST_UNREAD && places.size() > 1)) {
        Place& first = *places.front();
        places.pop_front();
        unread -= first.m_unread;
        first.m_isLost = true;
        asio::post(first.m_stream.socket().get_executor(),
                   [stream = first.m_stream]() mutable { stream.cut(); });
    }
}

}  // namespace qor::server
