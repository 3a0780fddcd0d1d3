#include "battle/module.h"

#include <algorithm>

#include "base/log.h"
#include "lockstep/orders.h"

namespace qor {
namespace {

constexpr Logger logger("battle.BattleModule");
constexpr int CHECK_INTERVAL = 1000;  // milliseconds
constexpr int MIN_TICKS = 5;  // an opponent who confirms fewer ticks between two checks isn't responding

}  // namespace

const BattleModule::Step BattleModule::STEPS[] = {
    {25, &BattleModule::loadEngine},
    {25, &BattleModule::createBattlefield},
    {50, &BattleModule::createScreen},
};

BattleModule::BattleModule(const ProgramServices& program, BattlePlan plan)
    : m_program(program), m_plan(std::move(plan)) {
    m_end.known.add(*this, &BattleModule::onEnd);
    m_plan.synchronization->_otherBrokeRules.add(*this, &BattleModule::onOpponentBrokeRules);
    addedToStage.addOnce(*this, &BattleModule::begin);
}

// Stops receiving the stage's events immediately, because this object is freed later.
void BattleModule::detach() {
    Container::detach();
    if (m_stage) m_stage->_dispose();
}

void BattleModule::begin() {
    m_loading = make<ScreenLoadingPrepareToGame>();
    add(*m_loading);
    // BattleScreen must add its listener later, so that onKey() receives all keys first.
    stage()->keyDown.add(*this, &BattleModule::onKey);
    m_stage = std::make_unique<GlobalStage>(stage());
    m_stage->_onEnterFrame.add(*this, &BattleModule::load);
    m_lastFrameAt = m_program.timers.now();
    if (m_plan.isMultiplayer) m_stage->_onEnterFrame.add(*this, &BattleModule::updateEnd);
}

// Escape gives up a multiplayer battle that hasn't begun yet.
void BattleModule::onKey(KeyEvent& event) {
    if (event.propagationStopped || (!m_loading && !m_connectionNotice)) return;
    event.propagationStopped = true;
    if (m_connectionNotice)
        m_connectionNotice->onKey(event);
    else if (event.code == Key::ESCAPE && m_plan.isMultiplayer)
        m_end.decided(false);
}

// Runs one step in each frame, so that the progress bar is drawn between the steps.
void BattleModule::load() {
    const auto [percent, run] = STEPS[m_step];
    try {
        (this->*run)();
    } catch (const std::exception& error) {
        logger.error("{}", error.what());
        m_stage->_onEnterFrame.remove(*this, &BattleModule::load);
        fail(error.what());
        return;
    }
    m_loading->_setProgressBar(m_progress += percent);
    if (++m_step < std::size(STEPS)) return;
    m_stage->_onEnterFrame.remove(*this, &BattleModule::load);
    if (m_plan.isMultiplayer) m_loading->_waitForOthers();
    _battleModuleEngineReady();
}

void BattleModule::loadEngine() {
    const std::string player = m_plan.setup.players[m_plan.ownSide].start.name;
    m_view = std::make_unique<BattleView>(m_program.sounds);
    m_notifier = std::make_unique<GuiNotifier>(player);
    m_engine = std::make_unique<BattleEngine>(std::move(m_plan.setup), std::move(m_plan.synchronization),
                                              m_plan.pace, *m_view, *m_notifier);
    m_engine->_getWorld()._aborted.add(*this, &BattleModule::fail);
    m_notifier->_guiNotifPlayerLost.add(*this, &BattleModule::onPlayerLost);
}

void BattleModule::createBattlefield() {
    m_pictures._load();
    m_view->_begin(m_engine->_getWorld(), m_pictures, m_program.options._getGraphicDetails());
    m_stage->_onEnterFrame.add(*m_view, &BattleView::_frame);
}

void BattleModule::createScreen() {
    m_gui =
        std::make_unique<BattleGui>(BattleGuiSetup{m_program, *m_engine, *m_notifier, *m_view, *m_stage,
                                                   m_plan.room ? *m_plan.room : m_emptyRoom, m_plan.offered,
                                                   m_plan.isMultiplayer, m_plan.isRecorded},
                                    m_plan.ownSide);
    m_screen = std::make_unique<BattleScreen>(*m_gui, m_plan.showTutorial);
    add(*m_screen, m_loading->index());
    m_gui->_gaveUp.add(*this, &BattleModule::surrender);
    if (m_plan.isRecorded) m_pointerBlock.emplace(m_gui->pointerBlocked);
}

// Ends the battle without a winner.
void BattleModule::fail(const std::string& reason) {
    if (m_end.isKnown()) return;
    m_program.alerts._showPopUpMessage("Error", reason.substr(0, reason.find('\n')));
    _battleFailed(reason);
    m_end.failed();
}

// Called once a frame in multiplayer battles.
void BattleModule::updateEnd() {
    const bool waits = m_loading || m_engine->_getWorld()._framesWaited() > 0;
    const int64_t now = m_program.timers.now();
    m_end.frame(waits, static_cast<double>(now - std::exchange(m_lastFrameAt, now)) / 1000);
    // If the opponent doesn't confirm the order to surrender, carry it out without them.
    if (m_hasSurrendered && m_engine->_getWorld()._isWaiting()) {
        m_hasSurrendered = false;
        m_engine->_getDispatcher()._carryOutAlone(OperationSurrender(m_gui->player._getOwner()));
    }
}

// Checks whether the opponent's game still responds. The server's answer shows that the player's own
// connection works, and that all earlier messages from the opponent have arrived.
void BattleModule::checkOpponent() {
    m_gui->room._askServer([self = WeakRef<BattleModule>(this)] {
        if (!self || self->m_end.isKnown()) return;
        const LogicalWorld& world = self->m_engine->_getWorld();
        const int stopTick = world._getStopTick(), before = std::exchange(self->m_lastStopTick, stopTick);
        self->m_end.opponentChecked(stopTick - std::min(before, world._getCurrentTick()) >= MIN_TICKS);
        self->m_program.timers.timeout(*self, CHECK_INTERVAL,
                                       [module = self.get()] { module->checkOpponent(); });
    });
}

void BattleModule::_windowCloses() {
    if (m_end.canLeaveWithoutLosing()) _battleEnded(records(Ending::failed));
}

// In a multiplayer battle, the player loses only when the order to surrender is carried out, because the
// opponent may surrender before that.
void BattleModule::surrender() {
    if (m_plan.isRecorded) return _battleDisposeRequested();
    if (m_end.canLeaveWithoutLosing()) return m_end.failed();
    m_gui->order(OperationSurrender(m_gui->player._getOwner()));
    m_hasSurrendered = m_plan.isMultiplayer;
    if (!m_hasSurrendered) m_end.decided(false);
}

// Called at the same tick on both machines. The battle continues, but its result can't change any more.
void BattleModule::onPlayerLost(Player& loser) {
    m_hasSurrendered = false;
    m_engine->_getDispatcher()._disableSending();
    for (const auto& player : m_engine->_getPlayers()) player->_getResources()._lifesChanged.removeAll();
    m_end.decided(&loser != &m_gui->player);
}

void BattleModule::onEnd(Ending ending) {
    const bool hasResult = ending != Ending::failed && ending != Ending::neverBegan;
    if (hasResult || m_plan.isMultiplayer) _battleEnded(records(ending));
    if (ending == Ending::neverBegan)
        m_program.alerts._showPopUpMessage("Game closed.",
                                           "The battle could not begin: somebody left or took too long.");
    if (!hasResult) return _battleDisposeRequested();

    const bool won = isWinner(ending, true);
    if (ending == Ending::won || ending == Ending::lost) return showResult(won);
    _stopEngine();
    // Let the loser surrender, so that a replay of the battle has the same result.
    const Player& loser = won ? m_gui->opponent : m_gui->player;
    m_engine->_getDispatcher()._carryOutAlone(OperationSurrender(loser._getOwner()));
    m_connectionNotice = make<ConnectionNotice>(ending, [this, won] {
        m_connectionNotice = nullptr;
        showResult(won);
    });
    add(*m_connectionNotice);
}

std::vector<BattleRecordFromCounter> BattleModule::records(Ending ending) const {
    std::vector<BattleRecordFromCounter> records;
    if (!m_gui) return records;
    for (const auto& player : m_engine->_getPlayers()) {
        const bool isMe = player.get() == &m_gui->player;
        BattleRecordFromCounter& record = records.emplace_back(battleRecord(player->_getOwner()));
        record._isWinner = isWinner(ending, isMe);
        record._finishType = finishOf(ending, isMe);
    }
    return records;
}

void BattleModule::showResult(bool won) {
    constexpr int RESULT_SHOWN = 5000;  // milliseconds
    m_pointerBlock.emplace(m_gui->pointerBlocked);
    m_gui->_battleDecided(won);
    m_gui->timers.timeout(*this, RESULT_SHOWN, [this] { _battleDisposeRequested(); });
}

void BattleModule::_startTickingEngine() {
    if (m_loading) m_end.begin();
    m_loading = nullptr;
    m_stage->_onEnterFrame.add(*this, &BattleModule::tick);
    if (m_plan.isMultiplayer) checkOpponent();
}

void BattleModule::tick() {
    if (m_plan.isMultiplayer || !m_gui->paused) m_engine->_getWorld()._tickWorld();
}

void BattleModule::_stopEngine() { m_stage->_onEnterFrame.remove(*this, &BattleModule::tick); }

}  // namespace qor
