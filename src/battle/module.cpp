#include "battle/module.h"

#include <chrono>

#include "base/log.h"
#include "messages/messages.h"
#include "stage/looks/headquarters.h"

namespace qor {
namespace {

constexpr Logger LOG("battle.BattleModule");

}  // namespace

const BattleModule::Step BattleModule::STEPS[] = {
    {5, &BattleModule::loadEngine}, {60, &BattleModule::loadPictures},     {10, &BattleModule::loadGround},
    {10, &BattleModule::readBases}, {5, &BattleModule::createBattlefield}, {10, &BattleModule::createScreen},
};

BattleModule::BattleModule(const ProgramForBattles& program, BattlePlan plan)
    : m_program(program), m_plan(std::move(plan)) {
    if (m_plan.betweenPeople)
        m_connection =
            make<ConnectionNotice>([this] { _stopEngine(); }, [this](bool won) { onLineGone(won); });
    arrived.addOnce(*this, &BattleModule::begin);
}

// Nothing of it hears the stage any more, also while it isn't freed yet.
void BattleModule::silence() {
    Container::silence();
    if (m_stage) m_stage->_dispose();
}

void BattleModule::begin() {
    m_loading = make<ScreenLoadingPrepareToGame>();
    add(*m_loading);
    m_stage = std::make_unique<GlobalStage>(stage());
    m_stage->_onEnterFrame.add(*this, &BattleModule::load);
}

// As much as a frame may take: the bar still moves, and no time goes by waiting for the next one.
void BattleModule::load() {
    using namespace std::chrono;
    const auto enough = steady_clock::now() + milliseconds(40);
    try {
        for (; m_step < std::size(STEPS); loadPiece())
            if (steady_clock::now() > enough) return;
    } catch (const std::exception& error) {
        LOG.error("{}", error.what());
        m_stage->_onEnterFrame.remove(*this, &BattleModule::load);
        fail(error.what());
        return;
    }
    m_stage->_onEnterFrame.remove(*this, &BattleModule::load);
    if (m_connection) m_loading->_waitForOthers();
    _battleModuleEngineReady();
}

void BattleModule::loadPiece() {
    const auto [share, work] = STEPS[m_step];
    const double done = (this->*work)();
    m_loading->_setProgressBar(m_loaded + toInt32(share * done));
    if (done < 1) return;
    m_loaded += share;
    ++m_step;
}

double BattleModule::loadEngine() {
    const std::string player = m_plan.setup.players[m_plan.ownSide].start.name;
    m_picture = std::make_unique<BattlePicture>(m_program.sounds);
    m_notifier = std::make_unique<GuiNotifier>(player);
    m_engine = std::make_unique<BattleEngine>(std::move(m_plan.setup), std::move(m_plan.synchronization),
                                              m_plan.pace, *m_picture, *m_notifier);
    m_engine->_getWorld()._aborted.add(*this, &BattleModule::fail);
    m_notifier->_guiNotifPlayerLost.add(*this, &BattleModule::onPlayerLost);
    return 1;
}

double BattleModule::loadGround() {
    return m_pictures._loadStep(m_engine->_getWorld()._getMapLogic()._getMapDefinition().mapFileName);
}

// The largest drawings, one in each frame: together they would hold the loading screen up.
double BattleModule::readBases() {
    std::vector<std::string_view> drawings;
    for (const auto& position : m_engine->_getWorld()._getMapLogic()._getMapDefinition().positions)
        if (const HeadquartersLook* const look = _getBaseGraphics(position->baseGraphicId))
            drawings.insert(drawings.end(), {look->building, look->panels});
    if (m_baseDrawings.size() >= drawings.size()) return 1;
    m_baseDrawings.push_back(symbol(drawings[m_baseDrawings.size()]));
    return double(m_baseDrawings.size()) / drawings.size();
}

double BattleModule::createBattlefield() {
    m_picture->_begin(m_engine->_getWorld(), m_pictures, m_program.options._getGraphicDetails());
    m_baseDrawings.clear();
    m_stage->_onEnterFrame.add(*m_picture, &BattlePicture::_frame);
    return 1;
}

double BattleModule::createScreen() {
    m_gui = std::make_unique<BattleGui>(BattleParts{m_program, *m_engine, *m_notifier, *m_picture, *m_stage,
                                                    m_plan.offered, m_plan.betweenPeople},
                                        m_plan.ownSide);
    m_screen = std::make_unique<BattleScreen>(*m_gui, m_plan.showTutorial);
    add(*m_screen, m_loading->index());
    if (m_connection) {
        add(*m_connection);
    } else {  // nobody else waits meanwhile
        m_gui->_stopEngineRequested.add(*this, &BattleModule::_stopEngine);
        m_gui->_startEngineRequested.add(*this, &BattleModule::_startTickingEngine);
    }
    return 1;
}

// The battle can't begin, or go on.
void BattleModule::fail(const std::string& reason) {
    if (m_isDecided) return;
    m_program.alerts._showPopUpMessage("Error", reason);
    _battleFailed(reason);
    _battleDisposeRequested();
}

void BattleModule::onPlayerLost(Player& loser) {
    end(&loser != &m_gui->player, finishedCorrectly, finishedCorrectly);
}

void BattleModule::onLineGone(bool won) {
    if (m_loading)  // it hasn't begun
        end(won, undefinedFinish, undefinedFinish);
    else if (won)
        end(won, enemyLeft, connectionLost);
    else
        end(won, connectionLost, enemyLeft);
}

// The battle goes on behind the result, but nothing in it counts any more.
void BattleModule::end(bool won, int howForMe, int howForOther) {
    constexpr int RESULT_SHOWN = 5000;  // milliseconds
    if (std::exchange(m_isDecided, true)) return;
    m_engine->_getDispatcher()._disableSending();
    std::vector<BattleRecordFromCounter> records;
    for (const auto& player : m_engine->_getPlayers()) {
        player->_getResources()._lifesChanged.removeAll();
        const bool isMe = player.get() == &m_gui->player;
        BattleRecordFromCounter& record = records.emplace_back(battleRecord(player->_getOwner()));
        record._isWinner = isMe == won;
        record._finishType = isMe ? howForMe : howForOther;
    }
    _battleEnded(records);

    m_loading = nullptr;
    m_gui->_disableGui(true);
    m_gui->_battleDecided(won);
    m_gui->timers.timeout(*this, RESULT_SHOWN, [this] { _battleDisposeRequested(); });
}

void BattleModule::_opponentLeft() {
    if (m_connection && !m_isDecided) m_connection->_opponentLeft();
}

void BattleModule::_connectionLost() {
    if (m_connection && !m_isDecided) m_connection->_connectionLost();
}

void BattleModule::_chatMessageRecieved(const std::string& sender, const std::string& text) {
    if (m_gui) m_gui->_chatMessageRecieved(sender, text);
}

void BattleModule::_startTickingEngine() {
    m_loading = nullptr;
    m_stage->_onEnterFrame.add(*this, &BattleModule::tick);
}

void BattleModule::_stopEngine() { m_stage->_onEnterFrame.remove(*this, &BattleModule::tick); }

}  // namespace qor
