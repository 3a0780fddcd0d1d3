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

constexpr size_t LONGEST_ANSWER = 64 << 20;  // news with their pictures
constexpr auto IDLE_TIME = 20s;              // the server hangs up after 30

// Counters of page views leave out who doesn't say it.
const std::string AGENT = fmt::format("Qor/{} (Linux)", SettingsMaster::_mainMenuVersion.substr(1));

}  // namespace

struct Network::State {
    struct Call {
        HttpRequest request;
        Answered answered;
        std::chrono::steady_clock::time_point end;
    };

    State(std::string server, std::string source) : line(std::move(server)), from(std::move(source)) {}

    // A server without a fingerprint must be vouched for. A stream keeps to what is said before it is made.
    void demandCertificate(const ServerAddress& server) {
        const bool isNamed = server.fingerprint.empty();
        encryption.set_verify_mode(isNamed ? asio::ssl::verify_peer : asio::ssl::verify_none);
        if (isNamed) encryption.set_verify_callback(asio::ssl::host_name_verification(server.host));
    }

    // Who may vouch takes a while to read, so only who meets such a server does it.
    void readAuthorities(const ServerAddress& server) {
        if (server.fingerprint.empty() && !std::exchange(hasAuthorities, true))
            encryption.set_default_verify_paths();
    }

    asio::awaitable<Stream> connect() {
        const ServerAddress server(line);  // the player may just have started his own
        address = server;
        tcp::resolver resolver(io);
        error_code error;
        ++searches;
        const auto places = co_await resolver.async_resolve(server.host, server.port,
                                                            asio::redirect_error(use_awaitable, error));
        --searches;
        if (error) throw system_error(error);
        demandCertificate(server);
        Stream stream(tcp::socket(io), encryption, LONGEST_ANSWER);
        stream.setTimeout(10s);
        co_await stream.connect(places, from);
        readAuthorities(server);
        SSL_set_tlsext_host_name(stream.encryption(), server.host.c_str());
        co_await stream.encrypt(asio::ssl::stream_base::client);
        if (!server.fingerprint.empty()) {
            const std::unique_ptr<X509, decltype(&X509_free)> certificate(
                SSL_get1_peer_certificate(stream.encryption()), X509_free);
            if (!certificate || fingerprintOf(certificate.get()) != server.fingerprint)
                throw system_error(asio::error::access_denied, "another server than that of the fingerprint");
        }
        co_return stream;
    }

    void call(http::verb verb, const std::string& path, amf::Bytes body, Answered answered) {
        HttpRequest request(verb, path, 11);
        request.set(http::field::host, address.host);
        request.set(http::field::user_agent, AGENT);
        if (verb == http::verb::post) request.set(http::field::content_type, "application/x-amf");
        request.body() = std::move(body);
        request.prepare_payload();
        calls.push_back(
            {std::move(request), std::move(answered), std::chrono::steady_clock::now() + answerTime});
        if (calls.size() == 1) asio::co_spawn(io, callAll(), asio::detached);
    }

    asio::awaitable<void> callAll() {
        while (!calls.empty()) {
            int status = Network::NO_CONNECTION;
            amf::Bytes body;
            // The server may have closed a connection that was kept open.
            for (bool wasUsed = true; wasUsed && status == Network::NO_CONNECTION;) {
                wasUsed = gateway && std::chrono::steady_clock::now() - lastUse < IDLE_TIME;
                if (!wasUsed) gateway.reset();
                try {
                    status = co_await callFirst(body);
                } catch (const system_error& error) {
                    // Who was reached, if only to refuse, is no matter of the way there.
                    const bool isSilent = error.code() == boost::beast::error::timeout,
                               isRefused = error.code() == asio::error::connection_refused;
                    if (gateway ? isSilent || !wasUsed : isRefused) status = Network::NO_ANSWER;
                    const std::string reason = error.what();
                    body.assign(reason.begin(), reason.end());
                    gateway.reset();
                }
            }
            callSafely([&] { calls.front().answered(status, std::move(body)); });
            calls.pop_front();  // only now: it may have made further calls, which this loop goes on with
        }
    }

    asio::awaitable<int> callFirst(amf::Bytes& body) {
        if (!gateway) gateway.emplace(co_await connect());
        gateway->setTimeout(calls.front().end - std::chrono::steady_clock::now());
        co_await gateway->send(calls.front().request);
        HttpResponse response = co_await gateway->readResponse();
        body = std::move(response.body());
        if (!response.keep_alive()) gateway.reset();
        lastUse = std::chrono::steady_clock::now();
        co_return response.result_int();
    }

    asio::ssl::context encryption{asio::ssl::context::tls_client};
    bool hasAuthorities = false;
    const std::string line;
    ServerAddress address{line};
    const std::string from;
    std::chrono::milliseconds answerTime = 60s;
    std::deque<Call> calls;
    asio::io_context io{1};
    int searches = 0;  // for the server's address, under way
    int rooms = 0;     // that are open
    std::optional<Stream> gateway;
    std::chrono::steady_clock::time_point lastUse;
};

