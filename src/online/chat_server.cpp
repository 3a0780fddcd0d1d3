#include "online/chat_server.h"

#include <arpa/inet.h>
#include <fmt/format.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <strophe.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <ctime>
#include <optional>
#include <thread>
#include <utility>

#include "base/texts.h"
#include "display/html_text.h"
#include "messages/encoding.h"

namespace qor {
namespace {

constexpr const char* ROOM = "lobby-room";
constexpr unsigned POLL_TIMEOUT = 100;  // ms, during the login

// Returns when a message from the room's history was sent, in ms since 1970, or nothing for a new message.
std::optional<double> delayedSince(xmpp_stanza_t* message) {
    xmpp_stanza_t* const delay = xmpp_stanza_get_child_by_name_and_ns(message, "delay", "urn:xmpp:delay");
    const char* const stamp = delay ? xmpp_stanza_get_attribute(delay, "stamp") : nullptr;
    std::tm time{};
    if (!stamp || !strptime(stamp, "%FT%T", &time)) return {};
    return static_cast<double>(timegm(&time)) * 1000;
}

// Returns an empty string if the stanza doesn't come from the lobby's room.
std::string nicknameOf(xmpp_stanza_t* stanza) {
    const char* const from = xmpp_stanza_get_from(stanza);
    const std::string sender = from ? from : "";
    const size_t slash = sender.find('/');
    return sender.starts_with(ROOM) && slash != sender.npos ? sender.substr(slash + 1) : "";
}

bool isOfType(xmpp_stanza_t* stanza, std::string_view type) {
    const char* const found = xmpp_stanza_get_type(stanza);
    return found && found == type;
}

// Also removes characters that XML doesn't allow: the server would disconnect a player who sends them.
std::string escapeXml(std::string text) {
    std::ranges::replace_if(
        text, [](unsigned char c) { return c < ' '; }, ' ');
    for (const char* invalid : {"\xEF\xBF\xBE", "\xEF\xBF\xBF"})
        for (size_t at; (at = text.find(invalid)) != text.npos;) text.erase(at, 3);
    return escapeHtml(text);
}

// libstrophe tries only one address of a host. That may be an IPv6 address, which not every machine can
// reach. Returns the host itself if its address isn't found.
std::string ipv4AddressOf(const std::string& host) {
    addrinfo hints{}, *found = nullptr;
    hints.ai_family = AF_INET;
    if (getaddrinfo(host.c_str(), nullptr, &hints, &found) != 0) return host;
    const std::string address = inet_ntoa(reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr);
    freeaddrinfo(found);
    return address;
}

}  // namespace

// A connection to the chat server. A separate thread logs in; after that, only the main thread uses the
// connection.
struct JabberServerProxy::Session {
    Session(JabberServerProxy& proxy, std::string name, const std::string& password)
        : owner(proxy), address(proxy.m_server), nickname(std::move(name)) {
        const std::string jid = fmt::format("{}@{}/qor-{}", nickname, address.host, randomId(4));
        xmpp_conn_set_jid(connection, jid.c_str());
        xmpp_conn_set_pass(connection, password.c_str());
        xmpp_conn_set_flags(connection, XMPP_CONN_FLAG_MANDATORY_TLS);
        xmpp_conn_set_sockopt_callback(connection, configureSocket);
        if (!address.fingerprint.empty()) {
            xmpp_conn_set_capath(connection, "/");  // trust no certificate authority
            xmpp_conn_set_certfail_handler(connection, isExpectedCertificate);
        }
        xmpp_handler_add(connection, forward<&Session::onPresence>, nullptr, "presence", nullptr, this);
        xmpp_handler_add(connection, forward<&Session::onMessage>, nullptr, "message", "groupchat", this);
        xmpp_handler_add(connection, forward<&Session::onQuery>, nullptr, "iq", nullptr, this);
        thread = std::thread([this] { login(); });
    }

