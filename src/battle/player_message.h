#pragma once

#include "base/log.h"
#include "battle/gui.h"

namespace qor {

// Sends records of one type to the opponent of a battle, and emits the records that the opponent sends.
// Invalid records are logged and ignored.
template <class Record>
class PlayerMessage : public Listener {
public:
    PlayerMessage(BattleGui& gui, const char* method) : m_gui(gui), m_method(method) {
        gui.room._messages(method).add(*this, &PlayerMessage::receive);
    }

    void _send(const Record& record) { m_gui.room._broadcast(m_method, amf::toBytes(record)); }
    Signal<const Record&> _received;

private:
    // Ignores players in the server's room who don't take part in the battle.
    void receive(const std::string& sender, const std::string& method, const amf::Bytes& payload) {
        if (sender != m_gui.opponent._getOwner()._getName()) return;
        try {
            _received(*amf::fromBytes<Record>(payload));
        } catch (const DataError& error) {
            Logger("battle.PlayerMessage").warn("ignored {0} from {1}: {2}", method, sender, error.what());
        }
    }

    BattleGui& m_gui;
    const char* const m_method;
};

}  // namespace qor
