#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/signal.h"
#include "online/server_address.h"

namespace qor {

struct RoomOccupantVO {
    std::string _displayName;
    std::string _show;  // what he does, see JabberStatus
};

struct GroupMessageVO {
    std::string _nickname, _message;
    double _time;        // ms since 1970
    bool _isNew = true;  // else it is from before he came in
};

// What a player does, as the others see it: a word that all chat programs know, and one of our own.
struct JabberStatus {
    std::string _show, _text;
};
inline const JabberStatus AVAILABLE, IN_BATTLE{"dnd", "inBattle"}, HOSTING_GAME{"away", "hosting"};

// The line to the chat's server, which speaks XMPP, and into the lobby's room there. Nothing blocks, and all
// that comes from outside arrives inside `poll`, which the game calls once a frame.
class JabberServerProxy {
public:
    // `server`: the game's, as Network gets it. The chat runs beside it.
    explicit JabberServerProxy(const std::string& server);
    ~JabberServerProxy();

    void _connect(const std::string& name, const std::string& password);
    void _disconnect();
    bool _isJoined() const { return m_isJoined; }

    // Both do nothing while the player isn't in the room; he enters it with his latest status.
    void _setStatus(const JabberStatus& status);
    void _sendMessage(const std::string& text);

    void poll();

    Signal<> _disconnected;                       // also when it never came about, or the room is full
    Signal<const RoomOccupantVO&> _occupantSeen;  // he came, the player too, or does something else now
    Signal<const std::string&> _occupantLeft;
    Signal<const GroupMessageVO&> _groupMessageReceived;  // the player's own too

private:
    struct Line;
    void closed();

    const std::string m_server;
    JabberStatus m_status;
    bool m_isJoined = false;
    std::unique_ptr<Line> m_line;
    std::vector<std::unique_ptr<Line>> m_givenUp;
};

}  // namespace qor