Network::Network(const std::string& server, const std::string& from)
    : m_state(std::make_unique<State>(server, from)) {}

Network::~Network() {
    // What was said last in a room still goes out. Nobody waits for an answer any more.
    for (State::Call& call : m_state->calls) call.answered = [](int, const amf::Bytes&) {};
    for (int moments = 0; m_state->rooms > 0 && moments < 10; ++moments) wait(50);
    // Without a server of names a search lasts ten seconds, and nothing can stop it: it ends with the
    // program.
    if (m_state->searches > 0) static_cast<void>(m_state.release());
}

void Network::setAnswerTime(std::chrono::milliseconds time) { m_state->answerTime = time; }

void Network::post(const std::string& path, amf::Bytes body, Answered answered) {
    m_state->call(http::verb::post, path, std::move(body), std::move(answered));
}

void Network::get(const std::string& path, Answered answered) {
    m_state->call(http::verb::get, path, {}, std::move(answered));
}

void Network::poll() {
    m_state->io.restart();
    m_state->io.poll();
}

bool Network::wait(int milliseconds) {
    m_state->io.restart();
    const bool happened = m_state->io.run_one_for(std::chrono::milliseconds(milliseconds)) > 0;
    m_state->io.poll();
    return happened;
}

boost::asio::io_context& Network::io() { return m_state->io; }

// Lives on for a moment when its owner is gone.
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
            ++network.rooms;
            asio::co_spawn(network.io, stay(), asio::detached);
            callSafely([&] { owner->_connected(); });
            for (;;)
                for (const RoomCall& call : readRoomCalls(co_await stream->readMessage()))
                    if (owner) callSafely([&] { owner->received(call); });
        } catch (const system_error&) {
        } catch (const DataError&) {
        }
        if (std::exchange(isOpen, false)) --network.rooms;
        if (owner) callSafely([&] { owner->closed(); });
    }

    // The time of silence begins anew only with a message, and there are none while nobody speaks through the
    // server.
    asio::awaitable<void> stay() {
        const auto self = shared_from_this();
        for (asio::steady_timer timer(co_await asio::this_coro::executor); isOpen && owner;) {
            owner->_send(RoomMethod::USER_LIST, {}, [](const amf::Value&) {});
            timer.expires_after(3s);
            co_await timer.async_wait(use_awaitable);
        }
    }

    void leave() {
        owner = nullptr;
        if (isOpen) stream->closeWhenSent();
    }

    NetConnection2* owner;
    std::optional<Stream> stream;
    bool isOpen = false;
    int refusal = 0;
};

NetConnection2::NetConnection2(Network& network) : m_network(network) {}

NetConnection2::~NetConnection2() {
    if (m_socket) m_socket->leave();
}

void NetConnection2::_connect(const std::string& path, const std::string& name, const std::string& ticket) {
    if (m_socket) throw IllegalOperationError("a connection connects once");
    m_socket = std::make_shared<Socket>(*this);
    asio::co_spawn(m_network.m_state->io,
                   m_socket->run(*m_network.m_state, path, writeCredentials(name, ticket)), asio::detached);
}

void NetConnection2::_close() {
    if (!m_socket || !m_socket->owner) return;
    m_socket->leave();
    closed();
}

bool NetConnection2::_isConnected() const { return m_socket && m_socket->owner && m_socket->isOpen; }

int NetConnection2::_refusal() const { return m_socket ? m_socket->refusal : 0; }

NetConnection2::Ends NetConnection2::ends() const {
    error_code error;  // a connection that breaks has no ends
    const tcp::socket& socket = m_socket->stream->socket();
    const auto server = socket.remote_endpoint(error);
    return {socket.local_endpoint(error).address().to_string(), server.address().to_string(), server.port()};
}

void NetConnection2::_send(const std::string& method, std::vector<amf::Value> fields, Result result) {
    if (!_isConnected()) return;
    fields.insert(fields.begin(), method);
    const int number = result ? ++m_lastCall : RoomCall::NO_ANSWER;
    if (result) m_results[number] = std::move(result);
    m_socket->stream->sendMessage(
        writeRoomCall({number, RECEIVE_HANDLER, {std::make_shared<amf::Array>(std::move(fields))}}));
}

void NetConnection2::received(const RoomCall& call) {
    if (call.isAnswer()) {
        const auto waiting = m_results.extract(call.number);
        if (waiting && !call.arguments.empty()) waiting.mapped()(call.arguments[0]);
    } else if (call.function == RECEIVE_HANDLER && !call.arguments.empty()) {
        _receivedCall(call.arguments[0].toText(), {call.arguments.begin() + 1, call.arguments.end()});
    }
}

void NetConnection2::closed() {
    m_results.clear();
    _closed();
}

}  // namespace qor
