#pragma once

#include <set>

#include "online/game/member.h"

namespace qor {

// Whose game it is: he lets the others in, tells them how it stands, and starts it.
class GameHost : public GameMember {
public:
    GameHost(Multiplayer& all, std::shared_ptr<GameModel> game, const std::string& matchName);
    void detach() override;

    void _changeMap(const std::shared_ptr<const MapVO>& map) override;
    void _startGame() override;
    void _battleReady() override;
    std::unique_ptr<ISynchronizationModule> _synchronizationModule() override;

private:
    void created(const Answer<CreateGameResponse>& answer);
    void entered() override;
    void published(const Answer<PublishLobbyGameResponse>& answer);

    void added(const std::string& client) override;
    void removed(const std::string& client) override;
    void disconnected() override { leave(SERVER_AWAY, SERVER_AWAY_TEXT); }
    void hear(const std::string& sender, const std::string& method, const amf::Bytes& payload) override;

    void letIn(const std::string& client, const InitialProfileVO& profile);
    void playersChanged();
    void tellState(StateItemVO::State state);
    void tellGame();
    void tellLobby();
    void notice(const std::string& toHimself, const std::string& toOthers);
    void unlist();
    void launch();
    void prepared(const std::string& player);

    bool m_isListed = false;
    int m_keepAlive = -1, m_countdown = -1;
    std::set<std::string> m_visitors;  // who may ask to join, once
    std::set<std::string> m_prepared;  // whose battles are
};

}  // namespace qor
