#pragma once

#include <atomic>
#include <boost/asio/post.hpp>

#include "messages/stream.h"
#include "server/rooms.h"

namespace qor::server {

// A member's end of the line. What others do to it waits until its own thread has time for it.
class Socket : public Member {
public:
    Socket(std::string player, Stream stream) : Member(std::move(player)), m_stream(std::move(stream)) {}

    asio::awaitable<void> accept(const HttpRequest& request) {
        return m_stream.acceptMember(request, LONGEST_ROOM_MESSAGE);
    }
    asio::awaitable<std::span<const uint8_t>> read() { return m_stream.readMessage(); }

    // Nothing is kept for who is leaving.
    void send(const amf::Bytes& message) override {
        if (m_isLeaving) return;
        m_posted += message.size();
        later([this, message] {
            m_posted -= message.size();
            if (!m_isLeaving) m_stream.sendMessage(message);
        });
    }
    size_t waiting() const override { return m_posted + m_stream.waiting(); }
    bool isOverrun() const { return m_stream.isOverrun(); }  // others have said more than he could take
    bool isCut() { return !m_stream.socket().is_open(); }    // for his own thread; what waits stays then

    // Ends the reading, and with it the membership.
    void drop() override {
        if (!m_isLeaving.exchange(true)) later([this] { m_stream.cut(); });
    }

    // Is anybody still there? What he said before doesn't tell.
    void probe() {
        m_isThere = false;
        later([this] { m_stream.ping([this] { m_isThere = true; }); });
    }
    bool isThere() const { return m_isThere; }

private:
    template <class Work>
    void later(Work work) {
        asio::post(m_stream.socket().get_executor(),
                   [self = shared_from_this(), work = std::move(work)] { work(); });
    }

    Stream m_stream;
    std::atomic<size_t> m_posted = 0;  // bytes that wait for the thread
    std::atomic<bool> m_isThere = false, m_isLeaving = false;
};

}  // namespace qor::server
