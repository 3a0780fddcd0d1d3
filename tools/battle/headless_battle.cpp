/*
 * Runs a complete battle engine without a picture, on a manual clock that moves only when tick()
 * is called. The constructor that takes a level looks up a setup and hands it to the other one,
 * which builds the engine and listens for its abort signal. Orders go in through the dispatcher.
 * The engine reports losses and notifications through the overridden methods, which keep the
 * result and pass the messages on.
 */
#include "tools/battle/headless_battle.h"

#include "campaign/maps.h"
#include "lockstep/plan.h"
#include "tools/battle/orders.h"
#include "tools/program.h"
#include "world/upgrades/effects.h"

namespace qor {
namespace {

// The duration of a frame in milliseconds. Orders of one frame must be confirmed by the next.
constexpr int FRAME = 50;

// Runs as an argument of the delegated constructor, so the frame rate is already set when the
// engine is built.
BattleEngine::Setup prepare(const std::string& level, const std::string& difficulty, int framesPerSecond) {
    GameConfig::_setFrameRate(framesPerSecond);
    if (difficulty == HeadlessBattle::DUEL) return duelSetup(numberOf(level), {"Left", "Right"});
    return setupOf(findLevel(level, difficulty), "Player1");
}

}  // namespace

BattleEngine::Setup duelSetup(int mapId, const std::array<std::string, 2>& names) {
    const std::shared_ptr<MapVO> map = _getMapVOById(mapId);
    if (!map) throw ArgumentError("there is no map " + std::to_string(mapId));
    BattleEngine::Setup setup{map->_urlMapDef, {}, {}};
    for (int side = 0; side < 2; ++side)
        setup.players.push_back({{names[side], side == 0 ? "3" : "1", side}, {}});
    return setup;
}

HeadlessBattle::HeadlessBattle(const std::string& level, const std::string& difficulty, int framesPerSecond,
                               IBattleView& view)
    : HeadlessBattle(prepare(level, difficulty, framesPerSecond), view) {
    m_isDuel = difficulty == DUEL;
    // The duel test must come first: in a duel `level` is the id of a map, which findLevel() would
    // look up as a level.
    m_canBuildUnits = m_isDuel || findLevel(level, difficulty).difficulty.humanSettings->unitsInGui;
}

HeadlessBattle::HeadlessBattle(BattleEngine::Setup setup, IBattleView& view)
    : m_engine(std::make_unique<BattleEngine>(std::move(setup),
                                              std::make_unique<LocalSynchronizationModule>(m_timers),
                                              Dispatcher::SINGLEPLAYER, view, *this)) {
    world()._aborted.add(*this, &HeadlessBattle::stopped);
}

void HeadlessBattle::tick() {
    // The clock moves a full FRAME first, so timers that have come due run before the world takes
    // its step.
    m_clock.advance(FRAME);
    m_timers.runDue();
    world()._tickWorld();
}

std::vector<std::unique_ptr<ScriptedPlayer>> HeadlessBattle::createScriptedPlayers(
    const std::string& name, int seed, const std::string& against) {
    std::vector<std::unique_ptr<ScriptedPlayer>> players;
    const auto addPlayer = [&](const std::string& type, int playerSeed, Player& side, Player& enemy) {
        players.push_back(
            std::make_unique<ScriptedPlayer>(type, playerSeed, side, enemy, m_engine->_getDispatcher()));
        if (m_canBuildUnits) players.back()->firstAttackTick = players.back()->defaultFirstAttackTick();
        players.back()->buysUselessUpgrades = !m_isDuel;
        m_notified.add(*players.back(), &ScriptedPlayer::notified);
    };
    addPlayer(name, seed, human(), opponent());
    // Flipping the lowest bit pairs the seeds: 6 gives human() 6 and opponent() 7, while 7 gives
    // them 7 and 6.
    if (m_isDuel) addPlayer(against.empty() ? name : against, seed ^ 1, opponent(), human());
    return players;
}

std::string HeadlessBattle::order(const std::string& words) {
    return giveOrder(words, human(), m_engine->_getDispatcher());
}

void HeadlessBattle::_playerLost(Player& loser) {
    // Only the first loss counts; a later one can't change a finished battle.
    if (m_result == RUNNING) m_result = &loser == &human() ? LOST : WON;
}

void HeadlessBattle::_notifyPlayer(const std::string& ownerName, const UserNotificationSettings& message) {
    const bool own = ownerName == human()._getOwner()._getName();
    if (own ? message.toOwner : message.toOponents) _said(message.messageText);
    // Scripted players get every notification, even one that isn't shown to the human player.
    m_notified(ownerName, message);
}

void HeadlessBattle::stopped(const std::string& reason) {
    _said("The battle was aborted: " + reason);
    m_result = STOPPED;
}

}  // namespace qor
