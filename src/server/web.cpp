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
#include "messages/encoding.h"
#include "messages/line.h"
#include "messages/outer_address.h"
#include "server/callers.h"
#include "server/socket.h"

namespace qor::server {
namespace {

using asio::use_awaitable;
using asio::ip::udp;
using namespace std::chrono_literals;

constexpr Logger logger("server.Web");
constexpr size_t LONGEST_REQUEST = 512 << 10;  // with a picture
constexpr double ENTRY = 10;                   // calls that the way into a room counts: guests are stored
constexpr size_t EACH_CALL = 100;              // bytes that a member's message counts more, and each call
constexpr int TO_FULL_LINE = 8;                // times as much counts what is said to one who has enough

HttpResponse respond(const HttpRequest& request, http::status status, const char* type = "text/plain",
                     amf::Bytes body = {}) {
    HttpResponse response(status, request.version());
    response.set(http::field::content_type, type);
    response.keep_alive(request.keep_alive());
    response.body() = std::move(body);
    response.prepare_payload();
    return response;
}

bool isNonsense(error_code error) {
    const error_code end = http::error::end_of_stream;
    return error.category() == end.category() && error != end;
}

// Addresses hold nothing else, and not every database takes it.
bool isPrinted(char c) { return c > ' ' && c < 127; }

// Whoever has one address of IPv6 has billions: those of one network count as one.
std::string origin(const std::string& address) {
    error_code error;
    const asio::ip::address_v6 given = asio::ip::make_address_v6(address, error);
    if (error) return address;
    if (given.is_v4_mapped()) return asio::ip::make_address_v4(asio::ip::v4_mapped, given).to_string();
    asio::ip::address_v6::bytes_type bytes = given.to_bytes();
    std::fill(bytes.begin() + 8, bytes.end(), 0);
    return asio::ip::address_v6(bytes).to_string();
}

// Whom a proxy asks for. It speaks last: whatever stands before it may be invented.
std::string forWhom(const HttpRequest& request) {
    std::string addresses = "unknown";
    for (auto [field, end] = request.equal_range("X-Forwarded-For"); field != end; ++field)
        addresses = std::string(field->value());
    return origin(addresses.substr(addresses.find_last_of(", ") + 1));
}

}  // namespace

class Web::Server {
public:
    Server(const WebOptions& options, Gateway& gateway);
    ~Server();

    unsigned short port() const { return m_acceptor.local_endpoint().port(); }
    std::string chatGate() const {
        return fmt::format("https://127.0.0.1:{}", m_chatDoor.local_endpoint().port());
    }
    void run() { m_io.run(); }

private:
    void listen(const WebOptions& options);
    void readCertificate();
    using Encryption = std::shared_ptr<asio::ssl::context>;
    using Service = asio::awaitable<void> (Server::*)(Stream stream, std::string address);
    asio::awaitable<void> acceptAll(tcp::acceptor& door, Service service);
    asio::awaitable<void> serve(tcp::socket socket, Encryption encryption, std::string address,
                                Service service);
    asio::awaitable<void> serveChat(Stream stream, std::string address);
    asio::awaitable<void> servePlayers(Stream stream, std::string address);
    asio::awaitable<bool> mayAsk(Stream& stream, std::string asker, double calls);
    asio::awaitable<HttpResponse> answer(Stream& stream, const HttpRequest& request, std::string asker);
    HttpResponse look(const HttpRequest& request, Caller& caller);
    std::string ownerOf(const HttpRequest& request);
    asio::awaitable<void> serveMember(Stream stream, const HttpRequest& request, std::string asker,
                                      Callers::Place& place);
    asio::awaitable<void> watch(std::shared_ptr<Socket> member, std::string room);
    asio::awaitable<bool> isTaken(std::string room, std::string name);
    asio::awaitable<void> tellAddresses();
    asio::awaitable<void> wait(std::chrono::milliseconds time);
    asio::awaitable<void> letWait(Stream& stream, std::chrono::milliseconds time);

