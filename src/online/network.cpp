#include "online/network.h"

#include <fmt/format.h>

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/error.hpp>
#include <deque>
#include <optional>

#include "display/settings.h"
#include "messages/connection.h"
#include "messages/stream.h"
#include "online/server_address.h"

namespace qor {
namespace {

using asio::use_awaitable;
using namespace std::chrono_literals;

constexpr size_t MAX_RESPONSE_SIZE = 64 << 20;  // bytes; news contain pictures
constexpr auto MAX_IDLE_TIME = 20s;             // the server closes idle connections after 30 s

// Some page view counters ignore requests whose user agent names no operating system.
const std::string USER_AGENT = fmt::format("Qor/{} (Linux)", SettingsMaster::_mainMenuVersion.substr(1));

}  // namespace

struct Network::State {
    struct Call {
        HttpRequest request;
        ResponseHandler handler;
        std::chrono::steady_clock::time_point deadline;
    };

    State(std::string server, std::string local)
        : configuredAddress(std::move(server)), localAddress(std::move(local)) {}

    // Requires a certificate that an authority has signed, unless the server's fingerprint is known. Call
    // this before creating the stream, which copies the settings.
    void setVerification(const ServerAddress& server) {
        const bool needsAuthority = server.fingerprint.empty();
        encryption.set_verify_mode(needsAuthority ? asio::ssl::verify_peer : asio::ssl::verify_none);
        if (needsAuthority) encryption.set_verify_callback(asio::ssl::host_name_verification(server.host));
    }

    // Loading the certificate authorities is slow, so it is done only if needed.
    void loadAuthorities(const ServerAddress& server) {
        if (server.fingerprint.empty() && !std::exchange(hasAuthorities, true))
            encryption.set_default_verify_paths();
    }

    asio::awaitable<Stream> connect() {
        // If no address is configured, this looks again for a server that runs on this machine.
        const ServerAddress server(configuredAddress);
        address = server;
        tcp::resolver resolver(io);
        error_code error;
        ++lookups;
        const auto endpoints = co_await resolver.async_resolve(server.host, server.port,
                                                               asio::redirect_error(use_awaitable, error));
        --lookups;
        if (error) throw system_error(error);
        setVerification(server);
        Stream stream(tcp::socket(io), encryption, MAX_RESPONSE_SIZE);
        stream.setTimeout(10s);
        co_await stream.connect(endpoints, localAddress);
        loadAuthorities(server);
        SSL_set_tlsext_host_name(stream.encryption(), server.host.c_str());
        co_await stream.encrypt(asio::ssl::stream_base::client);
        if (!server.fingerprint.empty()) {
            const std::unique_ptr<X509, decltype(&X509_free)> certificate(
                SSL_get1_peer_certificate(stream.encryption()), X509_free);
            if (!certificate || fingerprintOf(certificate.get()) != server.fingerprint)
                throw system_error(asio::error::access_denied, "the server's fingerprint is different");
        }
        co_return stream;
    }

    void call(http::verb verb, const std::string& path, amf::Bytes body, ResponseHandler handler) {
        HttpRequest request(verb, path, 11);
        request.set(http::field::host, address.host);
        request.set(http::field::user_agent, USER_AGENT);
        if (verb == http::verb::post) request.set(http::field::content_type, "application/x-amf");
        request.body() = std::move(body);
        request.prepare_payload();
        calls.push_back(
            {std::move(request), std::move(handler), std::chrono::steady_clock::now() + responseTimeout});
        if (calls.size() == 1) asio::co_spawn(io, callAll(), asio::detached);
    }

    asio::awaitable<void> callAll() {
        while (!calls.empty()) {
            int status = Network::NO_CONNECTION;
            amf::Bytes body;
            // If the server has closed the reused connection, try again with a new one.
            for (bool wasUsed = true; wasUsed && status == Network::NO_CONNECTION;) {
                wasUsed = gateway && std::chrono::steady_clock::now() - lastUse < MAX_IDLE_TIME;
                if (!wasUsed) gateway.reset();
                try {
                    status = co_await callFirst(body);
                } catch (const system_error& error) {
                    const bool isTimeout = error.code() == boost::beast::error::timeout,
                               isRefused = error.code() == asio::error::connection_refused;
                    // Blame the server, not the player's internet connection, if the server refuses a
                    // connection, closes a new one or doesn't answer a request in time.
                    if (gateway ? isTimeout || !wasUsed : isRefused) status = Network::NO_RESPONSE;
                    const std::string reason = error.what();
                    body.assign(reason.begin(), reason.end());
                    gateway.reset();
                }
            }
            callSafely([&] { calls.front().handler(status, std::move(body)); });
            // Remove the call only after its handler has returned. If the handler makes a request while
            // `calls` is empty, call() starts a second loop.
            calls.pop_front();
        }
    }

    asio::awaitable<int> callFirst(amf::Bytes& body) {
        if (!gateway) gateway.emplace(co_await connect());
        gateway->setTimeout(calls.front().deadline - std::chrono::steady_clock::now());
        co_await gateway->send(calls.front().request);
        HttpResponse response = co_await gateway->readResponse();
        body = std::move(response.body());
        if (!response.keep_alive()) gateway.reset();
        lastUse = std::chrono::steady_clock::now();
        co_return response.result_int();
    }

