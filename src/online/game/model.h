#pragma once

#include "campaign/maps.h"
#include "messages/messages.h"

namespace qor {

// Who wants to take part.
struct InitialProfileVO : OrderedRecord {
    InitialProfileVO(std::string name = "", int framesPerSecond = 0);
    void serialize(Fields& fields) override;

    std::string _gameProfileName;
    std::vector<std::string> _possibleColors;  // his is the first that nobody has
    int _myFrameRate;                          // that his device shows
};
struct JoinGameStructure : OrderedRecord {
    void serialize(Fields& fields) override;

    std::string _gameId;
    std::shared_ptr<InitialProfileVO> _profile;
};

// A player, as all in the game see him.
struct PlayerItemVO : OrderedRecord {
    void serialize(Fields& fields) override;

    std::string _gameProfileName;  // by which the game's room knows him too
    std::string _color, _position;
    bool _ready = false;
    int _gameFps = 0;  // frames a second that his device shows
};

// The game that is being set up or fought. Its host decides about it, and tells the others after each change.
struct GameModel : amf::Record {
    void write(amf::Output& out) const override;
    void read(amf::Input& in) override;  // refuses players and maps that can't be
    amf::Bytes packed() const;           // as the others get it
    static std::shared_ptr<GameModel> unpacked(const amf::Bytes& packed);

    std::string _hostName, _gameId, _matchName;
    std::shared_ptr<const MapVO> _map;                    // one of `multiplayerMaps`
    std::vector<std::shared_ptr<PlayerItemVO>> _players;  // the host first; so the battle numbers its sides

    PlayerItemVO* player(const std::string& name) const;  // none: he doesn't take part
    // Gives him a colour and a place of his own. False: the game is full.
    bool _addPlayer(const InitialProfileVO& profile);
    // He is ready, or wants another colour. False: nothing has changed.
    bool _reflectChangedPlayerItem(const PlayerItemVO& wished);
    bool _canBeFought() const;      // by two, on a map that has been drawn
    int _getGameFrameRate() const;  // of the slowest device
    LobbyGameItemVO _getLobbyGameItemVO() const;

private:
    bool fits(const PlayerItemVO& player) const;  // beside the others who are in it
};

// How far a player is on his way into the battle.
struct StateItemVO : amf::NamedRecord {
    enum State { UNDEFINED, PREPARE, LOADING, WAITING, START };
    StateItemVO(std::string player = "", State state = UNDEFINED)
        : _profileName(std::move(player)), _gameState(state) {}
    void members(amf::Members& members) override;

    std::string _profileName;
    int _gameState;
};

void registerGameAliases();

}  // namespace qor
