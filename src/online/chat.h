#pragma once

#include <deque>

#include "online/chat_server.h"

namespace qor {

// The room in which all players of the lobby talk, as long as they are logged in.
class JabberRoomModel : public Listener {
public:
    static constexpr size_t LONGEST_HISTORY = 200;
    static constexpr int LONGEST_MESSAGE = 10000;

    explicit JabberRoomModel(JabberServerProxy& server);

    void _join(const std::string& name, const std::string& password);
    void _leave();  // and forgets what was said
    bool _connected() const { return m_server._isJoined(); }
    // False: it wasn't sent, and the player keeps his words.
    bool _sendMessage(const std::string& text);

    const std::vector<RoomOccupantVO>& _roomOccupants() const { return m_occupants; }
    const std::deque<GroupMessageVO>& _messages() const { return m_messages; }  // the newest last

    Signal<> _disconnected;
    Signal<> _occupantsChanged;
    Signal<const std::string&> _userJoined, _userLeft;
    Signal<const GroupMessageVO&> _groupMessage;

private:
    void seen(const RoomOccupantVO& occupant);
    void left(const std::string& nickname);
    void received(const GroupMessageVO& message);
    void disconnected();

    JabberServerProxy& m_server;
    std::vector<RoomOccupantVO> m_occupants;
    std::deque<GroupMessageVO> m_messages;
};

}  // namespace qor
