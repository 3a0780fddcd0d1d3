/*
 * Declares the lobby chat's model, which holds a list of occupants and a list of messages and
 * reports changes through signals, while the connection belongs to a JabberServerProxy that must
 * outlive the model.
 */
#pragma once

#include <deque>

#include "online/chat_server.h"

namespace qor {

// The lobby's chat room.
class JabberRoomModel : public Listener {
public:
    static constexpr size_t MAX_HISTORY = 200;        // messages
    static constexpr int MAX_MESSAGE_LENGTH = 10000;  // bytes

    explicit JabberRoomModel(JabberServerProxy& server);

    void _join(const std::string& name, const std::string& password);
    void _leave();  // also clears `_messages()`
    // Stays false during the login, until the server has reported this player's own presence in
    // the room.
    bool _connected() const { return m_server._isJoined(); }
    bool _sendMessage(const std::string& text);

    // Both getters return references to the live containers, so copy whatever must survive a later
    // change.
    const std::vector<RoomOccupantVO>& _roomOccupants() const { return m_occupants; }
    const std::deque<GroupMessageVO>& _messages() const { return m_messages; }  // the oldest first

    Signal<> _disconnected;
    Signal<> _occupantsChanged;
    Signal<const std::string&> _userJoined, _userLeft;
    Signal<const GroupMessageVO&> _groupMessage;

private:
    void updateOccupant(const RoomOccupantVO& occupant);
    void removeOccupant(const std::string& nickname);
    void addMessage(const GroupMessageVO& message);
    void disconnected();

    JabberServerProxy& m_server;
    std::vector<RoomOccupantVO> m_occupants;
    std::deque<GroupMessageVO> m_messages;
};

}  // namespace qor
