#include "battle/module.h"

#include "base/log.h"
#include "display/loop.h"
#include "gui/alerts.h"
#include "stage/looks/headquarters.h"
#include "store/profile.h"

namespace qor {
namespace {

constexpr Logger LOG("battle.BattleModule");

}  // namespace

const BattleModule::Step BattleModule::STEPS[] = {
    {5, &BattleModule::loadEngine}, {60, &BattleModule::loadPictures},     {10, &BattleModule::loadGround},
    {10, &BattleModule::readBases}, {5, &BattleModule::createBattlefield}, {10, &BattleModule::createScreen},
};

BattleModule::BattleModule(Injector& program, const ChosenLevel& level) : m_program(program), m_level(level) {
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

void BattleModule::load() {
    const auto [share, work] = STEPS[m_step];
    try {
        const double done = (this->*work)();
        m_loading->_setProgressBar(m_loaded + toInt32(share * done));
        if (done < 1) return;
    } catch (const std::exception& error) {
        LOG.error("{}", error.what());
        m_stage->_onEnterFrame.remove(*this, &BattleModule::load);
        fail(error.what());
        return;
    }
    m_loaded += share;
    if (++m_step < std::size(STEPS)) return;
    m_stage->_onEnterFrame.remove(*this, &BattleModule::load);
    _battleModuleEngineReady();
}

double BattleModule::loadEngine() {
    const std::string& player = m_program.get<ProfileModel>()._profileName;
    m_picture = std::make_unique<BattlePicture>(m_program.get<ISoundEngine>());
    m_notifier = std::make_unique<GuiNotifier>(player);
    m_engine = std::make_unique<BattleEngine>(
        setupOf(m_level, player),
        std::make_unique<LocalSynchronizationModule>(m_program.get<Loop>().eventTimers),
        Dispatcher::SINGLEPLAYER, *m_picture, *m_notifier);
    m_engine->_getWorld()._aborted.add(*this, &BattleModule::fail);
    m_notifier->_guiNotifPlayerLost.addOnce(*this, &BattleModule::end);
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
    if (m_basePictures >= drawings.size()) return 1;
    symbol(drawings[m_basePictures++]);
    return double(m_basePictures) / drawings.size();
}

double BattleModule::createBattlefield() {
    m_picture->_begin(m_engine->_getWorld(), m_pictures, m_program.get<OptionsModel>()._getGraphicDetails());
    m_stage->_onEnterFrame.add(*m_picture, &BattlePicture::_frame);
    return 1;
}

double BattleModule::createScreen() {
    m_gui = std::make_unique<BattleGui>(
        BattleGui::Parts{*m_engine, *m_notifier, *m_picture, *m_stage, m_program.get<Loop>().frameTimers,
                         m_program.get<ISoundEngine>(), m_program.get<OptionsModel>(),
                         m_program.get<IOptionsKeeper>(), *m_level.difficulty.humanSettings},
        0);
    m_gui->_stopEngineRequested.add(*this, &BattleModule::_stopEngine);
    m_gui->_startEngineRequested.add(*this, &BattleModule::_startTickingEngine);
    m_screen = std::make_unique<BattleScreen>(*m_gui, m_level.level.showTutorial);
    add(*m_screen, m_loading->index());
    return 1;
}

// The battle can't begin, or go on.
void BattleModule::fail(const std::string& reason) {
    m_program.get<IAlerts>()._showPopUpMessage("Error", reason);
    _battleDisposeRequested();
}

// The battle goes on behind the result, but nothing in it counts any more.
void BattleModule::end(Player& loser) {
    constexpr int RESULT_SHOWN = 5000;  // milliseconds
    m_engine->_getDispatcher()._disableSending();
    for (const auto& player : m_engine->_getPlayers()) player->_getResources()._lifesChanged.removeAll();

    const bool won = &loser != &m_gui->player;
    const auto& [level, difficulty] = m_level;
    m_program.get<ProfileModel>()._singleplayerProgress._addResult(
        std::make_shared<LevelResult>(std::make_shared<PlayedLevelInfo>(level.id, difficulty.id), won),
        level.campaignId);
    m_gui->_disableGui(true);
    m_gui->_battleDecided(won);
    m_gui->timers.timeout(*this, RESULT_SHOWN, [this] { _battleDisposeRequested(); });
}

void BattleModule::_startTickingEngine() {
    m_loading = nullptr;
    m_stage->_onEnterFrame.add(*this, &BattleModule::tick);
}

void BattleModule::_stopEngine() { m_stage->_onEnterFrame.remove(*this, &BattleModule::tick); }

}  // namespace qor
