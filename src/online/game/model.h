#pragma once

#include "campaign/maps.h"
#include "messages/messages.h"

namespace qor {

// A player, as all in the game see him.
struct PlayerItemVO : OrderedRecord {
    void own(Fields& fields) override;

    std::string _gameProfileName;  // by which the game's room knows him too
    std::string _color, _position;
    bool _ready = false;
    int _gameFps = 0;  // frames a second that his device shows
};

// The game that is being set up or fought. Its host decides about it, and tells the others after each change.
struct GameModel : amf::Record {
    void write(amf::Output& out) const override;
    void read(amf::Input& in) override;  // refuses players and maps that can't be

    std::string _hostName, _gameId, _matchName;
    std::shared_ptr<const MapVO> _map;                    // one of `multiplayerMaps`
    std::vector<std::shared_ptr<PlayerItemVO>> _players;  // the host first; so the battle numbers its sides

    PlayerItemVO* player(const std::string& name) const;  // none: he doesn't take part
    // Gives him a colour and a place of his own. False: the game is full.
    bool _addPlayer(const std::string& name, int framesPerSecond);
    bool _canBeFought() const;      // by two, on a map that has been drawn
    int _getGameFrameRate() const;  // of the slowest device
    LobbyGameItemVO _getLobbyGameItemVO() const;

private:
    bool fits(const PlayerItemVO& player) const;  // beside those who are in it
};

void registerGameAliases();

}  // namespace qor
