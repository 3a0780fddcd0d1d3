/*
 * Runs a small battle tick by tick and checks when the world carries out actions, waits for its
 * peers or gives up. Most expectations compare a log to which each action adds its name and the
 * current tick, so wrong order and wrong timing both show. Actions enter through _addAction, or as
 * confirmed orders through _addDispatcherAction, and the two differ in tick and order. Errors
 * thrown by the view or a listener are survived, while errors in actions or orders end the battle.
 */
#include <gmock/gmock.h>

#include "battle_fixture.h"
#include "world/orders/tower_orders.h"

using namespace qor;
using testing::ElementsAre;

namespace {

class Ticks : public testing::Test, public Listener {
protected:
    // Creates an action that logs the tick in which it runs.
    std::shared_ptr<IAction> note(int tick, char name) {
        // The tick is read when the action runs, not when it is created, so a late action shows
        // its real tick: one for tick 0 may log "y1 ".
        return actionOnce(tick,
                          [this, name] { log += name + std::to_string(world._getCurrentTick()) + ' '; });
    }

    SmallBattle battle{{}};
    // Must stay below battle, because members are initialised in this order and the reference is
    // taken from it.
    LogicalWorld& world = *battle.world;
    std::string log;
};

}  // namespace

TEST_F(Ticks, TheWorldWaitsForThePeersAndSaysSoAfter50Frames) {
    struct Console : IGuiNotifier {
        void _writeToConsole(const std::string& text, const std::string&) override { lines.push_back(text); }
        std::vector<std::string> lines;
    } console;
    IBattleView view;
    LogicalWorld waiting({&battle.left->_getOwner(), &battle.right->_getOwner()}, *battle.map, view, console);
    const auto run = [&](int frames) {
        while (frames-- > 0) waiting._tickWorld();
        return waiting._getCurrentTick();
    };
    EXPECT_EQ(run(3), 2);  // ticks 0, 1 and 2 need no confirmation
    // 49 frames of waiting pass silently. The 50th, the first of the next call, writes the
    // message, and the other 99 don't repeat it.
    EXPECT_EQ(run(49), 2);
    EXPECT_THAT(console.lines, ElementsAre());
    EXPECT_FALSE(waiting._isWaiting());
    EXPECT_EQ(run(100), 2);
    EXPECT_THAT(console.lines, ElementsAre("Verifying network..."));
    EXPECT_TRUE(waiting._isWaiting());
    // A stop tick behind the current tick 2 changes nothing; stop tick 4 then allows exactly two
    // more ticks.
    waiting._setStopTick(1);
    EXPECT_EQ(run(1), 2);
    waiting._setStopTick(4);
    EXPECT_EQ(run(2), 4);
    EXPECT_EQ(run(50), 4);
    // The count of waiting frames began again after ticks 3 and 4, so another 50 frames bring a
    // second message.
    EXPECT_EQ(console.lines.size(), 2u);
}

TEST_F(Ticks, ErrorsOfTheScreenDoNotStopTheBattle) {
    struct Broken : IBattleView, Listener {
        void _drawAction(const std::shared_ptr<IAction>&) override { throw std::runtime_error("no picture"); }
        void _tickMe() override { throw std::runtime_error("no picture"); }
        void drawGold(double) { throw std::runtime_error("no panel"); }
    } broken;
    SmallBattle shown({towerType("Tower", 80)}, 30, &broken);
    shown.left->_getResources()._goldChanged.add(broken, &Broken::drawGold);
    shown.order<ActionSell>(shown.tower(*shown.left, "Tower", {5, 5}));
    // Calls drawGold, whose exception must not reach this caller.
    shown.left->_getResources()._setGold(5);
    shown.tick(300);
    EXPECT_EQ(shown.world->_getCurrentTick(), 300);
    EXPECT_TRUE(shown.left->_getOwner()._getTowers().empty());
}

