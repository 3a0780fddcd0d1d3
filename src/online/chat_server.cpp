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
constexpr unsigned LOGIN_STEP = 100;  // ms

// When it was sent, if the room repeats it to him who comes in.
std::optional<double> firstSent(xmpp_stanza_t* message) {
    xmpp_stanza_t* const delay = xmpp_stanza_get_child_by_name_and_ns(message, "delay", "urn:xmpp:delay");
    const char* const stamp = delay ? xmpp_stanza_get_attribute(delay, "stamp") : nullptr;
    std::tm time{};
    if (!stamp || !strptime(stamp, "%FT%T", &time)) return {};
    return static_cast<double>(timegm(&time)) * 1000;
}

// Empty for whoever isn't in the room.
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

// XML has no place for control characters: a server hangs up on them.
std::string plain(std::string text) {
    std::ranges::replace_if(
        text, [](unsigned char c) { return c < ' '; }, ' ');
    for (const char* none : {"\xEF\xBF\xBE", "\xEF\xBF\xBF"})
        for (size_t at; (at = text.find(none)) != text.npos;) text.erase(at, 3);
    return escapeHtml(text);
}

// The library tries only one of a host's addresses, and a machine may have no way to the newer kind. The
// game's server listens at the older one.
std::string reachable(const std::string& host) {
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_family = AF_INET;
    if (getaddrinfo(host.c_str(), nullptr, &wanted, &found) != 0) return host;
    const std::string address = inet_ntoa(reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr);
    freeaddrinfo(found);
    return address;
}

}  // namespace

// One login. To find a server and to agree on keys takes its time, so a thread does that; when it has ended,
// the line is the game's.
struct JabberServerProxy::Line {
    Line(JabberServerProxy& proxy, std::string name, const std::string& password)
        : owner(proxy), address(proxy.m_server), nickname(std::move(name)) {
        const std::string player = fmt::format("{}@{}/qor-{}", nickname, address.host, randomId(4));
        xmpp_conn_set_jid(connection, player.c_str());
        xmpp_conn_set_pass(connection, password.c_str());
        xmpp_conn_set_flags(connection, XMPP_CONN_FLAG_MANDATORY_TLS);
        xmpp_conn_set_sockopt_callback(connection, watch);
        if (!address.fingerprint.empty()) {
            xmpp_conn_set_capath(connection, "/");  // nobody else vouches for it
            xmpp_conn_set_certfail_handler(connection, isKnown);
        }
        xmpp_handler_add(connection, pass<&Line::onPresence>, nullptr, "presence", nullptr, this);
        xmpp_handler_add(connection, pass<&Line::onMessage>, nullptr, "message", "groupchat", this);
        xmpp_handler_add(connection, pass<&Line::onQuestion>, nullptr, "iq", nullptr, this);
        thread = std::thread([this] { login(); });
    }

    ~Line() {
        giveUp();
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
        s_line = this;
        bool isUnderWay = xmpp_connect_client(connection, reachable(address.host).c_str(), address.chatPort,
                                              onState, this) == 0;
        while (isUnderWay && !isGivenUp) {
            xmpp_run_once(context, LOGIN_STEP);
            isUnderWay = !isOpen && !isClosed;
        }
        isClosed = !isOpen;
        isReady = true;
    }

    // The thread ends soon, even where the server is silent.
    void giveUp() {
        if (isReady) return;
        isGivenUp = true;
        shutdown(socket, SHUT_RDWR);
    }

    static void onState(xmpp_conn_t*, xmpp_conn_event_t event, int, xmpp_stream_error_t*, void* line) {
        auto& self = *static_cast<Line*>(line);
        self.isOpen = event == XMPP_CONN_CONNECT;
        self.isClosed = !self.isOpen;
    }

    // The library hands nothing of ours to these two. Both are called while a thread logs in.
    static inline thread_local Line* s_line = nullptr;

    static int isKnown(const xmpp_tlscert_t* certificate, const char*) {
        return s_line->address.fingerprint ==
               xmpp_tlscert_get_string(certificate, XMPP_CERT_FINGERPRINT_SHA256);
    }

    // A server that fell silent is gone after half a minute.
    static int watch(xmpp_conn_t*, void* created) {
        const int line = *static_cast<int*>(created);
        const auto set = [line](int level, int option, int value) {
            setsockopt(line, level, option, &value, sizeof value);
        };
        set(SOL_SOCKET, SO_KEEPALIVE, 1);
        set(IPPROTO_TCP, TCP_KEEPIDLE, 15);
        set(IPPROTO_TCP, TCP_KEEPINTVL, 5);
        set(IPPROTO_TCP, TCP_KEEPCNT, 3);
        set(IPPROTO_TCP, TCP_USER_TIMEOUT, 30000);
        close(s_line->socket.exchange(dup(line)));
        return 0;
    }

