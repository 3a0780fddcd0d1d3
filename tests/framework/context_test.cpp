/*
 * Checks the life of a context: it starts when its root view arrives, gives views their mediators,
 * and can be ended by one of its own commands. Stage announces views through signals, the context
 * answers with mediators, and all of them write to one trace. Ending a context silences it at
 * once, while its objects are deleted only by releaseNow, so running code can finish.
 */
#include "framework/context.h"

#include <gtest/gtest.h>

#include <optional>

#include "base/clock.h"
#include "framework/command_group.h"

using namespace qor;

namespace {

using Trace = std::string;

// Views that stand in each other, and a stage that announces them.
struct View : Releasable {
    explicit View(const char* title) : name(title) {}
    const char* name;
    std::vector<View*> children;
    Signal<> arrived;
};
struct Screen : View {
    using View::View;
};
struct SpecialScreen : Screen {
    using Screen::Screen;
};
struct Stage {
    Signal<View&> reached, left;
    void show(View& view) {
        // Comes before `reached`: the root's own signal starts the context, which only then
        // watches the stage and can hear of the root.
        view.arrived();
        reached(view);
        // Parents are announced before their children, so "+root " stands before "+screen ".
        for (View* child : view.children) show(*child);
    }
    void hide(View& view) {
        left(view);
        for (View* child : view.children) hide(*child);
    }
};

struct ScreenMediator : Mediator {
    ScreenMediator(Injector& in, View& view) : m_trace(in.get<Trace>()), m_view(view) {}
    void registered() override { m_trace += std::string("+") + m_view.name + " "; }
    void removed() override { m_trace += std::string("-") + m_view.name + " "; }
    Trace& m_trace;
    View& m_view;
};

struct SignalQuit : Signal<> {};
struct Battle;
using Home = Own<Battle>;

struct WaitForever : AsyncCommand {
    using AsyncCommand::AsyncCommand;
    // Nothing here completes it, so it shows what happens to commands still running when the
    // context ends.
    void execute() { startTimeout(); }
    void _removeListeners() override { m_in.get<Trace>() += "cancelled "; }
};
struct Quit {
    explicit Quit(Injector& i) : in(i) {}
    void execute() {
        // Ends the context that runs this command. It is deleted later, so the injector can still
        // be used in the next lines.
        in.get<Home>().reset();
        in.get<Trace>() += "quit ";  // the running command goes on to its end
        // Even a command started after the end must be cancelled; the trace shows this at the next
        // releaseNow.
        in.get<CommandMap>().run<WaitForever>();
    }
    Injector& in;
};
struct Say {
    explicit Say(Injector& in) : trace(in.get<Trace>()) {}
    void execute() { trace += "said "; }
    Trace& trace;
};
struct Model : Listener {
    // Listens without a command, to show that models fall silent too: "heard " must not appear
    // once the context has ended.
    explicit Model(Injector& in) : trace(in.get<Trace>()) { in.get<SignalQuit>().add(*this, &Model::hear); }
    void hear() { trace += "heard "; }
    Trace& trace;
};
struct QuitChain : SequenceCommand {
    // With runAll even a failure wouldn't stop the chain, so a missing "said " can only mean that
    // it was cancelled.
    explicit QuitChain(Injector& in) : SequenceCommand(in, OnFailure::runAll) {}
    void execute() {
        add<Quit>();
        add<Say>();
        start();
    }
    void _onComplete(bool) override { m_in.get<Trace>() += "completed "; }
};

struct Battle : Context {
    Battle(Injector& app, Stage& shown) : Context(&app), stage(shown) {}
    void startup() override {
        injector.get<Trace>() += "startup ";
        // The context has timers of its own, driven by the application's clock.
        injector.keep<Timers>(std::make_unique<Timers>(injector.get<Clock>()));
        mediators.watch(stage.reached, stage.left);
        // Holds for exactly this class: SpecialScreen is derived from Screen but gets no mediator.
        mediators.map<Screen, ScreenMediator>();
        SignalQuit& quit = injector.get<SignalQuit>();  // the application's
        // The order matters: WaitForever is already running when QuitChain ends the context, and
        // Say would come after that.
        commands.map<WaitForever>(quit);
        commands.map<QuitChain>(quit);
        commands.map<Say>(quit);
        injector.singletonNow<Model>();
    }
    void dispose() override { injector.get<Trace>() += "dispose "; }
    Stage& stage;
};

struct Contexts : testing::Test {
    Contexts() {
        app.value(trace);
        // Lets Quit reach the owner of the context through the injector. It refers to the member,
        // so resetting it there ends the context of the test.
        app.value(home);
        app.value(clock);
        app.singleton<SignalQuit>();
        root.children = {&screen, &special};
        root.arrived.add(*home, &Battle::start);
    }
    ~Contexts() override {
        // The context has to be gone before the stage, the views and the injector that it uses.
        home.reset();
        releaseNow();
    }
    Trace trace;
    Clock clock{Clock::byHand};
    Injector app;
    Stage stage;
    Screen root{"root"}, screen{"screen"}, byHand{"hand"};
    SpecialScreen special{"special"};
    Home home = make<Battle>(app, stage);
};

}  // namespace

TEST_F(Contexts, StartsWithItsViewAndServesExactClassesContainersFirst) {
    stage.show(root);
    home->mediators.arrived(screen);  // asks for its mediator: it has one
    EXPECT_EQ(trace, "startup +root +screen ");
    trace.clear();
    stage.hide(root);
    // The context is already running, so the root's second arrival brings mediators but no second
    // "startup ".
    stage.show(root);
    EXPECT_EQ(trace, "-root -screen +root +screen ");
}

TEST_F(Contexts, EndedByItsOwnCommandItLeavesNothingBehind) {
    stage.show(root);
    // This view never gets onto the stage; its mediator must be removed with the context all the
    // same.
    home->mediators.add<ScreenMediator>(byHand);
    trace.clear();

    SignalQuit& quit = app.get<SignalQuit>();
    quit();
    EXPECT_EQ(trace, "dispose -root -screen -hand cancelled quit ");

    stage.show(screen);
    releaseNow();
    EXPECT_EQ(trace, "dispose -root -screen -hand cancelled quit cancelled ");
    trace.clear();
    // The signal and the stage outlive the context; neither may reach it or start it again.
    quit();
    stage.hide(root);
    stage.show(root);
    EXPECT_EQ(trace, "");
}

TEST_F(Contexts, AViewThatEndedTakesNoMediatorFromTheNextAtItsPlace) {
    home->start();
    std::optional<Screen> place;
    for (const char* name : {"one", "two"}) {
        // Destroys the old view and makes the next at the same address. If mediators were matched
        // by address alone, "two" would seem to have one already.
        place.emplace(name);
        stage.show(*place);
    }
    // The views end before the context, so their mediators must go without using them: no "-one "
    // or "-two " is written.
    place.reset();
    home.reset();
    EXPECT_EQ(trace, "startup +one +two dispose ");
}
