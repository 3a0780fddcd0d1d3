#include "online/game/model.h"

#include <algorithm>
#include <random>

#include "base/colors.h"
#include "messages/chat_message.h"

namespace qor {
namespace {

constexpr std::string_view COLORS[] = {ColorDefinition::BLUE, ColorDefinition::RED};
constexpr int SLOWEST = 24, FASTEST = 60;  // frames a second

}  // namespace

void PlayerItemVO::own(Fields& fields) { fields(_gameProfileName, _color, _position, _ready, _gameFps); }

void GameModel::write(amf::Output& out) const {
    out.writeInt(_map->_id);
    out.writeText(_hostName);
    out.writeText(_gameId);
    out.writeText(_matchName);
    out.writeObjects(_players);
}

void GameModel::read(amf::Input& in) {
    _map = _getMapVOById(in.readInt());
    if (!std::ranges::count(multiplayerMaps(), _map)) throw DataError("a game on an unknown map");
    _hostName = in.readText();
    _gameId = in.readText();
    _matchName = in.readText();
    _players.clear();
    for (auto& player : in.readObjects<PlayerItemVO>()) {
        if (!fits(*player))
            throw DataError("a game in which there is no place for " + player->_gameProfileName);
        _players.push_back(std::move(player));
    }
}

PlayerItemVO* GameModel::player(const std::string& name) const {
    const auto found = std::ranges::find(_players, name, &PlayerItemVO::_gameProfileName);
    return found == _players.end() ? nullptr : found->get();
}

bool GameModel::fits(const PlayerItemVO& player) const {
    return std::ranges::count(ColorDefinition::_getAllColors(), player._color) &&
           std::ranges::count(_map->_positions, player._position) &&
           std::ranges::none_of(_players, [&](const auto& other) {
               return other->_gameProfileName == player._gameProfileName || other->_color == player._color ||
                      other->_position == player._position;
           });
}

bool GameModel::_addPlayer(const std::string& name, int framesPerSecond) {
    const auto player = std::make_shared<PlayerItemVO>();
    player->_gameProfileName = name;
    player->_gameFps = framesPerSecond;
    std::vector<std::string> positions = _map->_positions;
    std::ranges::shuffle(positions, std::random_device());
    for (const std::string_view color : COLORS)
        for (const std::string& position : positions) {
            player->_color = color;
            player->_position = position;
            if (!fits(*player)) continue;
            _players.push_back(player);
            return true;
        }
    return false;
}

bool GameModel::_canBeFought() const { return _players.size() == 2 && _map->_id != RandomMap::ID; }

// No device is as slow as somebody may say.
int GameModel::_getGameFrameRate() const {
    int slowest = FASTEST;
    for (const auto& player : _players)
        if (player->_gameFps >= SLOWEST) slowest = std::min(slowest, player->_gameFps);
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
    amf::aliases().addAll<ChatMessageStructure>("com.zarvin.qor.app.main.services.structures.");
    amf::aliases().add<GameModel>("com.zarvin.qor.app.main.model.vo.GameModelVO", "GameModelVO");
    amf::aliases().add<PlayerItemVO>("com.zarvin.qor.app.main.model.vo.PlayerItemVO", "PlayerItemVO");
}

}  // namespace qor
