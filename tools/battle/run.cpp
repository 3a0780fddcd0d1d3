#include "tools/battle/run.h"

#include "tools/battle/orders.h"
#include "world/upgrades/effects.h"

namespace qor {
namespace {

constexpr int ATTACK_FROM = 9000;  // first a base that holds
constexpr int FRAME = 50;  // milliseconds: long enough for each frame to confirm the orders of the last

}  // namespace

BattleRun::BattleRun(const std::string& level, const std::string& difficulty, int framesPerSecond,
                     IBattleView& view)
    : m_level(findLevel(level, difficulty)) {
    GameConfig::_setFrameRate(framesPerSecond);
    m_engine = std::make_unique<BattleEngine>(setupOf(m_level, "Player1"),
                                              std::make_unique<LocalSynchronizationModule>(m_timers),
                                              Dispatcher::SINGLEPLAYER, view, *this);
    world()._aborted.add(*this, &BattleRun::stopped);
}

void BattleRun::tick() {
    m_clock.advance(FRAME);
    m_timers.frame();
    world()._tickWorld();
}

std::unique_ptr<ScriptedPlayer> BattleRun::seat(const std::string& player, int seed) {
    auto seated =
        std::make_unique<ScriptedPlayer>(player, seed, human(), computer(), m_engine->_getDispatcher());
    if (m_level.difficulty.humanSettings->unitsInGui) seated->attacksFrom = ATTACK_FROM;
    _said.add(*seated, &ScriptedPlayer::said);
    return seated;
}

std::string BattleRun::order(const std::string& words) {
    return giveOrder(words, human(), m_engine->_getDispatcher());
}

void BattleRun::_playerLost(Player& loser) {
    if (m_result == RUNNING) m_result = &loser == &human() ? LOST : WON;
}

void BattleRun::_notifyPlayer(const std::string& ownerName, const UserNotificationSettings& message) {
    const bool own = ownerName == human()._getOwner()._getName();
    if (own ? message.toOwner : message.toOponents) _said(message.messageText);
}

void BattleRun::stopped(const std::string& reason) {
    _said("The battle was aborted: " + reason);
    m_result = STOPPED;
}

}  // namespace qor
