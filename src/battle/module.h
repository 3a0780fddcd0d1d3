#pragma once

#include <functional>
#include <optional>

#include "battle/screen.h"
#include "framework/injector.h"

namespace qor {

// One battle against the computer on the screen, from loading to its end. It begins to load when it reaches
// the stage, and stands still until it is started.
class BattleModule : public Container {
public:
    // What the program shares with it, it finds in the program's injector.
    BattleModule(Injector& program, const ChosenLevel& level);

    Signal<double, const std::string&> _battleEngineLoadingProgress;  // from 0 to 1, and what is being done
    Signal<> _battleModuleEngineReady;
    Signal<> _battleDisposeRequested;  // it is over, or can't begin: take it away

    void _startTickingEngine();
    void _stopEngine();

    // Once it is ready.
    BattleGui* gui() { return m_gui.get(); }

private:
    struct Step {
        double share;  // of all the loading, before this step
        const char* text;
        double (BattleModule::*work)();  // a part of it in each call; 1 when it is done
    };
    static const Step STEPS[];

    void begin();
    void load();
    void fail(const std::string& reason);
    double loadEngine();
    double loadPictures();
    double createScreen();
    void tick() { m_engine->_getWorld()._tickWorld(); }

    Injector& m_program;
    const ChosenLevel m_level;
    size_t m_step = 0;

    std::unique_ptr<GlobalStage> m_stage;
    RenderManager m_pictures;
    std::unique_ptr<BattlePicture> m_picture;
    std::unique_ptr<GuiNotifier> m_notifier;
    std::unique_ptr<BattleEngine> m_engine;
    std::unique_ptr<BattleGui> m_gui;
    std::unique_ptr<BattleScreen> m_screen;
};

}  // namespace qor
