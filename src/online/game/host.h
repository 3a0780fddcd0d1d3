#pragma once

#include <set>

#include "online/game/member.h"

namespace qor {

// Lets other players join the host's game, sends them every change, and starts the battle.
class GameHost : public GameMember {
public:
    GameHost(Multiplayer& multiplayer, std::shared_ptr<GameModel> game, const std::string& matchName);
    void detach() override;

    void _changeMap(const std::shared_ptr<const MapVO>& map) override;
    void _startGame() override;
    void _battleReady() override;
    std::unique_ptr<ISynchronizationModule> _synchronizationModule() override;

private:
    void created(const ServiceResult<CreateGameResponse>& result);
    void entered() override;
    void published(const ServiceResult<PublishLobbyGameResponse>& result);

    void added(const std::string& client) override;
    void removed(const std::string& client) override;
    void disconnected() override { leave(SERVER_AWAY, SERVER_AWAY_TEXT); }
    void received(const std::string& sender, const std::string& method, const amf::Bytes& payload) override;

    void addPlayer(const std::string& client, const InitialProfileVO& profile);
    void playersChanged();
    void sendState(StateItemVO::State state);
    void sendGame();
    void updateLobby();
    void notify(const std::string& ownText, const std::string& othersText);
    void unlist();
    void startLoading();
    void prepared(const std::string& player);

    bool m_isListed = false;                 // registered in the server's lobby
    int m_keepAlive = -1, m_countdown = -1;  // timer ids
    std::set<std::string> m_mayJoin;         // room members who haven't asked to join the game yet
    std::set<std::string> m_prepared;        // players who have loaded the battle
};

}  // namespace qor
