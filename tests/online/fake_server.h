/*
 * Lets tests play the server for a client that speaks TLS. One background thread accepts
 * connections in turn, stores what the first read of each returns, and replies through respond,
 * with the fixed response, or not at all. The test may change the response and fetch the requests
 * at any time, as both are guarded by m_mutex. A client needs only address, which names the port
 * and the fingerprint of a certificate made for this object.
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

// A TLS server that sends the same response to every request, or none if the response is empty. It stores the
// requests.
class FakeServer {
public:
    using TlsStream = asio::ssl::stream<asio::ip::tcp::socket>;

    explicit FakeServer(std::string response = "") : m_response(std::move(response)) {
        const server::Certificate certificate = server::ownCertificate(m_folder.path);
        m_encryption.use_certificate_chain_file(certificate.chain);
        m_encryption.use_private_key_file(certificate.key, asio::ssl::context::pem);
        address = "https://localhost:" + std::to_string(m_acceptor.local_endpoint().port()) + "/#" +
                  server::fingerprint(certificate);
        // Started last, because serve uses the certificate and the acceptor at once.
        m_thread = std::thread([this] { serve(); });
    }
    ~FakeServer() {
        m_isStopping = true;
        // accept blocks until someone connects, so the destructor does it itself. The flag must be
        // set before, or the thread would take this for a client.
        asio::ip::tcp::socket(m_io).connect(m_acceptor.local_endpoint());
        m_thread.join();
    }
    // Applies to requests that are stored after this call; connections already left unanswered
    // stay so.
    void setResponse(std::string response) {
        const std::lock_guard lock(m_mutex);
        m_response = std::move(response);
    }
    std::vector<std::string> requests() {
        const std::lock_guard lock(m_mutex);
        return m_requests;
    }
    std::string address;
    // If set, is called for each request instead of sending the response.
    std::function<void(TlsStream&, const std::string& request)> respond;

private:
    void serve() {
        std::vector<std::unique_ptr<TlsStream>> unanswered;  // keeps the connections open
        while (true) {
            auto stream = std::make_unique<TlsStream>(m_io, m_encryption);
            m_acceptor.accept(stream->next_layer());
            if (m_isStopping) return;
            boost::system::error_code error;
            char request[4096];
            stream->handshake(asio::ssl::stream_base::server, error);
            // Reads once and at most 4096 bytes, so a longer request, or one that arrives in
            // pieces, is stored only in part.
            const size_t count = stream->read_some(asio::buffer(request), error);
            // Held until the end of the round, also while respond runs. A respond that calls
            // setResponse or requests would lock the mutex a second time.
            const std::lock_guard lock(m_mutex);
            m_requests.emplace_back(request, count);
            if (respond)
                respond(*stream, m_requests.back());
            else if (m_response.empty())
                unanswered.push_back(std::move(stream));
            else
                asio::write(*stream, asio::buffer(m_response), error);
        }
    }

    TemporaryFolder m_folder;
    std::string m_response;
    std::vector<std::string> m_requests;
    std::mutex m_mutex;
    // Declared before the acceptor, which is created from it and must be destroyed first.
    asio::io_context m_io;
    asio::ssl::context m_encryption{asio::ssl::context::tls_server};
    asio::ip::tcp::acceptor m_acceptor{m_io, {asio::ip::address_v4::loopback(), 0}};
    std::atomic<bool> m_isStopping = false;
    std::thread m_thread;
};

}  // namespace qor
