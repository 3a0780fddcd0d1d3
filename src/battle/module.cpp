#include "battle/module.h"

#include <cmath>

#include "base/log.h"
#include "display/loop.h"
#include "gui/alerts.h"
#include "store/profile.h"

namespace qor {
namespace {

constexpr Logger LOG("battle.BattleModule");

}  // namespace

const BattleModule::Step BattleModule::STEPS[] = {
    {0.05, "Loading battle configurations...", &BattleModule::loadEngine},
    {0.1, "Rendering graphics...", &BattleModule::loadPictures},
    {0.9, "Starting...", &BattleModule::createScreen},
};

BattleModule::BattleModule(Injector& program, const ChosenLevel& level) : m_program(program), m_level(level) {
    arrived.addOnce(*this, &BattleModule::begin);
}

void BattleModule::begin() {
    m_stage = std::make_unique<GlobalStage>(stage());
    m_stage->_onEnterFrame.add(*this, &BattleModule::load);
}

// A little in each frame, so that the progress is seen.
void BattleModule::load() {
    double done = 0;
    try {
        done = (this->*STEPS[m_step].work)();
    } catch (const std::exception& error) {
        m_stage->_onEnterFrame.remove(*this, &BattleModule::load);
        fail(error.what());
        return;
    }
    if (done == 1) ++m_step;
    if (m_step < std::size(STEPS)) {
        const Step& step = STEPS[m_step];
        const double next = m_step + 1 < std::size(STEPS) ? STEPS[m_step + 1].share : 1;
        _battleEngineLoadingProgress(std::lerp(step.share, next, done < 1 ? done : 0), step.text);
        return;
    }
    m_stage->_onEnterFrame.remove(*this, &BattleModule::load);
    _battleModuleEngineReady();
}

void BattleModule::fail(const std::string& reason) {
    LOG.error("{}", reason);
    m_program.get<IAlerts>()._showPopUpMessage("Error", reason);
    _battleDisposeRequested();
}

double BattleModule::loadEngine() {
    const std::string& player = m_program.get<ProfileModel>()._profileName;
    m_picture = std::make_unique<BattlePicture>(m_program.get<ISoundEngine>());
    m_notifier = std::make_unique<GuiNotifier>(player);
    m_engine = std::make_unique<BattleEngine>(
        setupOf(m_level, player),
        std::make_unique<LocalSynchronizationModule>(m_program.get<Loop>().eventTimers),
        Dispatcher::SINGLEPLAYER, *m_picture, *m_notifier);
    return 1;
}

double BattleModule::loadPictures() { return m_pictures._loadStep(); }

double BattleModule::createScreen() {
    m_picture->_begin(m_engine->_getWorld(), m_pictures, m_program.get<OptionsModel>()._getGraphicDetails());
    m_stage->_onEnterFrame.add(*m_picture, &BattlePicture::_frame);
    m_gui = std::make_unique<BattleGui>(
        BattleGui::Parts{*m_engine, *m_notifier, *m_picture, *m_stage, m_program.get<Loop>().frameTimers,
                         m_program.get<ISoundEngine>(), m_program.get<OptionsModel>(),
                         *m_level.difficulty.humanSettings},
        0);
    m_gui->_stopEngineRequested.add(*this, &BattleModule::_stopEngine);
    m_gui->_startEngineRequested.add(*this, &BattleModule::_startTickingEngine);
    m_screen = std::make_unique<BattleScreen>(*m_gui, m_level.level.showTutorial);
    add(*m_screen);
    return 1;
}

void BattleModule::_startTickingEngine() { m_stage->_onEnterFrame.add(*this, &BattleModule::tick); }
void BattleModule::_stopEngine() { m_stage->_onEnterFrame.remove(*this, &BattleModule::tick); }

}  // namespace qor
