#pragma once

#include "battle/loading_screen.h"
#include "battle/notices/connection_notice.h"
#include "battle/screen.h"
#include "lockstep/plan.h"

namespace qor {

// Runs a battle, from loading to its end. Loading begins when this object is added to the stage. Then the
// battle waits until _startTickingEngine() is called.
class BattleModule : public Container {
public:
    BattleModule(const ProgramServices& program, BattlePlan plan);
    void detach() override;

    Signal<> _battleModuleEngineReady;
    // Contains one record for each player; empty if the battle wasn't loaded. Not emitted if a battle against
    // the computer has no winner.
    Signal<const std::vector<BattleRecordFromCounter>&> _battleEnded;
    Signal<const std::string&> _battleFailed;  // the player has already seen an error message
    Signal<> _battleDisposeRequested;          // the battle is over or can't begin: destroy this object

    void _startTickingEngine();
    void _stopEngine();

    // For multiplayer battles. May be called as soon as loading has begun.
    void _opponentLeft() { m_end.opponentLeft(); }
    void _connectionLost() { m_end.disconnected(); }
    void _windowCloses();  // call this when the window closes

    BattleGui* gui() { return m_gui.get(); }  // null until the battle is loaded

private:
    struct Step {
        int percent;  // how much this step adds to the loading progress
        void (BattleModule::*run)();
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
    void updateEnd();
    void checkOpponent();
    void surrender();
    void onPlayerLost(Player& loser);
    void onOpponentBrokeRules(const std::string&) { m_end.opponentBrokeRules(); }
    void onEnd(Ending ending);
    std::vector<BattleRecordFromCounter> records(Ending ending) const;
    void showResult(bool won);

    const ProgramServices m_program;
    BattlePlan m_plan;
    EmptyRoom m_emptyRoom;
    size_t m_step = 0;
    int m_progress = 0;  // percent
    BattleEnd m_end;
    int64_t m_lastFrameAt = 0;
    int m_lastStopTick = 0;         // the world's stop tick at the previous checkOpponent()
    bool m_hasSurrendered = false;  // the order to surrender has been given, but not carried out

    std::unique_ptr<GlobalStage> m_stage;
    RenderManager m_pictures;
    std::unique_ptr<BattleView> m_view;
    std::unique_ptr<GuiNotifier> m_notifier;
    std::unique_ptr<BattleEngine> m_engine;
    std::unique_ptr<BattleGui> m_gui;
    std::unique_ptr<BattleScreen> m_screen;
    std::optional<FlagHold> m_pointerBlock;  // set after the battle, and while watching a recorded battle
    Own<ScreenLoadingPrepareToGame> m_loading;
    Own<ConnectionNotice> m_connectionNotice;
};

}  // namespace qor
