// Beast 1.74 ends the program where a line breaks while somebody leaves a room. Without its checks it goes on
// as it should.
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

#include "messages/line.h"

namespace qor {
namespace {

namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::use_awaitable;
using namespace std::chrono_literals;

constexpr auto SILENCE = 14s;                // in a room, before its line counts as cut
constexpr size_t LONGEST_QUEUE = 8 << 20;    // for who doesn't read; then he is let go
constexpr size_t LONGEST_JOINED = 16 << 10;  // of several: the server lets who talks much wait after each

// The encrypted line beneath requests and rooms. All who wait for it do so behind one type: made anew for
// each, the library's templates would take gigabytes to compile.
class Line {
public:
    using executor_type = beast::tcp_stream::executor_type;

    Line(tcp::socket socket, asio::ssl::context& encryption)
        : m_stream(beast::tcp_stream(std::move(socket)), encryption) {}

    executor_type get_executor() { return m_stream.get_executor(); }
    beast::tcp_stream& next_layer() { return m_stream.next_layer(); }
    auto& encrypted() { return m_stream; }

    template <class Buffers, class Handler>
    void async_read_some(const Buffers& buffers, Handler&& handler) {
        asio::mutable_buffer first;
        for (const asio::mutable_buffer buffer : beast::buffers_range_ref(buffers))
            if (first.size() == 0) first = buffer;
        m_stream.async_read_some(first, waiting<void(error_code, size_t)>(std::move(handler)));
    }

    template <class Buffers, class Handler>
    void async_write_some(const Buffers& buffers, Handler&& handler) {
        const std::vector<asio::const_buffer> all(asio::buffer_sequence_begin(buffers),
                                                  asio::buffer_sequence_end(buffers));
        m_stream.async_write_some(all, waiting<void(error_code, size_t)>(std::move(handler)));
    }

    template <class Handler>
    friend void async_teardown(beast::role_type role, Line& line, Handler&& handler) {
        async_teardown(role, line.m_stream, line.waiting<void(error_code)>(std::move(handler)));
    }

private:
    template <class Signature, class Handler>
    auto waiting(Handler&& handler) {
        const asio::any_io_executor executor = asio::get_associated_executor(handler, get_executor());
        const auto kept = std::make_shared<std::decay_t<Handler>>(std::move(handler));
        return asio::bind_executor(executor,
                                   std::function<Signature>([kept](auto... result) { (*kept)(result...); }));
    }

    beast::ssl_stream<beast::tcp_stream> m_stream;
};

}  // namespace

struct Stream::Parts : std::enable_shared_from_this<Parts> {
    Parts(tcp::socket socket, asio::ssl::context& encryption, size_t most)
        : room(std::move(socket), encryption), longest(most) {}

    auto& line() { return room.next_layer(); }
    auto& encrypted() { return line().encrypted(); }
    auto& plain() { return line().next_layer(); }

    template <class Message>
    asio::awaitable<void> send(const Message& message) {
        co_await http::async_write(line(), message, use_awaitable);
    }

    template <class Parser>
    asio::awaitable<typename Parser::value_type> read() {
        Parser parser;
        parser.body_limit(longest);
        co_await http::async_read(line(), buffer, parser, use_awaitable);
        co_return parser.release();
    }

    void prepareRoom(size_t longestMessage) {
        plain().expires_never();  // from here on the room minds the time
        room.set_option(websocket::stream_base::timeout{10s, SILENCE, true});
        room.read_message_max(0);  // it would end the line, and not always say why
        buffer.max_size(longestMessage);
        room.binary(true);
    }

    void sendNext() {
        if (isBusy || (queue.empty() && !isLeaving)) return;
        isBusy = true;
        if (queue.empty())
            return room.async_close(websocket::close_code::normal,
                                    [self = shared_from_this()](error_code) {});
        room.async_write(asio::buffer(queue.front()), [self = shared_from_this()](error_code error, size_t) {
            if (error) return self->plain().close();
            self->waiting -= self->queue.front().size();
            self->queue.pop_front();
            self->isBusy = false;
            self->sendNext();
        });
    }

