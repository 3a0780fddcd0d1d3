#pragma once

#include "battle/loading_screen.h"
#include "battle/notices/connection_notice.h"
#include "battle/screen.h"
#include "lockstep/plan.h"

namespace qor {

// One battle on the screen, from loading to its end. It begins to load when it reaches the stage, and stands
// still behind the loading screen until it is started. It can be let go at any moment.
class BattleModule : public Container {
public:
    BattleModule(const ProgramServices& program, BattlePlan plan);
    void detach() override;

    Signal<> _battleModuleEngineReady;
    // Of each side, before anybody sees it. Between people also when nobody has won: none before it is
    // loaded.
    Signal<const std::vector<BattleRecordFromCounter>&> _battleEnded;
    Signal<const std::string&> _battleFailed;  // the player has been told why
    Signal<> _battleDisposeRequested;          // it is over, or can't begin: take it away

    void _startTickingEngine();
    void _stopEngine();

    // Between people, from the moment when it begins to load.
    void _opponentLeft() { m_end.opponentLeft(); }
    void _connectionLost() { m_end.disconnected(); }
    void _windowCloses();  // who goes while the other is silent, hasn't lost, nor who gives up then

    // Once it is ready.
    BattleGui* gui() { return m_gui.get(); }

private:
    struct Step {
        int share;  // of all the loading, in percent
        void (BattleModule::*work)();
    };
    static const Step STEPS[];

    void begin();
    void onKey(KeyEvent& event);
    void load();
    void loadEngine();
    void createBattlefield();
    void createScreen();
    void fail(const std::string& reason);
    void tick();
    void watch();
    void hearOther();
    void surrender();
    void onPlayerLost(Player& loser);
    void refuseOther(const std::string&) { m_end.opponentBrokeRules(); }
    void onEnd(Ending ending);
    std::vector<BattleRecordFromCounter> records(Ending ending) const;
    void showResult(bool won);

    const ProgramServices m_program;
    BattlePlan m_plan;
    EmptyRoom m_emptyRoom;
    size_t m_step = 0;
    int m_loaded = 0;  // percent, by the steps before
    BattleEnd m_end;
    int64_t m_watchedAt = 0;
    int m_agreed = 0;               // up to which tick, when the server last answered
    bool m_hasSurrendered = false;  // and the order may not have taken effect

    std::unique_ptr<GlobalStage> m_stage;
    RenderManager m_pictures;
    std::unique_ptr<BattleView> m_view;
    std::unique_ptr<GuiNotifier> m_notifier;
    std::unique_ptr<BattleEngine> m_engine;
    std::unique_ptr<BattleGui> m_gui;
    std::unique_ptr<BattleScreen> m_screen;
    std::optional<FlagHold> m_pointerBlock;  // the battle is decided, or only watched
    Own<ScreenLoadingPrepareToGame> m_loading;
    Own<ConnectionNotice> m_connection;  // until it is read
};

}  // namespace qor
