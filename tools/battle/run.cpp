/*
 * Drives a battle engine with a clock that moves only when told to. A setup for a campaign level
 * or for a duel on a map goes into the engine, and every tick() then moves time, timers and world
 * forward by one step. The engine reports losses and messages back through the notifier callbacks,
 * which settle the result and pass messages on to the scripted players. Those players are created
 * by seat() and act through the engine's dispatcher.
 */
#include "tools/battle/run.h"

#include "campaign/maps.h"
#include "lockstep/plan.h"
#include "tools/battle/orders.h"
#include "tools/program.h"
#include "world/upgrades/effects.h"

namespace qor {
namespace {

constexpr int FRAME = 50;  // milliseconds: long enough for each frame to confirm the orders of the last

// Runs before the engine is constructed, so the frame rate is already set when the setup is made.
BattleEngine::Setup prepare(const std::string& level, const std::string& difficulty, int framesPerSecond) {
    GameConfig::_setFrameRate(framesPerSecond);
    if (difficulty == BattleRun::DUEL) return duelOn(numberOf(level), {"Left", "Right"});
    return setupOf(findLevel(level, difficulty), "Player1");
}

}  // namespace

BattleEngine::Setup duelOn(int mapId, const std::array<std::string, 2>& names) {
    const std::shared_ptr<MapVO> map = _getMapVOById(mapId);
    if (!map) throw ArgumentError("there is no map " + std::to_string(mapId));
    BattleEngine::Setup setup{map->_urlMapDef, {}, {}};
    for (int side = 0; side < 2; ++side)
        setup.players.push_back({{names[side], side == 0 ? "3" : "1", side}, {}});
    return setup;
}

BattleRun::BattleRun(const std::string& level, const std::string& difficulty, int framesPerSecond,
                     IBattleView& view)
    : BattleRun(prepare(level, difficulty, framesPerSecond), view) {
    m_isDuel = difficulty == DUEL;
    // In a duel, `level` is a map number, so the level lookup must be skipped.
    m_sendsUnits = m_isDuel || findLevel(level, difficulty).difficulty.humanSettings->unitsInGui;
}

BattleRun::BattleRun(BattleEngine::Setup setup, IBattleView& view)
    : m_engine(std::make_unique<BattleEngine>(std::move(setup),
                                              std::make_unique<LocalSynchronizationModule>(m_timers),
                                              Dispatcher::SINGLEPLAYER, view, *this)) {
    world()._aborted.add(*this, &BattleRun::stopped);
}

void BattleRun::tick() {
    // The timers read this clock, so it has to move before they run.
    m_clock.advance(FRAME);
    m_timers.frame();
    world()._tickWorld();
}

std::vector<std::unique_ptr<ScriptedPlayer>> BattleRun::seat(const std::string& name, int seed,
                                                             const std::string& against) {
    std::vector<std::unique_ptr<ScriptedPlayer>> players;
    const auto sit = [&](const std::string& itsName, int itsSeed, Player& side, Player& enemy) {
        players.push_back(
            std::make_unique<ScriptedPlayer>(itsName, itsSeed, side, enemy, m_engine->_getDispatcher()));
        if (m_sendsUnits) players.back()->attacksFrom = players.back()->usuallyAttacksFrom();
        players.back()->buysAnything = !m_isDuel;
        m_notified.add(*players.back(), &ScriptedPlayer::notified);
    };
    sit(name, seed, human(), opponent());
    // Flipping the lowest bit gives the second player another seed: 6 becomes 7, and 7 becomes 6.
    if (m_isDuel) sit(against.empty() ? name : against, seed ^ 1, opponent(), human());
    return players;
}

std::string BattleRun::order(const std::string& words) {
    return giveOrder(words, human(), m_engine->_getDispatcher());
}

void BattleRun::_playerLost(Player& loser) {
    // The first loss decides; a later report about the other side changes nothing.
    if (m_result == RUNNING) m_result = &loser == &human() ? LOST : WON;
}

void BattleRun::_notifyPlayer(const std::string& ownerName, const UserNotificationSettings& message) {
    const bool own = ownerName == human()._getOwner()._getName();
    if (own ? message.toOwner : message.toOponents) _said(message.messageText);
    // Scripted players get every message, because ScriptedPlayer::notified filters for its own
    // side.
    m_notified(ownerName, message);
}

void BattleRun::stopped(const std::string& reason) {
    _said("The battle was aborted: " + reason);
    m_result = STOPPED;
}

}  // namespace qor
