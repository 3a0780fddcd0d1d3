#pragma once

#include "online/game/member.h"

namespace qor {

// Asks to join the host's game, and then follows the host's messages.
class GameJoiner : public GameMember {
public:
    GameJoiner(Multiplayer& multiplayer, std::shared_ptr<GameModel> game, const LobbyGameItemVO& chosen);

    void _makeReady() override;
    void _battleReady() override;
    std::unique_ptr<ISynchronizationModule> _synchronizationModule() override;

private:
    void added(const std::string& client) override;
    void removed(const std::string& client) override;
    void disconnected() override;
    void received(const std::string& sender, const std::string& method, const amf::Bytes& payload) override;

    void askToJoin(const std::string& hostsDataHash);
    void update(const GameModel& game);
    void startCountdown();
    void changeState(int state);

    bool m_isReady = false;     // the player has agreed to start; the host's messages can't change this
    bool m_isPrepared = false;  // the battle is loaded and waits for the host to start it
};

}  // namespace qor
