#include "battle/module.h"

#include <algorithm>

#include "base/log.h"
#include "lockstep/orders.h"

namespace qor {
namespace {

constexpr Logger logger("battle.BattleModule");
constexpr int SECOND = 1000;  // ms
constexpr int FEWEST = 5;     // ticks in a second: with fewer the other is as good as silent

}  // namespace

const BattleModule::Step BattleModule::STEPS[] = {
    {25, &BattleModule::loadEngine},
    {25, &BattleModule::createBattlefield},
    {50, &BattleModule::createScreen},
};

BattleModule::BattleModule(const ProgramServices& program, BattlePlan plan)
    : m_program(program), m_plan(std::move(plan)) {
    m_end.known.add(*this, &BattleModule::onEnd);
    m_plan.synchronization->_otherBrokeRules.add(*this, &BattleModule::refuseOther);
    addedToStage.addOnce(*this, &BattleModule::begin);
}

// Nothing of it hears the stage any more, also while it isn't freed yet.
void BattleModule::detach() {
    Container::detach();
    if (m_stage) m_stage->_dispose();
}

void BattleModule::begin() {
    m_loading = make<ScreenLoadingPrepareToGame>();
    add(*m_loading);
    stage()->keyDown.add(*this, &BattleModule::onKey);  // before all that lies below
    m_stage = std::make_unique<GlobalStage>(stage());
    m_stage->_onEnterFrame.add(*this, &BattleModule::load);
    m_watchedAt = m_program.timers.now();
    if (m_plan.isMultiplayer) m_stage->_onEnterFrame.add(*this, &BattleModule::watch);
}

// Who doesn't want to wait for the other any longer, gives up before it begins.
void BattleModule::onKey(KeyEvent& event) {
    if (event.propagationStopped || (!m_loading && !m_connection)) return;
    event.propagationStopped = true;
    if (m_connection)
        m_connection->onKey(event);
    else if (event.code == Key::ESCAPE && m_plan.isMultiplayer)
        m_end.decided(false);
}

// A step in each frame, so that the bar moves.
void BattleModule::load() {
    const auto [share, work] = STEPS[m_step];
    try {
        (this->*work)();
    } catch (const std::exception& error) {
        logger.error("{}", error.what());
        m_stage->_onEnterFrame.remove(*this, &BattleModule::load);
        fail(error.what());
        return;
    }
    m_loading->_setProgressBar(m_loaded += share);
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

// The battle can't begin, or go on. What follows the first line is for those who look for the cause.
void BattleModule::fail(const std::string& reason) {
    if (m_end.isKnown()) return;
    m_program.alerts._showPopUpMessage("Error", reason.substr(0, reason.find('\n')));
    _battleFailed(reason);
    m_end.failed();
}

// Between people, once a frame.
void BattleModule::watch() {
    const bool waits = m_loading || m_engine->_getWorld()._framesWaited() > 0;
    const int64_t now = m_program.timers.now();
    m_end.frame(waits, static_cast<double>(now - std::exchange(m_watchedAt, now)) / 1000);
    if (m_hasSurrendered && m_engine->_getWorld()._isWaiting()) {  // in vain
        m_hasSurrendered = false;
        m_engine->_getDispatcher()._carryOutAlone(OperationSurrender(m_gui->player._getOwner()));
    }
}

// Is it the other who is silent, or the own line? The line keeps the order: with the server's answer all is
// here that he had said by then, and he has had a second since the server knew all that waited for him.
void BattleModule::hearOther() {
    m_gui->room._askServer([self = WeakRef<BattleModule>(this)] {
        if (!self || self->m_end.isKnown()) return;
        const LogicalWorld& world = self->m_engine->_getWorld();
        const int agreed = world._getStopTick(), before = std::exchange(self->m_agreed, agreed);
        self->m_end.opponentChecked(agreed - std::min(before, world._getCurrentTick()) >= FEWEST);
        self->m_program.timers.timeout(*self, SECOND, [module = self.get()] { module->hearOther(); });
    });
}

void BattleModule::_windowCloses() {
    if (m_end.canLeaveWithoutLosing()) _battleEnded(records(Ending::failed));  // nobody has won
}

// Between people it counts when the order takes effect: the other may have given up first.
void BattleModule::surrender() {
    if (m_plan.isRecorded) return _battleDisposeRequested();
    if (m_end.canLeaveWithoutLosing()) return m_end.failed();
    m_gui->order(OperationSurrender(m_gui->player._getOwner()));
    m_hasSurrendered = m_plan.isMultiplayer;
    if (!m_hasSurrendered) m_end.decided(false);
}

// All machines come to it at the same tick. The battle goes on behind the result, but nothing in it counts
// any more.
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
    // For those who see the battle again.
    const Player& loser = won ? m_gui->opponent : m_gui->player;
    m_engine->_getDispatcher()._carryOutAlone(OperationSurrender(loser._getOwner()));
    m_connection = make<ConnectionNotice>(ending, [this, won] {
        m_connection = nullptr;
        showResult(won);
    });
    add(*m_connection);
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
    if (m_plan.isMultiplayer) hearOther();
}

// Between people, others wait meanwhile.
void BattleModule::tick() {
    if (m_plan.isMultiplayer || !m_gui->paused) m_engine->_getWorld()._tickWorld();
}

void BattleModule::_stopEngine() { m_stage->_onEnterFrame.remove(*this, &BattleModule::tick); }

}  // namespace qor