    asio::ssl::context encryption{asio::ssl::context::tls_client};
    bool hasAuthorities = false;
    const std::string configuredAddress;
    ServerAddress address{configuredAddress};
    const std::string localAddress;
    std::chrono::milliseconds responseTimeout = 60s;
    std::deque<Call> calls;
    asio::io_context io{1};
    int lookups = 0;    // DNS lookups in progress
    int openRooms = 0;  // open WebSocket connections to rooms
    std::optional<Stream> gateway;
    std::chrono::steady_clock::time_point lastUse;
};

Network::Network(const std::string& server, const std::string& localAddress)
    : m_state(std::make_unique<State>(server, localAddress)) {}

Network::~Network() {
    // Wait up to half a second until the last messages to rooms are sent. Responses don't matter any more.
    for (State::Call& call : m_state->calls) call.handler = [](int, const amf::Bytes&) {};
    for (int tries = 0; m_state->openRooms > 0 && tries < 10; ++tries) wait(50);
    // Don't destroy the state during a DNS lookup: that would wait for the lookup, up to ten seconds.
    if (m_state->lookups > 0) static_cast<void>(m_state.release());
}

void Network::setResponseTimeout(std::chrono::milliseconds time) { m_state->responseTimeout = time; }

void Network::post(const std::string& path, amf::Bytes body, ResponseHandler handler) {
    m_state->call(http::verb::post, path, std::move(body), std::move(handler));
}

void Network::get(const std::string& path, ResponseHandler handler) {
    m_state->call(http::verb::get, path, {}, std::move(handler));
}

void Network::poll() {
    m_state->io.restart();
    m_state->io.poll();
}

bool Network::wait(int milliseconds) {
    m_state->io.restart();
    const bool hasEvent = m_state->io.run_one_for(std::chrono::milliseconds(milliseconds)) > 0;
    m_state->io.poll();
    return hasEvent;
}

boost::asio::io_context& Network::io() { return m_state->io; }

// Exists a little longer than its NetConnection2, to close the connection properly.
struct NetConnection2::Socket : std::enable_shared_from_this<Socket> {
    explicit Socket(NetConnection2& connection) : owner(&connection) {}

    asio::awaitable<void> run(Network::State& network, std::string path, std::string authorization) {
        const auto self = shared_from_this();
        try {
            stream.emplace(co_await network.connect());
            refusal = co_await stream->openWebSocket(network.address.host, path, authorization);
            if (refusal != 0) throw system_error(asio::error::connection_refused);
            if (!owner) co_return stream->closeWhenSent();
            isOpen = true;
            ++network.openRooms;
            asio::co_spawn(network.io, keepAlive(), asio::detached);
            callSafely([&] { owner->_connected(); });
            for (;;)
                for (const RoomCall& call : readRoomCalls(co_await stream->readMessage()))
                    if (owner) callSafely([&] { owner->received(call); });
        } catch (const system_error&) {
        } catch (const DataError&) {
        }
        if (std::exchange(isOpen, false)) --network.openRooms;
        if (owner) callSafely([&] { owner->closed(); });
    }

    // Players with a direct connection send no other messages to the server, so their WebSocket would time
    // out.
    asio::awaitable<void> keepAlive() {
        const auto self = shared_from_this();
        for (asio::steady_timer timer(co_await asio::this_coro::executor); isOpen && owner;) {
            owner->_send(RoomMethod::USER_LIST, {}, [](const amf::Value&) {});
            timer.expires_after(3s);
            co_await timer.async_wait(use_awaitable);
        }
    }

    void abandon() {
        owner = nullptr;
        if (isOpen) stream->closeWhenSent();
    }

    NetConnection2* owner;  // null once the owner has closed the connection or was destroyed
    std::optional<Stream> stream;
    bool isOpen = false;
    int refusal = 0;
};

NetConnection2::NetConnection2(Network& network) : m_network(network) {}

NetConnection2::~NetConnection2() {
    if (m_socket) m_socket->abandon();
}

void NetConnection2::_connect(const std::string& path, const std::string& name, const std::string& ticket) {
    if (m_socket) throw IllegalOperationError("a connection can connect only once");
    m_socket = std::make_shared<Socket>(*this);
    asio::co_spawn(m_network.m_state->io,
                   m_socket->run(*m_network.m_state, path, writeCredentials(name, ticket)), asio::detached);
}

void NetConnection2::_close() {
    if (!m_socket || !m_socket->owner) return;
    m_socket->abandon();
    closed();
}

bool NetConnection2::_isConnected() const { return m_socket && m_socket->owner && m_socket->isOpen; }

int NetConnection2::_refusal() const { return m_socket ? m_socket->refusal : 0; }

NetConnection2::Addresses NetConnection2::addresses() const {
    error_code error;  // ignored: if the connection is broken, the addresses are 0.0.0.0
    const tcp::socket& socket = m_socket->stream->socket();
    const auto server = socket.remote_endpoint(error);
    return {socket.local_endpoint(error).address().to_string(), server.address().to_string(), server.port()};
}

void NetConnection2::_send(const std::string& method, std::vector<amf::Value> fields, AnswerHandler handler) {
    if (!_isConnected()) return;
    fields.insert(fields.begin(), method);
    const int number = handler ? ++m_lastCall : RoomCall::NO_ANSWER;
    if (handler) m_handlers[number] = std::move(handler);
    m_socket->stream->sendMessage(
        writeRoomCall({number, RECEIVE_HANDLER, {std::make_shared<amf::Array>(std::move(fields))}}));
}

void NetConnection2::received(const RoomCall& call) {
    if (call.isAnswer()) {
        const auto handler = m_handlers.extract(call.number);
        if (handler && !call.arguments.empty()) handler.mapped()(call.arguments[0]);
    } else if (call.function == RECEIVE_HANDLER && !call.arguments.empty()) {
        _receivedCall(call.arguments[0].toText(), {call.arguments.begin() + 1, call.arguments.end()});
    }
}

void NetConnection2::closed() {
    m_handlers.clear();
    _closed();
}

}  // namespace qor