// However far ahead they are scheduled, actions of the same tick run in the order in which they were added.
TEST_F(Ticks, ActionsRunAtTheirTick) {
    world._addAction(actionOnce(9, [this] {  // actions added between ticks run one tick later
        int name = 'a';
        // Added while tick 10 runs, so these keep their ticks. Action a still runs in tick 10, but
        // after x, which was already queued.
        for (const int tick : {10, 11, 209, 210, 211, 1010})
            world._addAction(note(tick, static_cast<char>(name++)));
    }));
    world._addAction(note(9, 'x'));
    world._addAction(note(0, 'y'));
    battle.tick(1010);
    EXPECT_EQ(log, "y1 x10 a10 b11 c209 d210 e211 f1010 ");
}

TEST_F(Ticks, ConfirmedOrdersRunBeforeOtherActionsTheLastFirst) {
    world._addAction(note(0, 'x'));
    // Unlike x, which moves from tick 0 to 1, confirmed orders run at the very tick they name.
    for (const char name : {'a', 'b', 'c'}) world._addDispatcherAction(note(1, name));
    battle.tick(2);
    EXPECT_EQ(log, "c1 b1 a1 x1 ");
}

// The action sets the tick of its next run, which may be the current tick.
TEST_F(Ticks, ActionsCanRunAgain) {
    struct Again : IAction {
        explicit Again(std::string& notes) : IAction(1), log(notes) {}
        bool _execute() override {
            log += "t" + std::to_string(++runs) + ' ';
            // The first run leaves m_tick at 1, so the action runs again in tick 1, behind x. The
            // second run sets it to 301, just past the 300 ticks played first.
            if (runs > 1) m_tick += 300;
            return runs < 4;
        }
        std::string& log;
        int runs = 0;
    };
    world._addDispatcherAction(std::make_shared<Again>(log));
    world._addAction(note(0, 'x'));
    battle.tick(300);
    EXPECT_EQ(log, "t1 x1 t2 ");
    battle.tick();
    EXPECT_EQ(log, "t1 x1 t2 t3 ");
}

TEST_F(Ticks, AnErrorStopsTheBattleForGood) {
    struct Faulty : IDispatcher {
        void _tick(int) override { throw IllegalOperationError("out of step"); }
    } faulty;
    const auto fail = [] { throw ArgumentError("oops"); };
    // Each case is set up after tick 1 and fails in tick 2: actions added between ticks for tick 1
    // run in tick 2, and the confirmed order names tick 2 itself.
    const std::tuple<const char*, std::string, std::function<void(LogicalWorld&)>> cases[] = {
        {"an action", "oops", [&](LogicalWorld& w) { w._addAction(actionOnce(1, fail)); }},
        {"a confirmed order", "oops", [&](LogicalWorld& w) { w._addDispatcherAction(actionOnce(2, fail)); }},
        {"an action for the past", "an action for a tick that is over",
         [&](LogicalWorld& w) { w._addAction(actionOnce(1, [&w] { w._addAction(actionOnce(1, [] {})); })); }},
        {"an action that goes back",
         "Pokus o zarazeni recyklovane akce s nizsim tickem nez je ten nasledujici",
         [&](LogicalWorld& w) { w._addAction(actionEvery(-1, 1, [] { return true; })); }},
        {"the orders of the next tick", "out of step", [&](LogicalWorld& w) { w._setDispatcher(&faulty); }},
    };
    for (const auto& [name, reason, causeError] : cases) {
        SCOPED_TRACE(name);
        struct Witness : Listener {
            void aborted(const std::string& text) { reasons.push_back(text); }
            std::vector<std::string> reasons;
        } witness;
        SmallBattle failing({});
        failing.world->_aborted.removeAll();
        failing.world->_aborted.add(witness, &Witness::aborted);
        failing.tick();
        causeError(*failing.world);
        bool continues = false;
        // Would run in tick 3, well within the ten ticks that follow, if the battle went on.
        failing.world->_addAction(actionOnce(2, [&] { continues = true; }));
        failing.tick(10);
        EXPECT_THAT(witness.reasons, ElementsAre(reason));
        EXPECT_EQ(failing.world->_getCurrentTick(), 2);
        EXPECT_FALSE(continues);
    }
}
