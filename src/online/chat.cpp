#include "online/chat.h"

#include <algorithm>

#include "base/texts.h"

namespace qor {

JabberRoomModel::JabberRoomModel(JabberServerProxy& server) : m_server(server) {
    server._occupantSeen.add(*this, &JabberRoomModel::seen);
    server._occupantLeft.add(*this, &JabberRoomModel::left);
    server._groupMessageReceived.add(*this, &JabberRoomModel::received);
    server._disconnected.add(*this, &JabberRoomModel::disconnected);
}

void JabberRoomModel::_join(const std::string& name, const std::string& password) {
    m_messages.clear();
    m_server._connect(name, password);
}

void JabberRoomModel::_leave() {
    m_messages.clear();
    m_server._disconnect();
}

bool JabberRoomModel::_sendMessage(const std::string& text) {
    if (_isNullOrEmpty(text)) return false;
    if (_connected())
        m_server._sendMessage(text);
    else
        _disconnected();
    return _connected();
}

void JabberRoomModel::seen(const RoomOccupantVO& occupant) {
    const auto known = std::ranges::find(m_occupants, occupant._displayName, &RoomOccupantVO::_displayName);
    if (known == m_occupants.end()) {
        m_occupants.push_back(occupant);
        _userJoined(occupant._displayName);
    } else {
        known->_show = occupant._show;
    }
    _occupantsChanged();
}

void JabberRoomModel::left(const std::string& nickname) {
    std::erase_if(m_occupants, [&](const auto& occupant) { return occupant._displayName == nickname; });
    _userLeft(nickname);
    _occupantsChanged();
}

void JabberRoomModel::received(const GroupMessageVO& message) {
    if (m_messages.size() == LONGEST_HISTORY) m_messages.pop_front();
    GroupMessageVO kept = message;
    kept._message = singleLine(std::move(kept._message), LONGEST_MESSAGE);  // his program may be another one
    m_messages.push_back(kept);
    _groupMessage(kept);
}

void JabberRoomModel::disconnected() {
    m_occupants.clear();
    _occupantsChanged();
    _disconnected();
}

}  // namespace qor
