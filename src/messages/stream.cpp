// Boost.Beast 1.74 fails an assertion if a connection breaks while its WebSocket is being closed. Without
// assertions, it handles this case correctly.
#define BOOST_DISABLE_ASSERTS

#include "messages/stream.h"

#include <boost/asio/redirect_error.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <deque>

#include "messages/connection.h"

namespace qor {
namespace {

namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::use_awaitable;
using namespace std::chrono_literals;

constexpr auto IDLE_TIMEOUT = 14s;       // a WebSocket that receives nothing for so long is closed
constexpr size_t MAX_QUEUED = 8 << 20;   // bytes that wait to be sent; beyond that, the connection is aborted
constexpr size_t MAX_JOINED = 16 << 10;  // bytes; limit for several messages that are sent as one

// The TLS stream below HTTP and WebSocket. It hides the types of completion handlers, because compiling
// Beast's templates for each type would take gigabytes of memory.
class TlsLayer {
public:
    using executor_type = beast::tcp_stream::executor_type;

    TlsLayer(tcp::socket socket, asio::ssl::context& encryption)
        : m_stream(beast::tcp_stream(std::move(socket)), encryption) {}

    executor_type get_executor() { return m_stream.get_executor(); }
    beast::tcp_stream& next_layer() { return m_stream.next_layer(); }
    auto& sslStream() { return m_stream; }

    template <class Buffers, class Handler>
    void async_read_some(const Buffers& buffers, Handler&& handler) {
        asio::mutable_buffer first;
        for (const asio::mutable_buffer buffer : beast::buffers_range_ref(buffers))
            if (first.size() == 0) first = buffer;
        m_stream.async_read_some(first, withErasedType<void(error_code, size_t)>(std::move(handler)));
    }

    template <class Buffers, class Handler>
    void async_write_some(const Buffers& buffers, Handler&& handler) {
        // Copies the list of buffers, not their bytes. The caller must keep the bytes until the
        // handler runs.
        const std::vector<asio::const_buffer> all(asio::buffer_sequence_begin(buffers),
                                                  asio::buffer_sequence_end(buffers));
        m_stream.async_write_some(all, withErasedType<void(error_code, size_t)>(std::move(handler)));
    }

    // Beast finds this function by the type of its argument when a WebSocket closes. It passes the
    // task on to the TLS stream.
    template <class Handler>
    friend void async_teardown(beast::role_type role, TlsLayer& layer, Handler&& handler) {
        async_teardown(role, layer.m_stream, layer.withErasedType<void(error_code)>(std::move(handler)));
    }

private:
    template <class Signature, class Handler>
    auto withErasedType(Handler&& handler) {
        // Fetched before the next line moves the handler away. The result is bound to this
        // executor again, because std::function would hide it and the handler could then run in
        // the wrong place.
        const asio::any_io_executor executor = asio::get_associated_executor(handler, get_executor());
        // std::function needs something copyable, but handlers may be movable only. So copies of
        // the lambda share one handler.
        const auto shared = std::make_shared<std::decay_t<Handler>>(std::move(handler));
        return asio::bind_executor(
            executor, std::function<Signature>([shared](auto... result) { (*shared)(result...); }));
    }

    beast::ssl_stream<beast::tcp_stream> m_stream;
};

}  // namespace

// Holds the connection's state apart from Stream, so that callbacks of writes, pings and closing
// can keep it alive through a shared pointer after the Stream is gone. Apart from queuedBytes, the
// fields have no protection against use by several threads at once.
struct Stream::Impl : std::enable_shared_from_this<Impl> {
    Impl(tcp::socket socket, asio::ssl::context& encryption, size_t maxBodySize)
        : webSocket(std::move(socket), encryption), maxBody(maxBodySize) {}

    auto& tls() { return webSocket.next_layer(); }
    auto& sslStream() { return tls().sslStream(); }
    auto& tcpStream() { return tls().next_layer(); }

    template <class Message>
    asio::awaitable<void> send(const Message& message) {
        co_await http::async_write(tls(), message, use_awaitable);
    }

    template <class Parser>
    asio::awaitable<typename Parser::value_type> read() {
        Parser parser;
        parser.body_limit(maxBody);
        // The buffer outlives the parser because a read may take in bytes beyond the end of this
        // message. They belong to the next one.
        co_await http::async_read(tls(), buffer, parser, use_awaitable);
        co_return parser.release();
    }

