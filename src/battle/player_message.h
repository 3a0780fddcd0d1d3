#pragma once

#include "base/log.h"
#include "battle/gui.h"

namespace qor {

// One kind of message between the players of a battle. Whatever on the screen has one says it to the other
// player and hears it from him:
//
//     PlayerMessage<ChatMessageStructure> m_chat{gui, GameMessage::CHAT_MESSAGE};
//
// The record is all that travels, and refuses what can't be.
template <class Record>
class PlayerMessage : public Listener {
public:
    PlayerMessage(BattleGui& gui, const char* method) : m_gui(gui), m_method(method) {
        gui.room._messages(method).add(*this, &PlayerMessage::receive);
    }

    void _send(const Record& said) { m_gui.room._broadcast(m_method, amf::toBytes(said)); }
    Signal<const Record&> _received;

private:
    // Others may look into the room.
    void receive(const std::string& sender, const std::string& method, const amf::Bytes& payload) {
        if (sender != m_gui.opponent._getOwner()._getName()) return;
        try {
            _received(*amf::fromBytes<Record>(payload));
        } catch (const DataError& error) {
            Logger("battle.PlayerMessage").warn("{0} of {1} refused: {2}", method, sender, error.what());
        }
    }

    BattleGui& m_gui;
    const char* const m_method;
};

}  // namespace qor
