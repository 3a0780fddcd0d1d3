#include "online/direct_link.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/udp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <sstream>

#include "base/amf/output.h"
#include "base/log.h"
#include "messages/stun.h"
#include "online/direct_cipher.h"

namespace qor {
namespace {

namespace asio = boost::asio;
using asio::ip::udp;
using boost::system::error_code;
using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr Logger logger("online.DirectLink");

constexpr auto PAUSE = 100ms;   // from one datagram to the next, at most
constexpr auto SILENCE = 1s;    // of the other, after which the room is the better way
constexpr auto PATIENCE = 10s;  // with one who doesn't answer, or does no more
constexpr size_t MOST_PLACES = 4;
constexpr int MOST_HEARD = 200;  // datagrams, until one speaks oneself: more would stop the game

}  // namespace

struct DirectLink::Socket : std::enable_shared_from_this<Socket> {
    Socket(Network& network, const NetConnection2::Ends& ends, IUser& itsUser)
        : user(&itsUser),
          server(asio::ip::make_address(ends.server), ends.port),
          socket(network.io(), {server.protocol(), 0}),
          timer(network.io()),
          inside(fmt::format("{} {}", ends.here, socket.local_endpoint().port())) {
        socket.non_blocking(true);
    }

    // Behind one router both reach each other at the addresses that they have there, else at those that the
    // server sees.
    void invite() { user->invite(fmt::format("{} {} {}", cipher.publicKey(), inside, outside)); }

    void accept(const std::string& invitation) {
        std::istringstream words(invitation);
        std::string key, address;
        words >> key;
        if (!cipher.hasMet()) cipher.meet(key);
        const size_t known = places.size();
        for (unsigned short port = 0; words >> address >> port;) {
            error_code error;
            const udp::endpoint place(asio::ip::make_address(address, error), port);
            if (!error && !std::ranges::count(places, place) && places.size() < MOST_PLACES)
                places.push_back(place);
        }
        if (places.size() == known) return;  // else who repeats himself could have him speak without end
        lastSign = Clock::now();
        speak();
    }

    bool hears() const { return wasHeard && Clock::now() - lastSign < SILENCE; }

    void speak() {
        heard = 0;
        const bool isThere = hears();
        if (!isThere) setUp(false);
        if (Clock::now() - lastSign < PATIENCE) speakLater();
        if (outside.empty() && !isThere) send(question, server);
        if (!cipher.hasMet()) return;
        amf::Output out;
        out.writeBool(isThere);
        const amf::Bytes said = isThere ? user->say() : amf::Bytes();
        out.writeRaw(said.data(), said.size());
        const amf::Bytes datagram = cipher.seal(out.bytes());
        for (size_t i = 0; i < (isThere ? 1 : places.size()); ++i) send(datagram, places[i]);
    }

    void speakLater() {
        timer.expires_after(PAUSE);
        timer.async_wait([weak = weak_from_this()](error_code error) {
            const auto self = weak.lock();
            if (!error && self && self->user) self->speak();
        });
    }

    void send(const amf::Bytes& datagram, const udp::endpoint& place) {
        error_code error;  // as good as lost
        socket.send_to(asio::buffer(datagram), place, 0, error);
    }

    void listen() {
        socket.async_receive_from(asio::buffer(buffer), from,
                                  [weak = weak_from_this()](error_code error, size_t size) {
                                      const auto self = weak.lock();
                                      if (error || !self || !self->user) return;
                                      self->receive({self->buffer.data(), size});
                                      if (self->user && ++self->heard < MOST_HEARD) self->listen();
                                  });
    }

    void receive(std::span<const uint8_t> datagram) {
        if (const auto said = cipher.open(datagram)) {
            try {
                hear(*said);
            } catch (const DataError& error) {
                logger.warn("refused: {0}", error.what());
            }
        } else if (outside.empty()) {
            outside = readStunResponse(question, datagram);
            if (!outside.empty()) invite();
        }
    }

    void hear(const amf::Bytes& said) {
        const bool isBack = !hears();
        lastSign = Clock::now();
        wasHeard = true;
        if (isBack) {  // this place serves until he falls silent there
            std::erase(places, from);
            places.insert(places.begin(), from);
            places.resize(std::min(places.size(), MOST_PLACES));
            speak();
        }
        if (said.empty()) return;
        setUp(said[0]);
        if (said.size() > 1) user->hear({said.begin() + 1, said.end()});
    }

    void setUp(bool up) {
        if (std::exchange(isUp, up) && !up) user->fallSilent();
    }

    IUser* user;
    DirectCipher cipher;
    const udp::endpoint server;
    udp::socket socket;
    asio::steady_timer timer;
    const amf::Bytes question = writeStunRequest();
    const std::string inside;
    std::string outside;
    std::vector<udp::endpoint> places;  // where he may be; the best first
    Clock::time_point lastSign = Clock::now();
    bool wasHeard = false, isUp = false;
    int heard = 0;
    std::array<uint8_t, 1500> buffer;
    udp::endpoint from;
};

DirectLink::DirectLink(Network& network, const NetConnection2::Ends& server, IUser& user) {
    try {
        m_socket = std::make_shared<Socket>(network, server, user);
        m_socket->invite();
        m_socket->listen();
        m_socket->speak();
    } catch (const boost::system::system_error& error) {
        logger.warn("no datagrams from this machine: {0}", error.what());
    }
}

DirectLink::~DirectLink() {
    if (m_socket) m_socket->user = nullptr;
}

void DirectLink::accept(const std::string& invitation) {
    if (m_socket) m_socket->accept(invitation);
}

bool DirectLink::isUp() const { return m_socket && m_socket->isUp; }

void DirectLink::speak() {
    if (m_socket) m_socket->speak();
}

}  // namespace qor