    void prepareWebSocket(size_t maxMessage) {
        tcpStream().expires_never();  // the WebSocket has its own timeout
        // 10 seconds are for the handshakes. With true, Beast sends a ping after half the idle
        // time, 7 seconds of silence, so a quiet but living peer isn't cut off.
        webSocket.set_option(websocket::stream_base::timeout{10s, IDLE_TIMEOUT, true});
        // The buffer limits the length instead, which gives a clearer error.
        webSocket.read_message_max(0);
        // A longer message makes the read fail with buffer_overflow, which readMessage turns into
        // a DataError.
        buffer.max_size(maxMessage);
        webSocket.binary(true);
    }

    // Starts the next write, or the closing handshake once the queue is empty. Beast allows one
    // write at a time, so isWriting guards the start, and each finished write calls this function
    // again until nothing is left. After closing has begun or a write has failed, isWriting stays
    // true, so nothing more is sent.
    void sendNext() {
        if (isWriting || (queue.empty() && !isClosing)) return;
        isWriting = true;
        if (queue.empty())
            return webSocket.async_close(websocket::close_code::normal,
                                         [self = shared_from_this()](error_code) {});
        // The bytes must stay in place until the write ends. Appending to a deque doesn't move its
        // existing elements, so new messages may be queued meanwhile.
        webSocket.async_write(asio::buffer(queue.front()),
                              [self = shared_from_this()](error_code error, size_t) {
                                  // Closing the socket also ends a pending read, so the reader
                                  // learns of the failure.
                                  if (error) return self->tcpStream().close();
                                  self->queuedBytes -= self->queue.front().size();
                                  self->queue.pop_front();
                                  self->isWriting = false;
                                  self->sendNext();
                              });
    }

