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
    asio::awaitable<std::span<const uint8_t>> read() {
        const auto message = co_await m_stream.readMessage();
        m_wasHeard = true;
        co_return message;
    }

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
    bool isCut() { return !m_stream.socket().is_open(); }  // for his own thread; what waits stays then

    // Ends the reading, and with it the membership.
    void drop() override {
        if (!m_isLeaving.exchange(true)) later([this] { m_stream.cut(); });
    }

    // Is anybody still there?
    void probe() {
        if (m_wasHeard.exchange(false)) later([this] { m_stream.ping([this] { m_wasHeard = true; }); });
    }
    bool wasHeard() const { return m_wasHeard; }

private:
    template <class Work>
    void later(Work work) {
        asio::post(m_stream.socket().get_executor(),
                   [self = shared_from_this(), work = std::move(work)] { work(); });
    }

    Stream m_stream;
    std::atomic<size_t> m_posted = 0;  // bytes that wait for the thread
    std::atomic<bool> m_wasHeard = true, m_isLeaving = false;
};

}  // namespace qor::server
