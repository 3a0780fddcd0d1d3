#pragma once

#include "campaign/maps.h"
#include "messages/messages.h"

namespace qor {

// A player who wants to join a game.
struct InitialProfileVO : OrderedRecord {
    InitialProfileVO(std::string name = "", int framesPerSecond = 0);
    void serialize(Fields& fields) override;

    std::string _gameProfileName;
    std::vector<std::string> _possibleColors;  // the player gets the first one that is free
    int _myFrameRate;                          // frames per second
};
struct JoinGameStructure : OrderedRecord {
    void serialize(Fields& fields) override;

    std::string _gameId;
    std::shared_ptr<InitialProfileVO> _profile;
};

// A player of a multiplayer game.
struct PlayerItemVO : OrderedRecord {
    void serialize(Fields& fields) override;

    std::string _gameProfileName;  // also the player's id in the game's room
    std::string _color, _position;
    bool _ready = false;
    int _gameFps = 0;  // frames per second
};

// A multiplayer game. Only the host changes it, and sends it to the other players after each change.
struct GameModel : amf::Record {
    void write(amf::Output& out) const override;
    void read(amf::Input& in) override;  // throws DataError if the map or a player is invalid
    amf::Bytes packed() const;           // compressed
    static std::shared_ptr<GameModel> unpacked(const amf::Bytes& packed);

    std::string _hostName, _gameId, _matchName;
    std::shared_ptr<const MapVO> _map;                    // one of `multiplayerMaps`
    std::vector<std::shared_ptr<PlayerItemVO>> _players;  // the first one is the host

    PlayerItemVO* player(const std::string& name) const;  // null if not found
    // Assigns a free colour and position to the player. Returns false if there is none.
    bool _addPlayer(const InitialProfileVO& profile);
    // Applies a player's request to become ready or to change colour. Ignores a colour that isn't free.
    // Returns false if nothing changes.
    bool _reflectChangedPlayerItem(const PlayerItemVO& wished);
    bool _canBeFought() const;      // has two players, and a map other than RandomMap
    int _getGameFrameRate() const;  // the lowest of the players' frame rates
    LobbyGameItemVO _getLobbyGameItemVO() const;

private:
    // Returns false if the colour or position doesn't exist, or another player has the same name, colour or
    // position.
    bool isValid(const PlayerItemVO& player) const;
};

// A player's progress from the set-up to the battle.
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
