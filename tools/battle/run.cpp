#include "tools/battle/run.h"

#include "tools/battle/orders.h"
#include "world/upgrades/effects.h"

namespace qor {
namespace {

constexpr int ATTACK_FROM = 9000;  // first a base that holds
constexpr int FRAME = 50;  // milliseconds: long enough for each frame to confirm the orders of the last

const LevelVO& levelOf(const std::string& id) {
    std::string known;
    for (const CampaignVO& campaign : campaigns())
        for (const auto& level : campaign.levels) {
            if (level->id == id) return *level;
            known += " " + level->id;
        }
    throw ArgumentError("there is no level '" + id + "'; there are" + known);
}

const LevelDificultyVO& difficultyOf(const LevelVO& level, const std::string& id) {
    std::string known;
    for (const auto& difficulty : level.difficulties) {
        if (difficulty->id == id) return *difficulty;
        known += " " + difficulty->id;
    }
    throw ArgumentError(level.id + " has no difficulty '" + id + "'; it has" + known);
}

}  // namespace

BattleRun::BattleRun(const std::string& level, const std::string& difficulty, int framesPerSecond,
                     IBattleView& view)
    : m_level(levelOf(level)) {
    GameConfig::_setFrameRate(framesPerSecond);
    m_engine = std::make_unique<BattleEngine>(setupOf(m_level, difficultyOf(m_level, difficulty), "Player1"),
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
    if (m_level.difficulties.front()->humanSettings->unitsInGui) seated->attacksFrom = ATTACK_FROM;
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
