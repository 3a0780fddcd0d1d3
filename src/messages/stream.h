#pragma once

// clang-format off
#include <utility>  // missing in asio/awaitable.hpp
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

// A TLS connection between the game and the server. It carries HTTP, and can then become a WebSocket.
// Functions throw system_error on failure. Only stream.cpp uses Boost.Beast's streams, because their
// templates take half a minute to compile.
class Stream {
public:
    // `maxBody`: limit for HTTP bodies, in bytes.
    Stream(tcp::socket socket, asio::ssl::context& encryption, size_t maxBody);

    // All operations until the next call must finish within `time`. WebSockets have their own timeout.
    void setTimeout(std::chrono::steady_clock::duration time);

    // `localAddress`: the local IPv4 address from which to connect, or empty for any.
    asio::awaitable<void> connect(tcp::resolver::results_type endpoints, const std::string& localAddress);
    asio::awaitable<void> encrypt(asio::ssl::stream_base::handshake_type side);
    asio::awaitable<void> send(const HttpRequest& request);
    asio::awaitable<void> send(const HttpResponse& response);
    asio::awaitable<HttpRequest> readRequest();
    asio::awaitable<HttpResponse> readResponse();
    asio::awaitable<void> shutdown();

    // Returns 0, or the HTTP status code if the server refuses the WebSocket.
    asio::awaitable<int> openWebSocket(const std::string& host, const std::string& path,
                                       const std::string& authorization);
    asio::awaitable<void> acceptWebSocket(const HttpRequest& request, size_t maxMessage);
    // The message is valid until the next call. Throws DataError if it is too long.
    asio::awaitable<std::span<const uint8_t>> readMessage();

    void sendMessage(const amf::Bytes& message);  // joins short messages that are still queued
    size_t queuedBytes() const;                   // not sent yet; may be called from any thread
    bool hasOverflowed() const;                   // too much was queued, so the connection was aborted
    void ping(std::function<void()> onPong);
    void closeWhenSent();  // works even if this Stream is destroyed meanwhile
    void abort();

    SSL* encryption();
    tcp::socket& socket();

private:
    struct Impl;
    std::shared_ptr<Impl> m_impl;
};

}  // namespace qor
