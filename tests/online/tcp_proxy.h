#pragma once

#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/asio/write.hpp>
#include <memory>
#include <string>

namespace qor {

namespace asio = boost::asio;

// Forwards TCP connections between a player and the server. It can stall them, as if packets got lost, or
// close them.
class TcpProxy {
public:
    explicit TcpProxy(const std::string& server) {
        const size_t colon = server.rfind(':'), end = server.find('/', colon);
        m_server = {asio::ip::address_v4::loopback(),
                    static_cast<uint16_t>(std::stoi(server.substr(colon + 1)))};
        address = server.substr(0, colon + 1) + std::to_string(m_acceptor.local_endpoint().port()) +
                  server.substr(end);
        asio::co_spawn(m_io, accept(), asio::detached);
    }
    void poll() { m_io.poll(); }

    // Closes all connections and refuses new ones.
    void closeAll() {
        m_isClosed = true;
        for (const auto& socket : m_sockets)
            if (const auto open = socket.lock()) open->close();
    }

    std::string address;     // the server's address for the player, with the port of this proxy
    bool isStalled = false;  // forwards nothing, but keeps the connections open

private:
    using Socket = asio::ip::tcp::socket;

    asio::awaitable<void> accept() {
        while (true) {
            const auto player =
                std::make_shared<Socket>(co_await m_acceptor.async_accept(asio::use_awaitable));
            if (m_isClosed) continue;
            const auto server = std::make_shared<Socket>(m_io);
            co_await server->async_connect(m_server, asio::use_awaitable);
            m_sockets.insert(m_sockets.end(), {player, server});
            asio::co_spawn(m_io, forward(player, server), asio::detached);
            asio::co_spawn(m_io, forward(server, player), asio::detached);
        }
    }
    asio::awaitable<void> forward(std::shared_ptr<Socket> from, std::shared_ptr<Socket> to) {
        asio::steady_timer timer(m_io);
        std::string data(4096, 0);
        try {
            while (true) {
                const size_t size = co_await from->async_read_some(asio::buffer(data), asio::use_awaitable);
                while (isStalled) {
                    timer.expires_after(std::chrono::milliseconds(10));
                    co_await timer.async_wait(asio::use_awaitable);
                }
                co_await asio::async_write(*to, asio::buffer(data, size), asio::use_awaitable);
            }
        } catch (const boost::system::system_error&) {
        }
        // One side has closed its connection. While stalled, the proxy doesn't tell the other side.
        if (!isStalled) to->close();
    }

    asio::io_context m_io;
    bool m_isClosed = false;
    std::vector<std::weak_ptr<Socket>> m_sockets;
    asio::ip::tcp::endpoint m_server;
    asio::ip::tcp::acceptor m_acceptor{m_io, {asio::ip::address_v4::loopback(), 0}};
};

}  // namespace qor