    websocket::stream<Line, false> room;
    const size_t longest;
    beast::flat_buffer buffer;
    std::deque<amf::Bytes> queue;  // the first is under way while it is busy
    std::atomic<size_t> waiting = 0;
    bool isBusy = false, isLeaving = false, isPinging = false;
};

Stream::Stream(tcp::socket socket, asio::ssl::context& encryption, size_t longest)
    : m_parts(std::make_shared<Parts>(std::move(socket), encryption, longest)) {}

void Stream::endAfter(std::chrono::steady_clock::duration time) { m_parts->plain().expires_after(time); }

asio::awaitable<void> Stream::connect(tcp::resolver::results_type places, const std::string& from) {
    if (from.empty()) {
        co_await m_parts->plain().async_connect(places, use_awaitable);
    } else {
        const auto isOld = [](const auto& place) { return place.endpoint().protocol() == tcp::v4(); };
        const auto place = std::find_if(places.begin(), places.end(), isOld);
        if (place == places.end()) throw system_error(asio::error::host_not_found);
        socket().open(tcp::v4());
        socket().bind({asio::ip::make_address(from), 0});
        co_await m_parts->plain().async_connect(place->endpoint(), use_awaitable);
    }
}

asio::awaitable<void> Stream::encrypt(asio::ssl::stream_base::handshake_type side) {
    socket().set_option(tcp::no_delay(true));
    keepTrying(socket().native_handle());
    co_await m_parts->encrypted().async_handshake(side, use_awaitable);
}

asio::awaitable<void> Stream::send(const HttpRequest& request) { return m_parts->send(request); }
asio::awaitable<void> Stream::send(const HttpResponse& response) { return m_parts->send(response); }
asio::awaitable<HttpRequest> Stream::readRequest() {
    return m_parts->read<http::request_parser<http::vector_body<uint8_t>>>();
}
asio::awaitable<HttpResponse> Stream::readResponse() {
    return m_parts->read<http::response_parser<http::vector_body<uint8_t>>>();
}
asio::awaitable<void> Stream::end() { return m_parts->encrypted().async_shutdown(use_awaitable); }

asio::awaitable<int> Stream::enterRoom(const std::string& host, const std::string& path,
                                       const std::string& authorization) {
    m_parts->prepareRoom(m_parts->longest);
    m_parts->room.set_option(websocket::stream_base::decorator(
        [&](websocket::request_type& request) { request.set(http::field::authorization, authorization); }));
    websocket::response_type answer;
    error_code error;
    co_await m_parts->room.async_handshake(answer, host, path, asio::redirect_error(use_awaitable, error));
    if (error == websocket::error::upgrade_declined) co_return static_cast<int>(answer.result_int());
    if (error) throw system_error(error);
    co_return 0;
}

asio::awaitable<void> Stream::acceptMember(const HttpRequest& request, size_t longestMessage) {
    m_parts->prepareRoom(longestMessage);
    co_await m_parts->room.async_accept(request, use_awaitable);
}

asio::awaitable<std::span<const uint8_t>> Stream::readMessage() {
    beast::flat_buffer& buffer = m_parts->buffer;
    buffer.clear();
    error_code error;
    co_await m_parts->room.async_read(buffer, asio::redirect_error(use_awaitable, error));
    if (error == websocket::error::buffer_overflow) throw DataError("he says more than his line bears");
    if (error) throw system_error(error);
    const auto bytes = buffer.cdata();
    co_return std::span(static_cast<const uint8_t*>(bytes.data()), bytes.size());
}

void Stream::sendMessage(const amf::Bytes& message) {
    auto& queue = m_parts->queue;
    const bool isJoined =
        queue.size() > m_parts->isBusy && queue.back().size() + message.size() <= LONGEST_JOINED;
    if (!isJoined) queue.emplace_back();
    queue.back().insert(queue.back().end(), message.begin(), message.end());
    m_parts->waiting += message.size();
    if (isOverrun()) cut();
    m_parts->sendNext();
}

size_t Stream::waiting() const { return m_parts->waiting; }
bool Stream::isOverrun() const { return m_parts->waiting > LONGEST_QUEUE; }

void Stream::ping(std::function<void()> answered) {
    m_parts->room.control_callback(
        [answered = std::move(answered)](websocket::frame_type type, beast::string_view) {
            if (type == websocket::frame_type::pong) answered();
        });
    if (std::exchange(m_parts->isPinging, true)) return;  // he takes nothing, so the last one still waits
    m_parts->room.async_ping({}, [parts = m_parts](error_code) { parts->isPinging = false; });
}

void Stream::leave() {
    m_parts->isLeaving = true;
    m_parts->sendNext();
}

void Stream::cut() { m_parts->plain().close(); }

SSL* Stream::encryption() { return m_parts->encrypted().native_handle(); }
tcp::socket& Stream::socket() { return m_parts->plain().socket(); }

}  // namespace qor
