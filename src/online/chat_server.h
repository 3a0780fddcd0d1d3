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
    std::string _show;  // the player's JabberStatus::_show
};

struct GroupMessageVO {
    std::string _nickname, _message;
    double _time;        // ms since 1970
    bool _isNew = true;  // false if the message was sent before this player entered the room
};

// A player's activity. `_show` has one of XMPP's standard values, `_text` our own.
struct JabberStatus {
    std::string _show, _text;
};
inline const JabberStatus AVAILABLE, IN_BATTLE{"dnd", "inBattle"}, HOSTING_GAME{"away", "hosting"};

// Connects to the XMPP chat server and enters the lobby's room. No function blocks.
class JabberServerProxy {
public:
    // `server` is the address of the game's server, as for Network.
    explicit JabberServerProxy(const std::string& server);
    ~JabberServerProxy();

    void _connect(const std::string& name, const std::string& password);
    void _disconnect();
    bool _isJoined() const { return m_isJoined; }

    void _setStatus(const JabberStatus& status);  // may be called before entering the room
    void _sendMessage(const std::string& text);   // does nothing unless the player is in the room

    void poll();  // emits the signals; call once a frame

    Signal<> _disconnected;  // also if the login fails or the room is full
    // Emitted when a player enters the room or changes status. Also emitted for the local player.
    Signal<const RoomOccupantVO&> _occupantSeen;
    Signal<const std::string&> _occupantLeft;
    Signal<const GroupMessageVO&> _groupMessageReceived;  // also this player's own messages

private:
    struct Session;
    void closed();

    const std::string m_server;
    JabberStatus m_status;
    bool m_isJoined = false;
    std::unique_ptr<Session> m_session;
    std::vector<std::unique_ptr<Session>> m_aborted;  // closed sessions whose threads are still running
};

}  // namespace qor