    // Runs what reads the database or takes long, while the rooms go on.
    template <class Work>
    auto aside(Work work) {
        using Result = decltype(work());
        return asio::co_spawn(
            m_workers.get_executor(), [work]() -> asio::awaitable<Result> { co_return work(); },
            use_awaitable);
    }

    Gateway& m_gateway;
    const std::chrono::milliseconds m_requestTime;
    const std::set<std::string> m_proxies;
    Callers m_callers;
    asio::thread_pool m_workers{4};
    const Certificate m_certificate;
    std::filesystem::file_time_type m_written;  // when the certificate in use was
    Encryption m_encryption;
    // One thread each, for half of the connections. They end before all that their connections use.
    std::array<asio::thread_pool, 2> m_lines{asio::thread_pool(1), asio::thread_pool(1)};
    Rooms m_rooms;
    // Bytes, of a player. In a battle he needs 4 KB a second, and every line must take that. So nobody waits
    // for another's: who says far more waits for himself, and who lets too much wait for him leaves.
    Budget m_talk{128 << 10, 64 << 10};
    // Of an address. With more connections it would keep the others waiting.
    Budget m_connections{1000, 1000}, m_calls{300, 100};
    asio::io_context m_io{1};
    tcp::acceptor m_acceptor{m_io};
    tcp::acceptor m_chatDoor{m_io, {asio::ip::address_v4::loopback(), 0}};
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
    gateway.lobby().roomsAreGone();  // only now: where the port is taken, the other one still runs
    m_signals.async_wait([this](error_code, int) { m_io.stop(); });
    asio::co_spawn(m_io, acceptAll(m_acceptor, &Server::servePlayers), asio::detached);
    asio::co_spawn(m_io, acceptAll(m_chatDoor, &Server::serveChat), asio::detached);
    asio::co_spawn(m_io, tellAddresses(), asio::detached);
}

// Again after it was renewed: some end after three months.
void Web::Server::readCertificate() {
    const auto written = std::filesystem::last_write_time(m_certificate.chain);
    if (m_encryption && written == m_written) return;
    const auto encryption = std::make_shared<asio::ssl::context>(asio::ssl::context::tls_server);
    encryption->use_certificate_chain_file(m_certificate.chain);
    encryption->use_private_key_file(m_certificate.key, asio::ssl::context::pem);
    SSL_CTX_set_min_proto_version(encryption->native_handle(), TLS1_2_VERSION);
    // Others take so long that who connects again and again would stop the rooms.
    SSL_CTX_set1_groups_list(encryption->native_handle(), "X25519:P-256");
    SSL_CTX_set_mode(encryption->native_handle(), SSL_MODE_RELEASE_BUFFERS);
    m_encryption = encryption;
    m_written = written;
}

void Web::Server::listen(const WebOptions& options) {
    const asio::ip::address address =
        options.isPublic ? asio::ip::address(asio::ip::address_v4::any()) : asio::ip::address_v4::loopback();
    // A free port for TCP may be taken for UDP.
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
    for (asio::thread_pool& line : m_lines) line.stop();
    for (asio::thread_pool& line : m_lines) line.join();
    m_workers.join();
}

asio::awaitable<void> Web::Server::wait(std::chrono::milliseconds time) {
    asio::steady_timer timer(co_await asio::this_coro::executor, time);
    co_await timer.async_wait(use_awaitable);
}

// Who had to make room for others waits no longer.
asio::awaitable<void> Web::Server::letWait(Stream& stream, std::chrono::milliseconds time) {
    constexpr auto MOMENT = 100ms;
    for (; time > 0ms; time -= MOMENT) {
        co_await wait(std::min(time, MOMENT));
        if (!stream.socket().is_open()) throw system_error(asio::error::operation_aborted);
    }
}

asio::awaitable<void> Web::Server::acceptAll(tcp::acceptor& door, Service service) {
    for (size_t next = 0;; ++next) {
        error_code error;
        tcp::socket socket = co_await door.async_accept(m_lines[next % m_lines.size()],
                                                        asio::redirect_error(use_awaitable, error));
        if (error) {  // too many files are open, say
            co_await wait(100ms);
            continue;
        }
        const auto peer = socket.remote_endpoint(error);
        if (error) continue;
        try {
            readCertificate();
        } catch (const std::exception& problem) {  // half of it is there, say
            logger.warn("the new certificate can't be read: {}", problem.what());
        }
        const std::string address = peer.address().to_string();
        if (!m_proxies.contains(address) && !m_connections.spend(address)) continue;
        const auto line = socket.get_executor();
        asio::co_spawn(line, serve(std::move(socket), m_encryption, address, service), asio::detached);
    }
}

asio::awaitable<void> Web::Server::serve(tcp::socket socket, Encryption encryption, std::string address,
                                         Service service) {
    try {
        const Stream stream(std::move(socket), *encryption, LONGEST_REQUEST);
        co_await (this->*service)(stream, address);
    } catch (const system_error&) {
        // It went away, took too long, or speaks something else.
    } catch (const std::exception& error) {
        logger.warn("{}: {}", address, error.what());
    }
}

// The chat asks whose ticket somebody has shown. It has a door of its own, where nobody stands in its way.
asio::awaitable<void> Web::Server::serveChat(Stream stream, std::string) {
    stream.endAfter(m_requestTime);
    co_await stream.encrypt(asio::ssl::stream_base::server);
    const HttpRequest request = co_await stream.readRequest();
    const std::string player = co_await aside([&] { return ownerOf(request); });
    const HttpResponse response =
        respond(request, player.empty() ? http::status::unauthorized : http::status::ok, "text/plain",
                {player.begin(), player.end()});
    co_await stream.send(response);
    co_await stream.end();
}

asio::awaitable<void> Web::Server::servePlayers(Stream stream, std::string address) {
    // Whose the connection is while nobody asks over it.
    const std::string holder = m_proxies.contains(address) ? Callers::NOBODY : address;
    Callers::Place place(m_callers, stream, holder);
    stream.endAfter(m_requestTime);
    co_await stream.encrypt(asio::ssl::stream_base::server);

    for (bool goesOn = true; goesOn;) {
        stream.endAfter(m_requestTime);
        std::optional<HttpRequest> request;
        try {
            request = co_await stream.readRequest();
        } catch (const system_error& error) {
            if (!isNonsense(error.code())) throw;
        }
        if (!request || !std::ranges::all_of(request->target(), isPrinted)) {
            const HttpResponse refusal =
                respond(HttpRequest(http::verb::get, "", 10), http::status::bad_request);
            co_await stream.send(refusal);
            break;
        }
        const std::string asker = holder == Callers::NOBODY ? forWhom(*request) : holder;
        place.belongTo(asker);
        if (boost::beast::websocket::is_upgrade(*request))
            co_return co_await serveMember(stream, *request, asker, place);

        const HttpResponse response = co_await answer(stream, *request, asker);
        place.belongTo(asker, response.body().size());
        stream.endAfter(m_requestTime);
        co_await stream.send(response);
        place.belongTo(holder);
        goesOn = response.keep_alive();
    }
    co_await stream.end();
}

// Who asks too much waits. False: he has asked far too much.
asio::awaitable<bool> Web::Server::mayAsk(Stream& stream, std::string asker, double calls) {
    const auto pause = m_calls.spend(asker, calls);
    if (pause) co_await letWait(stream, *pause);
    co_return pause.has_value();
}

asio::awaitable<HttpResponse> Web::Server::answer(Stream& stream, const HttpRequest& request,
                                                  std::string asker) {
    if (!co_await mayAsk(stream, asker, 1)) co_return respond(request, http::status::too_many_requests);
    Caller caller{asker};
    HttpResponse response = co_await aside([&] { return look(request, caller); });
    co_await letWait(stream, caller.wait);
    co_return response;
}

// Who asks, when his name and ticket fit; else nobody.
std::string Web::Server::ownerOf(const HttpRequest& request) {
    const auto header = request[http::field::authorization];
    const auto [name, ticket] = readCredentials({header.data(), header.size()});
    const std::string player = m_gateway.accounts().playerOf(ticket);
    return lowerCase(player) == lowerCase(name) ? player : "";
}

HttpResponse Web::Server::look(const HttpRequest& request, Caller& caller) {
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

asio::awaitable<void> Web::Server::serveMember(Stream stream, const HttpRequest& request, std::string asker,
                                               Callers::Place& place) {
    const std::string path(request.target());
    std::string room, player;
    http::status status = http::status::too_many_requests;
    if (co_await mayAsk(stream, asker, ENTRY))
        status = co_await aside([&] {
            player = ownerOf(request);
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

    const auto member = std::make_shared<Socket>(player, std::move(stream));
    co_await member->accept(request);
    place.belongTo(Callers::NOBODY);               // from here on it is a player's, who has one room
    if (!m_rooms.enter(room, *member)) co_return;  // another was quicker
    asio::co_spawn(co_await asio::this_coro::executor, watch(member, room), asio::detached);
    bool isThrownOut = false;
    try {
        for (;;) {
            const auto message = co_await member->read();
            size_t calls = 1, passed = 0;
            bool isFull = false;
            for (const RoomCall& call : readRoomCalls(message)) {
                ++calls;
                isFull |= m_rooms.receive(room, *member, call, passed);
            }
            const size_t size = EACH_CALL * calls + std::max(message.size(), passed);
            const auto pause =
                m_talk.spend(lowerCase(player), static_cast<double>(size) * (isFull ? TO_FULL_LINE : 1));
            if (!pause) throw DataError("he talks too much");
            if (*pause == 0ms) continue;
            member->probe();  // else he might take the server for gone, which doesn't answer meanwhile
            co_await wait(*pause);
        }
    } catch (const system_error&) {
        isThrownOut = member->isOverrun();
    } catch (const std::exception& error) {
        logger.info("{} is thrown out: {}", player, error.what());
        isThrownOut = true;
    }
    m_rooms.leave(room, *member);
    member->drop();
    co_await aside([&] {
        m_gateway.lobby().unpublish(player, room);  // nobody would find its host there
        if (isThrownOut) m_gateway.battles().breakOff(player, room);
    });
}

// Once a battle has begun, only its players stay in its room. Another server may have taken their reports.
asio::awaitable<void> Web::Server::watch(std::shared_ptr<Socket> member, std::string room) {
    while (!member->isCut()) {
        co_await wait(3s);
        if (!m_rooms.isCrowded(room)) continue;
        try {
            if (co_await aside([&] { return m_gateway.lobby().isStranger(member->name, room); }))
                member->drop();
        } catch (const std::exception&) {  // the database is away: the next look tells
        }
    }
}

// A player whose connection broke comes back before the server has noticed: his old one gets a moment to
// answer.
asio::awaitable<bool> Web::Server::isTaken(std::string room, std::string name) {
    for (int moments = 0; moments < 20; ++moments) {
        auto member = std::static_pointer_cast<Socket>(m_rooms.find(room, name));
        if (!member) co_return false;
        if (moments == 0) member->probe();
        if (moments > 0 && member->isThere()) co_return true;
        if (moments == 15) member->drop();
        member.reset();  // where the server ends meanwhile, nobody of the other line may outlive it
        co_await wait(100ms);
    }
    co_return true;
}

asio::awaitable<void> Web::Server::tellAddresses() {
    for (;;) {
        uint8_t request[512];
        udp::endpoint peer;
        error_code error;
        const size_t size = co_await m_udp.async_receive_from(asio::buffer(request), peer,
                                                              asio::redirect_error(use_awaitable, error));
        if (error) continue;
        const auto address = peer.address().to_v4().to_bytes();
        if (const auto reply = answerOuterAddress({request, size}, address, peer.port()))
            m_udp.send_to(asio::buffer(*reply), peer, 0, error);
    }
}

Web::Web(const WebOptions& options, Gateway& gateway)
    : m_server(std::make_unique<Server>(options, gateway)) {}
Web::~Web() = default;
unsigned short Web::port() const { return m_server->port(); }
std::string Web::chatGate() const { return m_server->chatGate(); }
void Web::run() { m_server->run(); }

}  // namespace qor::server
