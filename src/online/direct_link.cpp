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

constexpr auto SEND_INTERVAL = 100ms;  // the longest time between two sent datagrams
constexpr auto RECEIVE_TIMEOUT = 1s;   // if no datagram arrives for this time, the link counts as down
constexpr auto CONNECT_TIMEOUT = 10s;  // if no datagram arrives for this time, the link stops sending
constexpr size_t MAX_PEER_ADDRESSES = 4;
// If this many datagrams arrive before the link sends its next one, the link stops receiving for good, so
// that a flood can't block the game.
constexpr int MAX_RECEIVED_BETWEEN_SENDING = 200;

}  // namespace

struct DirectLink::Socket : std::enable_shared_from_this<Socket> {
    Socket(Network& network, const NetConnection2::Addresses& addresses, ICallbacks& linkCallbacks)
        : callbacks(&linkCallbacks),
          server(asio::ip::make_address(addresses.server), addresses.serverPort),
          socket(network.io(), {server.protocol(), 0}),
          timer(network.io()),
          localAddress(fmt::format("{} {}", addresses.local, socket.local_endpoint().port())) {
        socket.non_blocking(true);
    }

    // Players behind the same router reach each other at their local addresses, others at their public
    // addresses.
    void sendInvitation() {
        callbacks->sendInvitation(fmt::format("{} {} {}", cipher.publicKey(), localAddress, publicAddress));
    }

    void acceptInvitation(const std::string& invitation) {
        std::istringstream words(invitation);
        std::string key, address;
        words >> key;
        if (!cipher.hasPeerKey()) cipher.setPeerKey(key);
        const size_t known = peerAddresses.size();
        for (unsigned short port = 0; words >> address >> port;) {
            error_code error;
            const udp::endpoint endpoint(asio::ip::make_address(address, error), port);
            if (!error && !std::ranges::count(peerAddresses, endpoint) &&
                peerAddresses.size() < MAX_PEER_ADDRESSES)
                peerAddresses.push_back(endpoint);
        }
        if (peerAddresses.size() == known) return;  // repeated invitations must not prolong the timeout
        lastContact = Clock::now();
        sendNow();
    }

    bool isReceiving() const { return hasReceived && Clock::now() - lastContact < RECEIVE_TIMEOUT; }

    void sendNow() {
        receivedSinceSending = 0;
        const bool receives = isReceiving();
        if (!receives) setUp(false);
        if (Clock::now() - lastContact < CONNECT_TIMEOUT) sendLater();
        if (publicAddress.empty() && !receives) send(stunRequest, server);
        if (!cipher.hasPeerKey()) return;
        amf::Output out;
        out.writeBool(receives);
        const amf::Bytes packet = receives ? callbacks->writePacket() : amf::Bytes();
        out.writeRaw(packet.data(), packet.size());
        const amf::Bytes datagram = cipher.encrypt(out.bytes());
        for (size_t i = 0; i < (receives ? 1 : peerAddresses.size()); ++i) send(datagram, peerAddresses[i]);
    }

    void sendLater() {
        timer.expires_after(SEND_INTERVAL);
        timer.async_wait([weak = weak_from_this()](error_code error) {
            const auto self = weak.lock();
            if (!error && self && self->callbacks) self->sendNow();
        });
    }

    void send(const amf::Bytes& datagram, const udp::endpoint& endpoint) {
        error_code error;  // ignored, because datagrams may get lost anyway
        socket.send_to(asio::buffer(datagram), endpoint, 0, error);
    }

    void listen() {
        socket.async_receive_from(
            asio::buffer(buffer), sender, [weak = weak_from_this()](error_code error, size_t size) {
                const auto self = weak.lock();
                if (error || !self || !self->callbacks) return;
                self->receive({self->buffer.data(), size});
                if (self->callbacks && ++self->receivedSinceSending < MAX_RECEIVED_BETWEEN_SENDING)
                    self->listen();
            });
    }

    void receive(std::span<const uint8_t> datagram) {
        if (const auto content = cipher.decrypt(datagram)) {
            try {
                read(*content);
            } catch (const DataError& error) {
                logger.warn("refused a datagram: {0}", error.what());
            }
        } else if (publicAddress.empty()) {
            publicAddress = readStunResponse(stunRequest, datagram);
            if (!publicAddress.empty()) sendInvitation();
        }
    }

    // The first byte says whether the peer receives this player's datagrams. The rest is a packet for
    // `readPacket`.
    void read(const amf::Bytes& content) {
        const bool isNewContact = !isReceiving();
        lastContact = Clock::now();
        hasReceived = true;
        if (isNewContact) {  // from now on, prefer the address that this datagram came from
            std::erase(peerAddresses, sender);
            peerAddresses.insert(peerAddresses.begin(), sender);
            peerAddresses.resize(std::min(peerAddresses.size(), MAX_PEER_ADDRESSES));
            sendNow();
        }
        if (content.empty()) return;
        setUp(content[0]);
        if (content.size() > 1) callbacks->readPacket({content.begin() + 1, content.end()});
    }

    void setUp(bool up) {
        if (std::exchange(isUp, up) && !up) callbacks->linkLost();
    }

    ICallbacks* callbacks;  // null once the link has been destroyed
    DirectCipher cipher;
    const udp::endpoint server;
    udp::socket socket;
    asio::steady_timer timer;
    const amf::Bytes stunRequest = writeStunRequest();
    const std::string localAddress;            // "ADDRESS PORT"
    std::string publicAddress;                 // "ADDRESS PORT"; empty until the server has responded
    std::vector<udp::endpoint> peerAddresses;  // possible addresses of the peer, the best one first
    Clock::time_point lastContact = Clock::now();
    bool hasReceived = false, isUp = false;
    int receivedSinceSending = 0;
    std::array<uint8_t, 1500> buffer;
    udp::endpoint sender;  // where the datagram in the buffer came from
};

DirectLink::DirectLink(Network& network, const NetConnection2::Addresses& addresses, ICallbacks& callbacks) {
    try {
        m_socket = std::make_shared<Socket>(network, addresses, callbacks);
        m_socket->sendInvitation();
        m_socket->listen();
        m_socket->sendNow();
    } catch (const boost::system::system_error& error) {
        logger.warn("can't connect players directly: {0}", error.what());
    }
}

DirectLink::~DirectLink() {
    if (m_socket) m_socket->callbacks = nullptr;
}

void DirectLink::acceptInvitation(const std::string& invitation) {
    if (m_socket) m_socket->acceptInvitation(invitation);
}

bool DirectLink::isUp() const { return m_socket && m_socket->isUp; }

void DirectLink::sendNow() {
    if (m_socket) m_socket->sendNow();
}

}  // namespace qor
