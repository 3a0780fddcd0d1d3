/*
 * Holds the state of a multiplayer game, its rules for players, colours and positions, and the
 * form in which it travels between players. The ordered records use one serialize() for both
 * reading and writing, so the order of the calls is the format, and unused values must keep their
 * place in it. GameModel has a separate write() and read(), which must match each other. Whatever
 * enters the player list through read() or _addPlayer() has passed isValid(), and this keeps
 * names, colours and positions unique. registerGameAliases() must run before these types are
 * exchanged.
 */
#include "online/game/model.h"

#include <algorithm>
#include <random>

#include "base/amf/compression.h"
#include "base/colors.h"
#include "campaign/levels.h"
#include "messages/chat_message.h"

namespace qor {
namespace {

constexpr int MIN_FRAME_RATE = 24, MAX_FRAME_RATE = 60;  // frames per second

// Reads and ignores a player's avatar, or writes that there is none, because the game downloads avatars from
// the server.
void skipAvatar(Fields& fields) {
    // When writing, these initial values go out as they are: an empty id and no avatar. When
    // reading, they are overwritten, and an avatar that follows is read only to get past its
    // bytes.
    std::string id;
    bool hasAvatar = false;
    std::shared_ptr<amf::ByteArray> avatar;
    fields(id, hasAvatar);
    if (hasAvatar) fields(avatar);
}

}  // namespace

// The order of the colours is a preference: the first player of an empty game becomes blue, and a
// second one with the same list becomes red.
InitialProfileVO::InitialProfileVO(std::string name, int framesPerSecond)
    : _gameProfileName(std::move(name)),
      _possibleColors{std::string(ColorDefinition::BLUE), std::string(ColorDefinition::RED)},
      _myFrameRate(framesPerSecond) {}

void InitialProfileVO::serialize(Fields& fields) {
    fields(_gameProfileName);
    skipAvatar(fields);
    fields(_possibleColors, _myFrameRate);
}

void JoinGameStructure::serialize(Fields& fields) {
    std::string password;  // unused
    fields(_gameId);
    fields.required(_profile);
    fields(password);
}

void PlayerItemVO::serialize(Fields& fields) {
    // The version and the team only keep their place in the format: they are written as 0 and
    // ignored when read.
    int version = 0, team = 0;
    fields(version, _gameProfileName);
    skipAvatar(fields);
    fields(_color, _position, team, _ready);
    // Skip three lists: possible colours, free colours and free positions. Only the host needs them.
    for (int list = 0; list < 3; ++list) {
        // When writing, the count stays 0, so an empty list goes out and the loop body doesn't
        // run. When reading, the count is replaced, and that many strings are consumed, so that
        // the frame rate is then read from the right place.
        int count = 0;
        std::string item;
        for (fields(count); count > 0; --count) fields(item);
    }
    fields(_gameFps);
}

// Unlike the ordered records, this one gives its members by name, so these strings are part of the
// format.
void StateItemVO::members(amf::Members& members) {
    members("_profileName", _profileName);
    members("_gameState", _gameState);
}

void GameModel::write(amf::Output& out) const {
    out.writeObject(_map);
    for (const std::string_view text : {_hostName, _gameId, _matchName}) out.writeText(text);
    out.writeText("");  // the password, unused
    out.writeText("");  // the server, unused
    out.writeObjects(_players);
}

void GameModel::read(amf::Input& in) {
    // Use only the map's id: a modified program could name any file in the other fields.
    _map = _getMapVOById(in.readObject<MapVO>()->_id);
    // The maps are compared as pointers, so _map must be the very object in the list. This refuses
    // unknown ids as well as maps that aren't for multiplayer games.
    if (!std::ranges::count(multiplayerMaps(), _map)) throw DataError("the game's map is unknown");
    _hostName = in.readText();
    _gameId = in.readText();
    _matchName = in.readText();
    // Skips the two unused texts that write() puts before the players.
    in.readText();
    in.readText();
    // Each player is checked against those already accepted, so of two players with the same
    // colour the second one is refused. isValid() also needs _map, which is why the map is read
    // first. If this throws, the model is left partly filled; unpacked() then returns no model.
    _players.clear();
    for (auto& player : in.readObjects<PlayerItemVO>()) {
        if (!isValid(*player))
            throw DataError("invalid name, colour or position of " + player->_gameProfileName);
        _players.push_back(std::move(player));
    }
}

amf::Bytes GameModel::packed() const { return amf::compress(amf::toBytes(*this)); }

std::shared_ptr<GameModel> GameModel::unpacked(const amf::Bytes& packed) {
    return amf::fromBytes<GameModel>(amf::decompress(packed, amf::MAX_PEER_DATA));
}

// The result points into _players, so use it only while that entry stays in the list.
PlayerItemVO* GameModel::player(const std::string& name) const {
    const auto found = std::ranges::find(_players, name, &PlayerItemVO::_gameProfileName);
    return found == _players.end() ? nullptr : found->get();
}

bool GameModel::isValid(const PlayerItemVO& player) const {
    return std::ranges::count(ColorDefinition::_getAllColors(), player._color) &&
           std::ranges::count(_map->_positions, player._position) &&
           std::ranges::none_of(_players, [&](const auto& other) {
               // Skipping the player itself lets the same check serve both a new player and one
               // who is already in the list and has been changed.
               return other.get() != &player &&
                      (other->_gameProfileName == player._gameProfileName || other->_color == player._color ||
                       other->_position == player._position);
           });
}

// Colours are tried in the player's order, and for each one the positions in random order. If the
// host is blue, all blue combinations fail, and the player gets red with the first free position.
// A name that is already taken makes every combination fail, so this also refuses a second player
// of the same name.
bool GameModel::_addPlayer(const InitialProfileVO& profile) {
    const auto player = std::make_shared<PlayerItemVO>();
    player->_gameProfileName = profile._gameProfileName;
    player->_gameFps = profile._myFrameRate;
    // Shuffle a copy, because the map is shared and its order of positions matters to planOf().
    std::vector<std::string> positions = _map->_positions;
    std::ranges::shuffle(positions, std::random_device());
    for (const std::string& color : profile._possibleColors)
        for (const std::string& position : positions) {
            player->_color = color;
            player->_position = position;
            if (!isValid(*player)) continue;
            _players.push_back(player);
            return true;
        }
    return false;
}

// The player must already be in the game, as the pointer isn't checked. Only the readiness and the
// colour are taken from the request; a different position or frame rate has no effect.
bool GameModel::_reflectChangedPlayerItem(const PlayerItemVO& wished) {
    PlayerItemVO& changed = *player(wished._gameProfileName);
    // This must be a copy: `changed` refers to the entry that is modified below.
    const PlayerItemVO before = changed;
    changed._ready = wished._ready;
    changed._color = wished._color;
    // Only the colour is undone. If a red player asks for the host's blue and to be ready, the
    // player stays red, becomes ready, and the result is true.
    if (!isValid(changed)) changed._color = before._color;
    return changed._ready != before._ready || changed._color != before._color;
}

bool GameModel::_canBeFought() const { return _players.size() == 2 && _map->_id != RandomMap::ID; }

// Ignores frame rates below the minimum, which only a modified program sends.
int GameModel::_getGameFrameRate() const {
    // Starting at the maximum also caps the result: rates of 50 and 75 give 50, while 10 and 75
    // give 60, because 10 is ignored and 75 is above the cap.
    int slowest = MAX_FRAME_RATE;
    for (const auto& player : _players)
        if (player->_gameFps >= MIN_FRAME_RATE) slowest = std::min(slowest, player->_gameFps);
    return slowest;
}

LobbyGameItemVO GameModel::_getLobbyGameItemVO() const {
    LobbyGameItemVO item;
    item.GameId = _gameId;
    item.Host = _hostName;
    item.MapId = _map->_id;
    item.MatchName = _matchName;
    item.PlayersCount = static_cast<int>(_players.size());
    item.IsPublished = true;
    return item;
}

void registerGameAliases() {
    registerLevelAliases();  // for the map that a GameModel contains
    const std::string package = "com.zarvin.qor.app.";
    amf::Aliases& all = amf::aliases();
    // GameModel is registered with its full name, because its name in messages differs from that
    // of the C++ type. These names are part of the format, so renaming one breaks the exchange
    // with other players.
    all.add<GameModel>(package + "main.model.vo.GameModelVO", "GameModelVO");
    all.addAll<PlayerItemVO>(package + "main.model.vo.");
    all.addAll<InitialProfileVO>(package + "menu.model.vo.");
    all.addAll<StateItemVO>(package + "common.model.login.vo.");
    all.addAll<JoinGameStructure, ChatMessageStructure>(package + "main.services.structures.");
}

}  // namespace qor
