#pragma once

#include <atomic>
#include <boost/asio/post.hpp>

#include "messages/stream.h"
#include "server/rooms.h"

namespace qor::server {

// The WebSocket of a room member. Any thread may call `send`, `ping` and `disconnect`.
class MemberConnection : public Member {
public:
    MemberConnection(std::string player, Stream stream)
        : Member(std::move(player)), m_stream(std::move(stream)) {}

    asio::awaitable<void> accept(const HttpRequest& request) {
        return m_stream.acceptWebSocket(request, LONGEST_ROOM_MESSAGE);
    }
    asio::awaitable<std::span<const uint8_t>> read() { return m_stream.readMessage(); }

    void send(const amf::Bytes& message) override {
        if (m_isClosing) return;
        m_postedBytes += message.size();
        runOnOwnThread([this, message] {
            m_postedBytes -= message.size();
            if (!m_isClosing) m_stream.sendMessage(message);
        });
    }
    size_t queuedBytes() const override { return m_postedBytes + m_stream.queuedBytes(); }
    bool hasOverflowed() const { return m_stream.hasOverflowed(); }
    bool isClosed() { return !m_stream.socket().is_open(); }  // call only on the connection's thread

    // Makes `read` fail, so that the member leaves the room.
    void disconnect() override {
        if (!m_isClosing.exchange(true)) runOnOwnThread([this] { m_stream.abort(); });
    }

    // `hasAnswered` is true once the client has responded.
    void ping() {
        m_hasAnswered = false;
        runOnOwnThread([this] { m_stream.ping([this] { m_hasAnswered = true; }); });
    }
    bool hasAnswered() const { return m_hasAnswered; }

private:
    template <class Work>
    void runOnOwnThread(Work work) {
        asio::post(m_stream.socket().get_executor(),
                   [self = shared_from_this(), work = std::move(work)] { work(); });
    }

    Stream m_stream;
    std::atomic<size_t> m_postedBytes = 0;  // not passed on to m_stream yet
    std::atomic<bool> m_hasAnswered = false, m_isClosing = false;
};

}  // namespace qor::server