    template <void (Line::*handle)(xmpp_stanza_t*)>
    static int pass(xmpp_conn_t*, xmpp_stanza_t* stanza, void* line) {
        (static_cast<Line*>(line)->*handle)(stanza);
        return 1;  // and the next one too
    }

    void onPresence(xmpp_stanza_t* stanza) {
        const std::string name = nicknameOf(stanza);
        if (name.empty()) return;
        const bool isOwn = name == nickname;
        if (isOfType(stanza, "error")) {
            isClosed |= !owner.m_isJoined;
        } else if (isOfType(stanza, "unavailable")) {
            isClosed |= isOwn;
            arrived.push_back([&proxy = owner, name] { proxy._occupantLeft(name); });
        } else {
            xmpp_stanza_t* const show = xmpp_stanza_get_child_by_name(stanza, "show");
            char* const text = show ? xmpp_stanza_get_text(show) : nullptr;
            arrived.push_back([&proxy = owner, isOwn, occupant = RoomOccupantVO{name, text ? text : ""}] {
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
            const std::optional<double> before = firstSent(stanza);
            const GroupMessageVO message{name, text, before.value_or(currentDate()), !before};
            arrived.push_back([&proxy = owner, message] { proxy._groupMessageReceived(message); });
        }
        xmpp_free(context, text);
    }

    // The server asks now and then whether the player is still there.
    void onQuestion(xmpp_stanza_t* stanza) {
        if (!isOfType(stanza, "get") && !isOfType(stanza, "set")) return;
        const bool isPing = xmpp_stanza_get_child_by_name_and_ns(stanza, "ping", "urn:xmpp:ping");
        xmpp_stanza_t* const answer =
            isPing ? xmpp_stanza_reply(stanza)
                   : xmpp_stanza_reply_error(stanza, "cancel", "service-unavailable", nullptr);
        if (isPing) xmpp_stanza_set_type(answer, "result");
        xmpp_send(connection, answer);
        xmpp_stanza_release(answer);
    }

    void send(const std::string& text) { xmpp_send_raw(connection, text.data(), text.size()); }
    std::string room() const { return fmt::format("{}@conference.{}", ROOM, address.host); }

    void sendStatus(bool enters = false) {
        const JabberStatus& status = owner.m_status;
        const std::string looks = status._show.empty() ? ""
                                                       : fmt::format("<show>{}</show><status>{}</status>",
                                                                     status._show, status._text);
        send(fmt::format("<presence>{0}</presence><presence to='{1}/{2}'>{0}{3}</presence>", looks, room(),
                         nickname, enters ? "<x xmlns='http://jabber.org/protocol/muc'/>" : ""));
    }

    JabberServerProxy& owner;
    const ServerAddress address;
    const std::string nickname;
    xmpp_ctx_t* const context = xmpp_ctx_new(nullptr, nullptr);
    xmpp_conn_t* const connection = xmpp_conn_new(context);

    std::thread thread;
    std::atomic<int> socket = -1;  // a second handle of it
    std::atomic<bool> isGivenUp = false, isReady = false;

    // The thread's until it has ended.
    bool isOpen = false, isClosed = false, hasEntered = false;
    std::vector<std::function<void()>> arrived;  // told when the library can't be hurt by it
};

JabberServerProxy::JabberServerProxy(const std::string& server) : m_server(server) {
    xmpp_initialize();
    std::signal(SIGPIPE, SIG_IGN);  // else a line that was cut ends the program
}
JabberServerProxy::~JabberServerProxy() = default;

void JabberServerProxy::_connect(const std::string& name, const std::string& password) {
    _disconnect();
    if (ServerAddress(m_server).chatPort) m_line = std::make_unique<Line>(*this, name, password);
}

void JabberServerProxy::_disconnect() {
    if (!m_line) return;
    m_line->giveUp();
    if (!m_line->isReady) m_givenUp.push_back(std::move(m_line));
    closed();
}

void JabberServerProxy::closed() {
    m_line.reset();
    m_isJoined = false;
    _disconnected();
}

void JabberServerProxy::_setStatus(const JabberStatus& status) {
    m_status = status;
    if (m_isJoined) m_line->sendStatus();
}

void JabberServerProxy::_sendMessage(const std::string& text) {
    if (m_isJoined)
        m_line->send(fmt::format("<message to='{}' type='groupchat'><body>{}</body></message>",
                                 m_line->room(), plain(text)));
}

void JabberServerProxy::poll() {
    std::erase_if(m_givenUp, [](const auto& line) { return line->isReady.load(); });
    const Line* const line = m_line.get();
    if (!line || !line->isReady) return;
    if (line->isOpen) {
        if (!std::exchange(m_line->hasEntered, true)) m_line->sendStatus(true);
        xmpp_run_once(line->context, 0);
        for (const auto& tell : std::exchange(m_line->arrived, {}))
            if (m_line.get() == line) callSafely(tell);  // a listener may hang up
    }
    if (m_line.get() == line && line->isClosed) closed();
}

}  // namespace qor
