#pragma once

#include <atomic>
#include <boost/asio/awaitable.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include "server/rooms.h"

namespace qor::server {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
using asio::use_awaitable;
using asio::ip::tcp;
using boost::system::error_code;
using namespace std::chrono_literals;

using Stream = beast::ssl_stream<beast::tcp_stream>;
using Request = http::request<http::vector_body<uint8_t>>;

constexpr size_t LONGEST_MESSAGE = 2 << 20;

// A member's WebSocket. What others do to it waits until its own thread has time for it.
class Socket : public Member {
public:
    Socket(std::string player, Stream stream) : Member(std::move(player)), m_stream(std::move(stream)) {
        beast::get_lowest_layer(m_stream).expires_never();  // from here on the WebSocket minds the time
        m_stream.set_option(websocket::stream_base::timeout{10s, SILENCE, true});
        m_stream.read_message_max(LONGEST_MESSAGE);
        m_stream.binary(true);
        m_stream.control_callback([this](websocket::frame_type, beast::string_view) { m_wasHeard = true; });
    }

    asio::awaitable<void> accept(const Request& request) {
        return m_stream.async_accept(request, use_awaitable);
    }

    asio::awaitable<void> read(beast::flat_buffer& buffer) {
        co_await m_stream.async_read(buffer, use_awaitable);
        m_wasHeard = true;
    }

    void send(const amf::Bytes& message) override {
        later([this, message] {
            m_next.insert(m_next.end(), message.begin(), message.end());
            if (m_next.size() > LONGEST_QUEUE) close();
            write();
        });
    }

    // Ends the reading, and with it the membership.
    void drop() {
        later([this] { close(); });
    }

    // Is anybody still there?
    void probe() {
        if (m_wasHeard.exchange(false))
            later([this] { m_stream.async_ping({}, [self = shared_from_this()](error_code) {}); });
    }
    bool wasHeard() const { return m_wasHeard; }

private:
    static constexpr size_t LONGEST_QUEUE = 8 << 20;  // for who doesn't read; then he is let go
    static constexpr auto SILENCE = 14s;              // of who no longer asks anything

    template <class Work>
    void later(Work work) {
        asio::post(m_stream.get_executor(), [self = shared_from_this(), work = std::move(work)] { work(); });
    }

    void close() { beast::get_lowest_layer(m_stream).close(); }

    // All that has gathered, as one message.
    void write() {
        if (m_isWriting || m_next.empty()) return;
        m_isWriting = true;
        m_sent.clear();
        m_sent.swap(m_next);
        m_stream.async_write(asio::buffer(m_sent),
                             [this, self = shared_from_this()](error_code error, size_t) {
                                 if (error) return close();
                                 m_isWriting = false;
                                 write();
                             });
    }

    websocket::stream<Stream> m_stream;
    amf::Bytes m_next, m_sent;
    bool m_isWriting = false;
    std::atomic<bool> m_wasHeard = true;
};

}  // namespace qor::server
