#pragma once

// clang-format off
#include <utility>  // which asio's awaitable forgets
// clang-format on
#include <boost/asio/awaitable.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl/context.hpp>
#include <boost/asio/ssl/stream_base.hpp>
#include <boost/beast/http/message.hpp>
#include <boost/beast/http/vector_body.hpp>
#include <chrono>
#include <functional>
#include <memory>
#include <span>
#include <string>

#include "base/amf/value.h"

namespace qor {

namespace asio = boost::asio;
namespace http = boost::beast::http;
using asio::ip::tcp;
using boost::system::error_code;
using boost::system::system_error;

using HttpRequest = http::request<http::vector_body<uint8_t>>;
using HttpResponse = http::response<http::vector_body<uint8_t>>;

// One end of a player's encrypted connection to the server: requests and their answers, until he asks for a
// room's messages. What fails throws system_error. The templates that it hides compile for half a minute.
class Stream {
public:
    // The other end may say `longest` bytes at once.
    Stream(tcp::socket socket, asio::ssl::context& encryption, size_t longest);

    // What follows, until a room is entered.
    void endAfter(std::chrono::steady_clock::duration time);

    // `from`: an IPv4 address of this machine, or nothing for any.
    asio::awaitable<void> connect(tcp::resolver::results_type places, const std::string& from);
    asio::awaitable<void> encrypt(asio::ssl::stream_base::handshake_type side);
    asio::awaitable<void> send(const HttpRequest& request);
    asio::awaitable<void> send(const HttpResponse& response);
    asio::awaitable<HttpRequest> readRequest();
    asio::awaitable<HttpResponse> readResponse();
    asio::awaitable<void> end();

    // The answer is the status by which the server refuses it; 0: he is in.
    asio::awaitable<int> enterRoom(const std::string& host, const std::string& path,
                                   const std::string& authorization);
    asio::awaitable<void> acceptMember(const HttpRequest& request, size_t longestMessage);
    // Valid until the next. One that is too long throws DataError.
    asio::awaitable<std::span<const uint8_t>> readMessage();

    void sendMessage(const amf::Bytes& message);  // joined with others while the line is busy
    size_t waiting() const;                       // bytes that it hasn't taken yet; any thread may ask
    bool isOverrun() const;                       // so many that it was cut
    void ping(std::function<void()> answered);
    void leave();  // once all is sent, even if nobody holds the stream any more
    void cut();

    SSL* encryption();
    tcp::socket& socket();

private:
    struct Parts;
    std::shared_ptr<Parts> m_parts;
};

}  // namespace qor
