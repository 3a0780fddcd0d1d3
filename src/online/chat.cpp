/*
 * Mirrors a chat room: the server's signals update the occupants and the message history, and this
 * model's own signals then tell its listeners. Only addMessage fills the history; _sendMessage
 * just hands the text to the server.
 */
#include "online/chat.h"

#include <algorithm>

#include "base/texts.h"

namespace qor {

JabberRoomModel::JabberRoomModel(JabberServerProxy& server) : m_server(server) {
    server._occupantSeen.add(*this, &JabberRoomModel::updateOccupant);
    server._occupantLeft.add(*this, &JabberRoomModel::removeOccupant);
    server._groupMessageReceived.add(*this, &JabberRoomModel::addMessage);
    server._disconnected.add(*this, &JabberRoomModel::disconnected);
}

void JabberRoomModel::_join(const std::string& name, const std::string& password) {
    // Removes what is left from an earlier visit, since a lost connection doesn't clear the
    // history.
    m_messages.clear();
    m_server._connect(name, password);
}

void JabberRoomModel::_leave() {
    m_messages.clear();
    m_server._disconnect();
}

// Empty text is ignored without a signal. The connection is checked again at the end, so the
// result is also false if it was lost while sending.
bool JabberRoomModel::_sendMessage(const std::string& text) {
    if (_isNullOrEmpty(text)) return false;
    if (_connected())
        m_server._sendMessage(text);
    else
        _disconnected();
    return _connected();
}

void JabberRoomModel::updateOccupant(const RoomOccupantVO& occupant) {
    // The display name identifies an occupant. If it is already listed, only its _show changes and
    // _userJoined isn't emitted again.
    const auto known = std::ranges::find(m_occupants, occupant._displayName, &RoomOccupantVO::_displayName);
    if (known == m_occupants.end()) {
        m_occupants.push_back(occupant);
        _userJoined(occupant._displayName);
    } else {
        known->_show = occupant._show;
    }
    _occupantsChanged();
}

void JabberRoomModel::removeOccupant(const std::string& nickname) {
    std::erase_if(m_occupants, [&](const auto& occupant) { return occupant._displayName == nickname; });
    _userLeft(nickname);
    _occupantsChanged();
}

void JabberRoomModel::addMessage(const GroupMessageVO& message) {
    // Making room first keeps the history within MAX_HISTORY.
    if (m_messages.size() == MAX_HISTORY) m_messages.pop_front();
    GroupMessageVO checked = message;  // modified programs can send longer messages
    checked._message = singleLine(std::move(checked._message), MAX_MESSAGE_LENGTH);
    // The history and the listeners get the same shortened text.
    m_messages.push_back(checked);
    _groupMessage(checked);
}

void JabberRoomModel::disconnected() {
    // Everyone is removed at once, without a _userLeft for each occupant.
    m_occupants.clear();
    _occupantsChanged();
    _disconnected();
}

}  // namespace qor