    ~Session() {
        abort();
        thread.join();
        if (isOpen) {
            xmpp_disconnect(connection);
            xmpp_run_once(context, 0);
        }
        close(socket);
        xmpp_conn_release(connection);
        xmpp_ctx_free(context);
    }

    void login() {
        s_current = this;
        bool isConnecting = xmpp_connect_client(connection, ipv4AddressOf(address.host).c_str(),
                                                address.chatPort, onState, this) == 0;
        while (isConnecting && !isAborted) {
            xmpp_run_once(context, POLL_TIMEOUT);
            isConnecting = !isOpen && !isClosed;
        }
        isClosed = !isOpen;
        isReady = true;
    }

    // Ends the thread soon, even if the server doesn't respond.
    void abort() {
        if (isReady) return;
        isAborted = true;
        shutdown(socket, SHUT_RDWR);
    }

    static void onState(xmpp_conn_t*, xmpp_conn_event_t event, int, xmpp_stream_error_t*, void* session) {
        auto& self = *static_cast<Session*>(session);
        self.isOpen = event == XMPP_CONN_CONNECT;
        self.isClosed = !self.isOpen;
    }

    // The session for the two callbacks below, to which libstrophe passes no user data. Only the login thread
    // calls them.
    static inline thread_local Session* s_current = nullptr;

    static int isExpectedCertificate(const xmpp_tlscert_t* certificate, const char*) {
        return s_current->address.fingerprint ==
               xmpp_tlscert_get_string(certificate, XMPP_CERT_FINGERPRINT_SHA256);
    }

    // Makes the system close the connection if the server doesn't respond for half a minute.
    static int configureSocket(xmpp_conn_t*, void* created) {
        const int descriptor = *static_cast<int*>(created);
        const auto set = [descriptor](int level, int option, int value) {
            setsockopt(descriptor, level, option, &value, sizeof value);
        };
        set(SOL_SOCKET, SO_KEEPALIVE, 1);
        set(IPPROTO_TCP, TCP_KEEPIDLE, 15);
        set(IPPROTO_TCP, TCP_KEEPINTVL, 5);
        set(IPPROTO_TCP, TCP_KEEPCNT, 3);
        set(IPPROTO_TCP, TCP_USER_TIMEOUT, 30000);
        close(s_current->socket.exchange(dup(descriptor)));
        return 0;
    }

    template <void (Session::*handle)(xmpp_stanza_t*)>
    static int forward(xmpp_conn_t*, xmpp_stanza_t* stanza, void* session) {
        (static_cast<Session*>(session)->*handle)(stanza);
        return 1;  // keeps the handler for further stanzas
    }

    void onPresence(xmpp_stanza_t* stanza) {
        const std::string name = nicknameOf(stanza);
        if (name.empty()) return;
        const bool isOwn = name == nickname;
        if (isOfType(stanza, "error")) {
            isClosed |= !owner.m_isJoined;
        } else if (isOfType(stanza, "unavailable")) {
            isClosed |= isOwn;
            events.push_back([&proxy = owner, name] { proxy._occupantLeft(name); });
        } else {
            xmpp_stanza_t* const show = xmpp_stanza_get_child_by_name(stanza, "show");
            char* const text = show ? xmpp_stanza_get_text(show) : nullptr;
            events.push_back([&proxy = owner, isOwn, occupant = RoomOccupantVO{name, text ? text : ""}] {
                proxy.m_isJoined |= isOwn;
                proxy._occupantSeen(occupant);
            });
            xmpp_free(context, text);
        }
    }

    void onMessage(xmpp_stanza_t* stanza) {
        const std::string name = nicknameOf(stanza);
        char* const text = xmpp_message_get_body(stanza);
        if (text && !name.empty()) {
            const std::optional<double> sent = delayedSince(stanza);
            const GroupMessageVO message{name, text, sent.value_or(currentDate()), !sent};
            events.push_back([&proxy = owner, message] { proxy._groupMessageReceived(message); });
        }
        xmpp_free(context, text);
    }

