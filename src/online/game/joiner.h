#pragma once

#include "online/game/member.h"

namespace qor {

// Who plays in another's game. He takes it as its host tells it, and believes nobody else about it.
class GameJoiner : public GameMember {
public:
    GameJoiner(Multiplayer& all, std::shared_ptr<GameModel> game, const LobbyGameItemVO& chosen);

    void _makeReady() override;
    void _battleReady() override;
    std::unique_ptr<ISynchronizationModule> _synchronizationModule() override;

private:
    void added(const std::string& client) override;
    void removed(const std::string& client) override;
    void disconnected() override;
    void hear(const std::string& sender, const std::string& method, const amf::Bytes& payload) override;

    void askToJoin(const std::string& hostsData);
    void update(const GameModel& game);
    void startCountdown();
    void follow(int state);

    bool m_isReady = false;     // to begin: nobody else says that for him
    bool m_isPrepared = false;  // his battle, until he is called to fight
};

}  // namespace qor
