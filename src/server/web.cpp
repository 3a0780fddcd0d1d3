#include "server/web.h"

#include <algorithm>
#include <array>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/ip/udp.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/signal_set.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/thread_pool.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/http/error.hpp>
#include <boost/beast/websocket/rfc6455.hpp>
#include <filesystem>
#include <optional>
#include <set>
#include <utility>

#include "base/log.h"
#include "messages/build_mode.h"
#include "messages/connection.h"
#include "messages/encoding.h"
#include "messages/stun.h"
#include "server/connection_limiter.h"
#include "server/member_connection.h"

namespace qor::server {
namespace {

using asio::use_awaitable;
using asio::ip::udp;
using namespace std::chrono_literals;

constexpr Logger logger("server.Web");
constexpr size_t MAX_REQUEST = 512 << 10;  // bytes; enough for an avatar
constexpr double ROOM_ENTRY_COST = 10;     // rate limit: entering a room counts as this many requests
constexpr size_t CALL_OVERHEAD = 100;      // rate limit: bytes added for each message and each call in it
constexpr int CONGESTION_FACTOR = 8;       // rate limit: messages to slow receivers count this many times

HttpResponse respond(const HttpRequest& request, http::status status, const char* type = "text/plain",
                     amf::Bytes body = {}) {
    HttpResponse response(status, request.version());
    response.set(http::field::content_type, type);
    response.keep_alive(request.keep_alive());
    response.body() = std::move(body);
    response.prepare_payload();
    return response;
}

bool isProtocolError(error_code error) {
    const error_code end = http::error::end_of_stream;
    return error.category() == end.category() && error != end;
}

// Other characters in a URL could make a database query fail.
bool isPrintable(char c) { return c > ' ' && c < 127; }

// For IPv6, the key is the /64 network, because one client can use all its addresses.
std::string rateLimitKey(const std::string& address) {
    error_code error;
    const asio::ip::address_v6 given = asio::ip::make_address_v6(address, error);
    if (error) return address;
    if (given.is_v4_mapped()) return asio::ip::make_address_v4(asio::ip::v4_mapped, given).to_string();
    asio::ip::address_v6::bytes_type bytes = given.to_bytes();
    std::fill(bytes.begin() + 8, bytes.end(), 0);
    return asio::ip::address_v6(bytes).to_string();
}

// Only the last address in the header is from the proxy; the client could have invented the others.
std::string forwardedFor(const HttpRequest& request) {
    std::string addresses = "unknown";
    for (auto [field, end] = request.equal_range("X-Forwarded-For"); field != end; ++field)
        addresses = std::string(field->value());
    return rateLimitKey(addresses.substr(addresses.find_last_of(", ") + 1));
}

}  // namespace

class Web::Server {
public:
    Server(const WebOptions& options, Gateway& gateway);
    ~Server();

    unsigned short port() const { return m_acceptor.local_endpoint().port(); }
    std::string ticketCheckUrl() const {
        return fmt::format("https://127.0.0.1:{}", m_chatAcceptor.local_endpoint().port());
    }
    void run() { m_io.run(); }

private:
    void listen(const WebOptions& options);
    void readCertificate();
    using Encryption = std::shared_ptr<asio::ssl::context>;
    using Service = asio::awaitable<void> (Server::*)(Stream stream, std::string address);
    asio::awaitable<void> acceptAll(tcp::acceptor& acceptor, Service service);
    asio::awaitable<void> serve(tcp::socket socket, Encryption encryption, std::string address,
                                Service service);
    asio::awaitable<void> serveChat(Stream stream, std::string address);
    asio::awaitable<void> servePlayers(Stream stream, std::string address);
    asio::awaitable<bool> acquireRequests(Stream& stream, std::string client, double cost);
    asio::awaitable<HttpResponse> answer(Stream& stream, const HttpRequest& request, std::string client);
    HttpResponse handle(const HttpRequest& request, Caller& caller);
    std::string authenticatedPlayer(const HttpRequest& request);
    asio::awaitable<void> serveRoom(Stream stream, const HttpRequest& request, std::string client,
                                    ConnectionLimiter::Slot& slot);
    asio::awaitable<void> removeOnlookers(std::shared_ptr<MemberConnection> member, std::string room);
    asio::awaitable<bool> isTaken(std::string room, std::string name);
    asio::awaitable<void> answerStunRequests();
    asio::awaitable<void> wait(std::chrono::milliseconds time);
    asio::awaitable<void> delayResponse(Stream& stream, std::chrono::milliseconds time);