    void onQuery(xmpp_stanza_t* stanza) {
        if (!isOfType(stanza, "get") && !isOfType(stanza, "set")) return;
        const bool isPing = xmpp_stanza_get_child_by_name_and_ns(stanza, "ping", "urn:xmpp:ping");
        xmpp_stanza_t* const reply =
            isPing ? xmpp_stanza_reply(stanza)
                   : xmpp_stanza_reply_error(stanza, "cancel", "service-unavailable", nullptr);
        if (isPing) xmpp_stanza_set_type(reply, "result");
        xmpp_send(connection, reply);
        xmpp_stanza_release(reply);
    }

    void send(const std::string& text) { xmpp_send_raw(connection, text.data(), text.size()); }
    std::string room() const { return fmt::format("{}@conference.{}", ROOM, address.host); }

    void sendStatus(bool joins = false) {
        const JabberStatus& status = owner.m_status;
        const std::string content = status._show.empty() ? ""
                                                         : fmt::format("<show>{}</show><status>{}</status>",
                                                                       status._show, status._text);
        send(fmt::format("<presence>{0}</presence><presence to='{1}/{2}'>{0}{3}</presence>", content, room(),
                         nickname, joins ? "<x xmlns='http://jabber.org/protocol/muc'/>" : ""));
    }

    JabberServerProxy& owner;
    const ServerAddress address;
    const std::string nickname;
    xmpp_ctx_t* const context = xmpp_ctx_new(nullptr, nullptr);
    xmpp_conn_t* const connection = xmpp_conn_new(context);

    std::thread thread;
    std::atomic<int> socket = -1;  // duplicated descriptor, with which `abort` closes the connection
    std::atomic<bool> isAborted = false;
    std::atomic<bool> isReady = false;  // the login thread has finished

    // Used only by the login thread until `isReady`, then only by the main thread.
    bool isOpen = false, isClosed = false, hasJoined = false;
    // Signals to emit once libstrophe has returned, because their listeners may close the connection.
    std::vector<std::function<void()>> events;
};

JabberServerProxy::JabberServerProxy(const std::string& server) : m_server(server) {
    xmpp_initialize();
    std::signal(SIGPIPE, SIG_IGN);  // writing to a closed connection would end the program
}
JabberServerProxy::~JabberServerProxy() = default;

void JabberServerProxy::_connect(const std::string& name, const std::string& password) {
    _disconnect();
    if (ServerAddress(m_server).chatPort) m_session = std::make_unique<Session>(*this, name, password);
}

void JabberServerProxy::_disconnect() {
    if (!m_session) return;
    m_session->abort();
    if (!m_session->isReady) m_aborted.push_back(std::move(m_session));
    closed();
}

void JabberServerProxy::closed() {
    m_session.reset();
    m_isJoined = false;
    _disconnected();
}

void JabberServerProxy::_setStatus(const JabberStatus& status) {
    m_status = status;
    if (m_isJoined) m_session->sendStatus();
}

void JabberServerProxy::_sendMessage(const std::string& text) {
    if (m_isJoined)
        m_session->send(fmt::format("<message to='{}' type='groupchat'><body>{}</body></message>",
                                    m_session->room(), escapeXml(text)));
}

void JabberServerProxy::poll() {
    std::erase_if(m_aborted, [](const auto& session) { return session->isReady.load(); });
    const Session* const session = m_session.get();
    if (!session || !session->isReady) return;
    if (session->isOpen) {
        if (!std::exchange(m_session->hasJoined, true)) m_session->sendStatus(true);
        xmpp_run_once(session->context, 0);
        for (const auto& emit : std::exchange(m_session->events, {}))
            if (m_session.get() == session) callSafely(emit);  // unless a listener has closed the connection
    }
    if (m_session.get() == session && session->isClosed) closed();
}

}  // namespace qor