    // The false leaves out support for compressed messages.
    websocket::stream<TlsLayer, false> webSocket;
    const size_t maxBody;
    beast::flat_buffer buffer;
    std::deque<amf::Bytes> queue;  // while isWriting, the first message is being sent
    std::atomic<size_t> queuedBytes = 0;
    bool isWriting = false, isClosing = false, isPinging = false;
};

Stream::Stream(tcp::socket socket, asio::ssl::context& encryption, size_t maxBody)
    : m_impl(std::make_shared<Impl>(std::move(socket), encryption, maxBody)) {}

// Sets one deadline for all that follows, not a limit for each step, so call it again before a new
// step. It no longer applies once a WebSocket is prepared.
void Stream::setTimeout(std::chrono::steady_clock::duration time) { m_impl->tcpStream().expires_after(time); }

// Without a local address, the endpoints are tried in turn. With one, which must be IPv4, just the
// first IPv4 endpoint is tried.
asio::awaitable<void> Stream::connect(tcp::resolver::results_type endpoints,
                                      const std::string& localAddress) {
    if (localAddress.empty()) {
        co_await m_impl->tcpStream().async_connect(endpoints, use_awaitable);
    } else {
        const auto isIpv4 = [](const auto& endpoint) { return endpoint.endpoint().protocol() == tcp::v4(); };
        const auto endpoint = std::find_if(endpoints.begin(), endpoints.end(), isIpv4);
        if (endpoint == endpoints.end()) throw system_error(asio::error::host_not_found);
        socket().open(tcp::v4());
        // Port 0 lets the system choose a free port.
        socket().bind({asio::ip::make_address(localAddress), 0});
        // Takes a single endpoint, because connecting to a list would close and reopen the socket
        // for its attempts and so lose the local address.
        co_await m_impl->tcpStream().async_connect(endpoint->endpoint(), use_awaitable);
    }
}

asio::awaitable<void> Stream::encrypt(asio::ssl::stream_base::handshake_type side) {
    // Small messages then leave at once instead of waiting to be combined with later ones.
    socket().set_option(tcp::no_delay(true));
    retransmitEverySecond(socket().native_handle());
    co_await m_impl->sslStream().async_handshake(side, use_awaitable);
}

// The awaitable starts to run when it is awaited and refers to the message, so the message and
// this Stream must last until it has finished.
asio::awaitable<void> Stream::send(const HttpRequest& request) { return m_impl->send(request); }
asio::awaitable<void> Stream::send(const HttpResponse& response) { return m_impl->send(response); }
asio::awaitable<HttpRequest> Stream::readRequest() {
    return m_impl->read<http::request_parser<http::vector_body<uint8_t>>>();
}
asio::awaitable<HttpResponse> Stream::readResponse() {
    return m_impl->read<http::response_parser<http::vector_body<uint8_t>>>();
}
asio::awaitable<void> Stream::shutdown() { return m_impl->sslStream().async_shutdown(use_awaitable); }

// Returns 0 when the WebSocket is open, or the HTTP status, such as 401, when the server answers
// but declines. Other failures throw.
asio::awaitable<int> Stream::openWebSocket(const std::string& host, const std::string& path,
                                           const std::string& authorization) {
    m_impl->prepareWebSocket(m_impl->maxBody);
    m_impl->webSocket.set_option(websocket::stream_base::decorator(
        [&](websocket::request_type& request) { request.set(http::field::authorization, authorization); }));
    websocket::response_type answer;
    error_code error;
    // Stores the error instead of throwing it, so that the status of a declining answer can still
    // be read.
    co_await m_impl->webSocket.async_handshake(answer, host, path,
                                               asio::redirect_error(use_awaitable, error));
    if (error == websocket::error::upgrade_declined) co_return static_cast<int>(answer.result_int());
    if (error) throw system_error(error);
    co_return 0;
}

asio::awaitable<void> Stream::acceptWebSocket(const HttpRequest& request, size_t maxMessage) {
    m_impl->prepareWebSocket(maxMessage);
    // The request has been read already, so it is handed over here. Beast would otherwise wait for
    // another one.
    co_await m_impl->webSocket.async_accept(request, use_awaitable);
}

// The returned span points into the connection's buffer and is valid until the next call, which
// clears it.
asio::awaitable<std::span<const uint8_t>> Stream::readMessage() {
    beast::flat_buffer& buffer = m_impl->buffer;
    buffer.clear();
    error_code error;
    co_await m_impl->webSocket.async_read(buffer, asio::redirect_error(use_awaitable, error));
    if (error == websocket::error::buffer_overflow) throw DataError("a message is longer than allowed");
    if (error) throw system_error(error);
    const auto bytes = buffer.cdata();
    co_return std::span(static_cast<const uint8_t*>(bytes.data()), bytes.size());
}

void Stream::sendMessage(const amf::Bytes& message) {
    auto& queue = m_impl->queue;
    // isWriting counts as 0 or 1 here: the message being written must not change, so joining needs
    // another one behind it. If 16000 bytes wait there, 300 more are joined, but 500 would exceed
    // 16384 and start a new entry. Receivers must therefore accept several messages back to back,
    // as readRoomCalls does.
    const bool isJoined =
        queue.size() > m_impl->isWriting && queue.back().size() + message.size() <= MAX_JOINED;
    if (!isJoined) queue.emplace_back();
    queue.back().insert(queue.back().end(), message.begin(), message.end());
    m_impl->queuedBytes += message.size();
    // The new message is already counted here, so the one that passes the limit of 8 MiB ends the
    // connection.
    if (hasOverflowed()) abort();
    m_impl->sendNext();
}

size_t Stream::queuedBytes() const { return m_impl->queuedBytes; }
bool Stream::hasOverflowed() const { return m_impl->queuedBytes > MAX_QUEUED; }

// The callback replaces the previous one, so a pong calls the function given last, even if it
// answers an earlier ping. Pongs are noticed while a message is being read, so a readMessage must
// be pending.
void Stream::ping(std::function<void()> answered) {
    m_impl->webSocket.control_callback(
        [answered = std::move(answered)](websocket::frame_type type, beast::string_view) {
            if (type == websocket::frame_type::pong) answered();
        });
    if (std::exchange(m_impl->isPinging, true)) return;  // the last ping hasn't been sent yet
    // The callback holds the state, so it can reset the flag even if the Stream has been
    // destroyed.
    m_impl->webSocket.async_ping({}, [impl = m_impl](error_code) { impl->isPinging = false; });
}

// If a write is under way, this call merely sets the flag, and the end of the last write starts
// the closing. With an empty queue, closing starts at once.
void Stream::closeWhenSent() {
    m_impl->isClosing = true;
    m_impl->sendNext();
}

// Drops what is still queued. Pending operations end with an error.
void Stream::abort() { m_impl->tcpStream().close(); }

SSL* Stream::encryption() { return m_impl->sslStream().native_handle(); }
tcp::socket& Stream::socket() { return m_impl->tcpStream().socket(); }

}  // namespace qor