    // For slow work such as database queries, which would delay the messages between players.
    template <class Work>
    auto runOnWorker(Work work) {
        using Result = decltype(work());
        return asio::co_spawn(
            m_workers.get_executor(), [work]() -> asio::awaitable<Result> { co_return work(); },
            use_awaitable);
    }

    Gateway& m_gateway;
    const std::chrono::milliseconds m_requestTime;
    const std::set<std::string> m_proxies;
    ConnectionLimiter m_connectionLimiter;
    asio::thread_pool m_workers{4};
    const Certificate m_certificate;
    std::filesystem::file_time_type m_certificateTime;  // modification time of the certificate in use
    Encryption m_encryption;
    // Declared after m_connectionLimiter, because connections that are destroyed with the threads still use
    // the limiter.
    std::array<asio::thread_pool, 2> m_connectionThreads{asio::thread_pool(1), asio::thread_pool(1)};
    Rooms m_rooms;
    // Bytes that a player sends to rooms. A battle needs 4 KB a second.
    RateLimiter m_messageBytes{128 << 10, 64 << 10};
    // Limits for each client address.
    RateLimiter m_connections{1000, 1000}, m_requests{300, 100};
    asio::io_context m_io{1};
    tcp::acceptor m_acceptor{m_io};
    tcp::acceptor m_chatAcceptor{m_io, {asio::ip::address_v4::loopback(), 0}};
    udp::socket m_udp{m_io};
    asio::signal_set m_signals{m_io, SIGINT, SIGTERM};
};

Web::Server::Server(const WebOptions& options, Gateway& gateway)
    : m_gateway(gateway),
      m_requestTime(options.requestTime),
      m_proxies(options.proxies),
      m_certificate(options.certificate) {
    readCertificate();
    listen(options);
    gateway.lobby().closePublishedGames();  // after `listen`, which throws if an old server still runs
    m_signals.async_wait([this](error_code, int) { m_io.stop(); });
    asio::co_spawn(m_io, acceptAll(m_acceptor, &Server::servePlayers), asio::detached);
    asio::co_spawn(m_io, acceptAll(m_chatAcceptor, &Server::serveChat), asio::detached);
    asio::co_spawn(m_io, answerStunRequests(), asio::detached);
}

// Called for each connection, so that the server needn't be restarted when the certificate is renewed.
void Web::Server::readCertificate() {
    const auto written = std::filesystem::last_write_time(m_certificate.chain);
    if (m_encryption && written == m_certificateTime) return;
    const auto encryption = std::make_shared<asio::ssl::context>(asio::ssl::context::tls_server);
    encryption->use_certificate_chain_file(m_certificate.chain);
    encryption->use_private_key_file(m_certificate.key, asio::ssl::context::pem);
    SSL_CTX_set_min_proto_version(encryption->native_handle(), TLS1_2_VERSION);
    // Allow only fast key exchanges, so that a client can't delay others by connecting again and again.
    SSL_CTX_set1_groups_list(encryption->native_handle(), "X25519:P-256");
    SSL_CTX_set_mode(encryption->native_handle(), SSL_MODE_RELEASE_BUFFERS);
    m_encryption = encryption;
    m_certificateTime = written;
}

void Web::Server::listen(const WebOptions& options) {
    const asio::ip::address address =
        options.isPublic ? asio::ip::address(asio::ip::address_v4::any()) : asio::ip::address_v4::loopback();
    // A port that the system has chosen for TCP may be in use for UDP, so try several.
    for (int tries = options.port ? 1 : 20;; --tries) {
        m_acceptor.open(tcp::v4());
        m_acceptor.set_option(tcp::acceptor::reuse_address(true));
        error_code error;
        m_acceptor.bind({address, options.port}, error);
        if (error) throw Error(fmt::format("port {} can't be had: {}", options.port, error.message()));
        m_udp.open(udp::v4());
        m_udp.bind({address, port()}, error);
        if (!error) break;
        if (tries == 1) throw Error(fmt::format("port {} can't be had for UDP", port()));
        m_acceptor.close();
        m_udp.close();
    }
    m_acceptor.listen();
}

Web::Server::~Server() {
    for (asio::thread_pool& thread : m_connectionThreads) thread.stop();
    for (asio::thread_pool& thread : m_connectionThreads) thread.join();
    m_workers.join();
}

asio::awaitable<void> Web::Server::wait(std::chrono::milliseconds time) {
    asio::steady_timer timer(co_await asio::this_coro::executor, time);
    co_await timer.async_wait(use_awaitable);
}

// Throws system_error if the connection limiter closes the connection during the delay.
asio::awaitable<void> Web::Server::delayResponse(Stream& stream, std::chrono::milliseconds time) {
    constexpr auto INTERVAL = 100ms;
    for (; time > 0ms; time -= INTERVAL) {
        co_await wait(std::min(time, INTERVAL));
        if (!stream.socket().is_open()) throw system_error(asio::error::operation_aborted);
    }
}

asio::awaitable<void> Web::Server::acceptAll(tcp::acceptor& acceptor, Service service) {
    for (size_t next = 0;; ++next) {
        error_code error;
        tcp::socket socket =
            co_await acceptor.async_accept(m_connectionThreads[next % m_connectionThreads.size()],
                                           asio::redirect_error(use_awaitable, error));
        if (error) {  // for example, too many open files
            co_await wait(100ms);
            continue;
        }
        const auto peer = socket.remote_endpoint(error);
        if (error) continue;
        try {
            readCertificate();
        } catch (const std::exception& problem) {  // for example, if the file is still being written
            logger.warn("can't read the renewed certificate: {}", problem.what());
        }
        const std::string address = peer.address().to_string();
        if (!m_proxies.contains(address) && !m_connections.acquire(address)) continue;
        const auto executor = socket.get_executor();
        asio::co_spawn(executor, serve(std::move(socket), m_encryption, address, service), asio::detached);
    }
}

asio::awaitable<void> Web::Server::serve(tcp::socket socket, Encryption encryption, std::string address,
                                         Service service) {
    try {
        const Stream stream(std::move(socket), *encryption, MAX_REQUEST);
        co_await (this->*service)(stream, address);
    } catch (const system_error&) {
        // The client has disconnected, was too slow, or uses another protocol.
    } catch (const std::exception& error) {
        logger.warn("{}: {}", address, error.what());
    }
}

// Tells the chat server whether a player's ticket is valid. The port is separate, so that players can't delay
// the answer.
asio::awaitable<void> Web::Server::serveChat(Stream stream, std::string) {
    stream.setTimeout(m_requestTime);
    co_await stream.encrypt(asio::ssl::stream_base::server);
    const HttpRequest request = co_await stream.readRequest();
    const std::string player = co_await runOnWorker([&] { return authenticatedPlayer(request); });
    const HttpResponse response =
        respond(request, player.empty() ? http::status::unauthorized : http::status::ok, "text/plain",
                {player.begin(), player.end()});
    co_await stream.send(response);
    co_await stream.shutdown();
}

asio::awaitable<void> Web::Server::servePlayers(Stream stream, std::string address) {
    const std::string idleAddress = m_proxies.contains(address) ? ConnectionLimiter::UNLIMITED : address;
    ConnectionLimiter::Slot slot(m_connectionLimiter, stream, idleAddress);
    stream.setTimeout(m_requestTime);
    co_await stream.encrypt(asio::ssl::stream_base::server);

    for (bool keepsAlive = true; keepsAlive;) {
        stream.setTimeout(m_requestTime);
        std::optional<HttpRequest> request;
        try {
            request = co_await stream.readRequest();
        } catch (const system_error& error) {
            if (!isProtocolError(error.code())) throw;
        }
        if (!request || !std::ranges::all_of(request->target(), isPrintable)) {
            const HttpResponse refusal =
                respond(HttpRequest(http::verb::get, "", 10), http::status::bad_request);
            co_await stream.send(refusal);
            break;
        }
        const std::string client =
            idleAddress == ConnectionLimiter::UNLIMITED ? forwardedFor(*request) : idleAddress;
        slot.assignTo(client);
        if (boost::beast::websocket::is_upgrade(*request))
            co_return co_await serveRoom(stream, *request, client, slot);

        const HttpResponse response = co_await answer(stream, *request, client);
        slot.assignTo(client, response.body().size());
        stream.setTimeout(m_requestTime);
        co_await stream.send(response);
        slot.assignTo(idleAddress);
        keepsAlive = response.keep_alive();
    }
    co_await stream.shutdown();
}

// Delays a client that sends too many requests. Returns false if the request must be refused.
asio::awaitable<bool> Web::Server::acquireRequests(Stream& stream, std::string client, double cost) {
    const auto delay = m_requests.acquire(client, cost);
    if (delay) co_await delayResponse(stream, *delay);
    co_return delay.has_value();
}

asio::awaitable<HttpResponse> Web::Server::answer(Stream& stream, const HttpRequest& request,
                                                  std::string client) {
    if (!co_await acquireRequests(stream, client, 1))
        co_return respond(request, http::status::too_many_requests);
    Caller caller{client};
    HttpResponse response = co_await runOnWorker([&] { return handle(request, caller); });
    co_await delayResponse(stream, caller.delay);
    co_return response;
}

// Returns the player if the name and the ticket in the request match, else an empty string.
std::string Web::Server::authenticatedPlayer(const HttpRequest& request) {
    const auto header = request[http::field::authorization];
    const auto [name, ticket] = readCredentials({header.data(), header.size()});
    const std::string player = m_gateway.accounts().playerOf(ticket);
    return lowerCase(player) == lowerCase(name) ? player : "";
}

HttpResponse Web::Server::handle(const HttpRequest& request, Caller& caller) {
    const std::string path(request.target());
    if (request.method() == http::verb::post && path == buildMode().gateway) {
        return respond(request, http::status::ok, "application/x-amf",
                       m_gateway.answer(request.body(), caller));
    }
    if (request.method() == http::verb::get && path.starts_with(buildMode().avatars) &&
        path.ends_with(".jpg")) {
        amf::Bytes picture = m_gateway.avatar(
            path.substr(buildMode().avatars.size(), path.size() - buildMode().avatars.size() - 4));
        if (!picture.empty()) return respond(request, http::status::ok, "image/jpeg", std::move(picture));
    }
    return respond(request, http::status::not_found);
}

asio::awaitable<void> Web::Server::serveRoom(Stream stream, const HttpRequest& request, std::string client,
                                             ConnectionLimiter::Slot& slot) {
    const std::string path(request.target());
    std::string room, player;
    http::status status = http::status::too_many_requests;
    if (co_await acquireRequests(stream, client, ROOM_ENTRY_COST))
        status = co_await runOnWorker([&] {
            player = authenticatedPlayer(request);
            if (player.empty()) return http::status::unauthorized;
            const std::string& rooms = buildMode().rooms;
            if (!path.starts_with(rooms) || !path.ends_with('/')) return http::status::not_found;
            room = path.substr(rooms.size(), path.size() - rooms.size() - 1);
            return m_gateway.lobby().enterRoom(player, room) ? http::status::ok : http::status::not_found;
        });
    const bool isRefused = status != http::status::ok;
    if (isRefused || co_await isTaken(room, player)) {
        const HttpResponse refusal = respond(request, isRefused ? status : http::status::conflict);
        co_await stream.send(refusal);
        co_return;
    }

    const auto member = std::make_shared<MemberConnection>(player, std::move(stream));
    co_await member->accept(request);
    slot.assignTo(ConnectionLimiter::UNLIMITED);   // no limit needed: a player can be in only one room
    if (!m_rooms.enter(room, *member)) co_return;  // the player has just entered with another connection
    asio::co_spawn(co_await asio::this_coro::executor, removeOnlookers(member, room), asio::detached);
    bool isExpelled = false;
    try {
        for (;;) {
            const auto message = co_await member->read();
            size_t calls = 1, relayedBytes = 0;
            bool isCongested = false;
            for (const RoomCall& call : readRoomCalls(message)) {
                ++calls;
                isCongested |= m_rooms.receive(room, *member, call, relayedBytes);
            }
            const size_t size = CALL_OVERHEAD * calls + std::max(message.size(), relayedBytes);
            const auto delay = m_messageBytes.acquire(
                lowerCase(player), static_cast<double>(size) * (isCongested ? CONGESTION_FACTOR : 1));
            if (!delay) throw DataError("rate limit exceeded");
            if (*delay == 0ms) continue;
            member->ping();  // keeps the client from timing out during the delay
            co_await wait(*delay);
        }
    } catch (const system_error&) {
        isExpelled = member->hasOverflowed();
    } catch (const std::exception& error) {
        logger.info("disconnected {} from a room: {}", player, error.what());
        isExpelled = true;
    }
    m_rooms.leave(room, *member);
    member->disconnect();
    co_await runOnWorker([&] {
        m_gateway.lobby().unpublish(player, room);  // removes the game from the lobby if its host has left
        if (isExpelled) m_gateway.battles().endWithoutWinner(player, room);
    });
}

// Disconnects a member once the battle has begun without them. Asks the database, because the players may
// have reported the start to another server.
asio::awaitable<void> Web::Server::removeOnlookers(std::shared_ptr<MemberConnection> member,
                                                   std::string room) {
    while (!member->isClosed()) {
        co_await wait(3s);
        if (!m_rooms.hasOnlookers(room)) continue;
        try {
            if (co_await runOnWorker([&] { return m_gateway.lobby().isExcluded(member->name, room); }))
                member->disconnect();
        } catch (const std::exception&) {  // the database is unavailable, so try again later
        }
    }
}

// Returns whether the player is already in the room. An old connection may be broken unnoticed, so it has 1.5
// seconds to answer a ping.
asio::awaitable<bool> Web::Server::isTaken(std::string room, std::string name) {
    for (int attempt = 0; attempt < 20; ++attempt) {
        auto member = std::static_pointer_cast<MemberConnection>(m_rooms.find(room, name));
        if (!member) co_return false;
        if (attempt == 0) member->ping();
        if (attempt > 0 && member->hasAnswered()) co_return true;
        if (attempt == 15) member->disconnect();
        member.reset();  // a member must not outlive the thread of its connection
        co_await wait(100ms);
    }
    co_return true;
}

asio::awaitable<void> Web::Server::answerStunRequests() {
    for (;;) {
        uint8_t request[512];
        udp::endpoint peer;
        error_code error;
        const size_t size = co_await m_udp.async_receive_from(asio::buffer(request), peer,
                                                              asio::redirect_error(use_awaitable, error));
        if (error) continue;
        const auto address = peer.address().to_v4().to_bytes();
        if (const auto reply = answerStunRequest({request, size}, address, peer.port()))
            m_udp.send_to(asio::buffer(*reply), peer, 0, error);
    }
}

Web::Web(const WebOptions& options, Gateway& gateway)
    : m_server(std::make_unique<Server>(options, gateway)) {}
Web::~Web() = default;
unsigned short Web::port() const { return m_server->port(); }
std::string Web::ticketCheckUrl() const { return m_server->ticketCheckUrl(); }
void Web::run() { m_server->run(); }

}  // namespace qor::server
