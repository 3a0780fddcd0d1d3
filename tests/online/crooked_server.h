/*
 * Runs a TLS server on the loopback address in a thread of its own, for tests that want to decide
 * exactly what a client hears. The constructor puts the port and the certificate's fingerprint
 * into address and then starts serve, which handles one connection after the other: handshake, a
 * single read, then talk, the stored answer or silence. The test and the thread share the answer
 * and the heard texts under m_mutex.
 */
#pragma once

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl.hpp>
#include <functional>
#include <mutex>
#include <thread>

#include "server/certificate.h"
#include "server/temporary_folder.h"

namespace qor {

namespace asio = boost::asio;

// Takes each connection, reads a bit and says always the same, or nothing. It remembers what it has read.
class CrookedServer {
public:
    using Line = asio::ssl::stream<asio::ip::tcp::socket>;

    explicit CrookedServer(std::string answer = "") : m_answer(std::move(answer)) {
        const server::Certificate certificate = server::ownCertificate(m_folder.path);
        m_encryption.use_certificate_chain_file(certificate.chain);
        m_encryption.use_private_key_file(certificate.key, asio::ssl::context::pem);
        address = "https://localhost:" + std::to_string(m_acceptor.local_endpoint().port()) + "/#" +
                  server::fingerprint(certificate);
        m_thread = std::thread([this] { serve(); });
    }
    // The thread usually waits in accept, so the flag alone wouldn't end it. A connection made
    // after setting the flag wakes it, and serve returns before a handshake.
    ~CrookedServer() {
        m_ends = true;
        asio::ip::tcp::socket(m_io).connect(m_acceptor.local_endpoint());
        m_thread.join();
    }
    void say(std::string answer) {
        const std::lock_guard alone(m_mutex);
        m_answer = std::move(answer);
    }
    std::vector<std::string> heard() {
        const std::lock_guard alone(m_mutex);
        return m_heard;
    }
    std::string address;
    // Runs in the server's thread while m_mutex is locked, so it must not call say or heard. It is
    // stored without a lock; set it before the first client connects.
    std::function<void(Line&, const std::string& heard)> talk;  // in place of the answer

private:
    void serve() {
        // Streams are closed at the end of their round unless they are moved here. A client that
        // gets no answer thus keeps an open connection until the server ends.
        std::vector<std::unique_ptr<Line>> silent;
        while (true) {
            auto stream = std::make_unique<Line>(m_io, m_encryption);
            m_acceptor.accept(stream->next_layer());
            if (m_ends) return;
            // Errors are collected here and not thrown, so a client that refuses the certificate
            // doesn't end the thread.
            boost::system::error_code error;
            char request[4096];
            stream->handshake(asio::ssl::stream_base::server, error);
            const size_t count = stream->read_some(asio::buffer(request), error);
            const std::lock_guard alone(m_mutex);
            m_heard.emplace_back(request, count);
            if (talk)
                talk(*stream, m_heard.back());
            else if (m_answer.empty())
                silent.push_back(std::move(stream));
            else
                asio::write(*stream, asio::buffer(m_answer), error);
        }
    }

    TemporaryFolder m_folder;
    std::string m_answer;
    std::vector<std::string> m_heard;
    std::mutex m_mutex;
    asio::io_context m_io;
    asio::ssl::context m_encryption{asio::ssl::context::tls_server};
    // Port 0 lets the system choose a free one, so several servers can run at once.
    asio::ip::tcp::acceptor m_acceptor{m_io, {asio::ip::address_v4::loopback(), 0}};
    std::atomic<bool> m_ends = false;
    std::thread m_thread;
};

}  // namespace qor
