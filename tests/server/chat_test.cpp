#include <arpa/inet.h>
#include <sodium.h>
#include <sys/socket.h>
#include <unistd.h>

#include "temporary_folder.h"
#include "tools/server_load/player.h"

namespace qor::tools {
namespace {

// Speaks XMPP line by line, as little as a player needs.
class Talker {
public:
    explicit Talker(unsigned short port) {
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_port = htons(port);
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        m_socket = socket(AF_INET, SOCK_STREAM, 0);
        EXPECT_EQ(connect(m_socket, reinterpret_cast<const sockaddr*>(&place), sizeof place), 0);
        const timeval patience{5, 0};
        setsockopt(m_socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    }
    ~Talker() { close(m_socket); }
    Talker(const Talker&) = delete;

    // Whether `wanted` comes after it.
    bool say(const std::string& text, const std::string& wanted) {
        m_heard.clear();
        send(m_socket, text.data(), text.size(), MSG_NOSIGNAL);
        return hears(wanted);
    }
    bool hears(const std::string& wanted) {
        char bytes[4096];
        while (!heard(wanted)) {
            if (heard("<failure")) return false;
            const ssize_t size = recv(m_socket, bytes, sizeof bytes, 0);
            if (size <= 0) return false;
            m_heard.append(bytes, static_cast<size_t>(size));
        }
        return true;
    }

    bool heard(const std::string& wanted) const { return m_heard.find(wanted) != m_heard.npos; }

    bool login(const std::string& name, const std::string& ticket) {
        const std::string stream =
            "<stream:stream to='localhost' version='1.0' xmlns='jabber:client' "
            "xmlns:stream='http://etherx.jabber.org/streams'>";
        const std::string plain = '\0' + name + '\0' + ticket;
        char code[512];
        sodium_bin2base64(code, sizeof code, reinterpret_cast<const unsigned char*>(plain.data()),
                          plain.size(), sodium_base64_VARIANT_ORIGINAL);
        return say(stream, "PLAIN") &&
               say(std::string("<auth xmlns='urn:ietf:params:xml:ns:xmpp-sasl' mechanism='PLAIN'>") + code +
                       "</auth>",
                   "<success") &&
               say(stream, "urn:ietf:params:xml:ns:xmpp-bind") &&
               say("<iq type='set' id='b'><bind xmlns='urn:ietf:params:xml:ns:xmpp-bind'/></iq>", "<jid>");
    }
    bool join(const std::string& nickname, const std::string& wanted) {
        return say("<presence to='lobby-room@conference.localhost/" + nickname +
                       "'><x xmlns='http://jabber.org/protocol/muc'/></presence>",
                   wanted);
    }

private:
    int m_socket;
    std::string m_heard;
};

TEST(ChatTest, PlayersTalkUnderTheirOwnNames) {
    registerMessages();
    TemporaryFolder folder;
    RunningServer server(folder.path, RunningServer::withChat());
    const unsigned short port = server.chatPort();
    Network network(server.address());
    Player alice(network, "Alice"), robert(network, "Robert");
    ASSERT_TRUE(alice.registerUser() && robert.registerUser());

    Talker first(port), second(port), thief(port);
    EXPECT_FALSE(thief.login("Alice", robert.ticket));
    ASSERT_TRUE(first.login("Alice", alice.ticket));
    ASSERT_TRUE(second.login("Robert", robert.ticket));

    // Status 110 is the own entry; nobody is the owner of the room.
    EXPECT_TRUE(first.join("Alice", "code='110'"));
    EXPECT_FALSE(first.heard("affiliation='owner'"));
    EXPECT_TRUE(second.join("Alice", "conflict"));
    EXPECT_TRUE(second.join("Robert", "code='110'"));
    EXPECT_TRUE(second.say(
        "<message to='lobby-room@conference.localhost' type='groupchat'><body>hello</body></message>",
        "<body>hello</body>"));
    EXPECT_TRUE(first.hears("<body>hello</body>"));
    amf::aliases().reset();
}

}  // namespace
}  // namespace qor::tools
