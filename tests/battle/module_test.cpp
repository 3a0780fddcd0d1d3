/*
 * Plays whole battles through the driver and checks how they are decided, closed, aborted or
 * covered by another screen. The fixture keeps two strings: battle callbacks append words such as
 * "won " to one, and a log target appends warnings and errors to the other. Tests empty the event
 * string after each round, so that each round is judged alone. The multiplayer tests first dispose
 * of the driver's own battle, then put a BattleModule built from the same services on its stage.
 * The tests at the end need no driver and check the level data.
 */
#include <gmock/gmock.h>

#include <random>

#include "base/log.h"
#include "lockstep/orders.h"
#include "tools/drive/driver.h"

namespace qor {
namespace {

using testing::HasSubstr;

struct ModuleTest : testing::Test, Listener {
    ModuleTest() {
        addLogTarget(LogLevel::warn, [this](const LogEvent& event) {
            if (event.logger != "base.Memory")  // sanitizers need a lot of memory
                log += std::string(event.text) + '\n';
        });
    }
    // This body runs before the members are destroyed, so the target, which captures this, can't
    // write to a string that no longer exists.
    ~ModuleTest() override { removeLogTargets(); }

    // Subscribes again each time, because the command starts a new battle with a signal of its
    // own.
    void begin() {
        driver.run("battle camp1lev5 easy");
        driver.battle()._battleDecided.add(*this, &ModuleTest::onDecided);
    }
    void onDecided(bool won) { events += won ? "won " : "lost "; }
    void onDisposeRequested() { events += "over "; }

    static void destroy(Player& player) { player._getResourceLogic()._removeLifes(1000); }
    Player& opponent() { return driver.battle().opponent; }
    bool isPlaying() { return driver.game().battle() != nullptr; }

    // Declared before the driver, and therefore destroyed after it.
    std::string events, log;
    Driver driver;
};

TEST_F(ModuleTest, LosingAllLivesDecidesTheBattleWhichClosesAfterFiveSeconds) {
    for (const bool wins : {true, false}) {
        begin();
        Player& me = driver.battle().player;
        Player& loser = wins ? opponent() : me;
        destroy(loser);
        destroy(loser);
        destroy(wins ? me : opponent());  // too late, the battle is decided
        // Reads and empties the string in one step. A second decision in the same round would give
        // "won won " and fail here.
        EXPECT_EQ(std::exchange(events, {}), wins ? "won " : "lost ");
        const int tick = driver.battle().world._getCurrentTick();
        driver.run("wait 148");
        ASSERT_TRUE(isPlaying());
        // The simulation must go on behind the result: more than 100 ticks during the wait of 148.
        // The battle then closes between 148 and 153.
        EXPECT_GT(driver.battle().world._getCurrentTick(), tick + 100);
        driver.run("wait 5");
        EXPECT_FALSE(isPlaying());
    }
    EXPECT_EQ(log, "");
}

TEST_F(ModuleTest, AnAbortedBattleLogsTheReasonAndReturnsToTheMenu) {
    begin();
    driver.battle().world._abort("the ground is gone");
    driver.run("wait 1");
    EXPECT_FALSE(isPlaying());
    EXPECT_THAT(log, HasSubstr("Error: the ground is gone"));
}

TEST_F(ModuleTest, AKeyThatClosesAMessageOpensNoPanel) {
    begin();
    for (const char* const key : {"key ENTER", "key ESCAPE"}) {
        driver.battle().alerts._showPopUpMessage("Error", "The disk is full.");
        driver.run(key);
        EXPECT_FALSE(driver.isShown("\"The disk is full.\"")) << key;
        // Without the message, ENTER would open the chat and ESCAPE the options menu.
        for (const auto panel : {GuiCoordinator::INSTANT_MESSENGER, GuiCoordinator::OPTIONS})
            EXPECT_FALSE(driver.battle().panels._isOpened(panel)) << key;
    }
}

// In a multiplayer battle, the loading screen or the notice about the opponent may cover the battle's screen.
// Keys must not open the chat or the options menu below.
TEST_F(ModuleTest, ACoveredBattleScreenGetsNoKeys) {
    begin();
    // A copy, not a reference, because the battle that supplies the services is disposed of on the
    // next line.
    const ProgramServices program = driver.battle();
    driver.game().battle()->_battleDisposeRequested();
    // In the first round, the notice about the opponent covers a running battle and leads to the
    // victory screen. In the second, ESCAPE on the loading screen closes the game and requests
    // disposal, hence "over ".
    for (const bool hasBegun : {true, false}) {
        BattlePlan plan = planOf(findLevel("camp1lev5", "easy"), "player", program.timers);
        plan.isMultiplayer = true;
        // Taken while the plan still holds the object. The next line moves the plan away.
        ISynchronizationModule& other = *plan.synchronization;
        BattleModule multiplayerBattle(program, std::move(plan));
        multiplayerBattle._battleDisposeRequested.add(*this, &ModuleTest::onDisposeRequested);
        driver.stage().add(multiplayerBattle);
        driver.run("waitFor \"Waiting for your opponent...\" 9");
        if (hasBegun) {
            multiplayerBattle._startTickingEngine();
            other._otherBrokeRules("");
        }
        driver.run(hasBegun ? "key ENTER" : "key ESCAPE");
        EXPECT_FALSE(multiplayerBattle.gui()->panels._isOpened(GuiCoordinator::INSTANT_MESSENGER));
        EXPECT_FALSE(multiplayerBattle.gui()->panels._isOpened(GuiCoordinator::OPTIONS));
        driver.run(hasBegun ? "waitFor Gui_VictoryScreen_Background 3" : "waitFor \"Game closed.\" 3");
        EXPECT_EQ(std::exchange(events, {}), hasBegun ? "" : "over ");
    }
}

// In a multiplayer battle, both players may surrender at almost the same time.
TEST_F(ModuleTest, ThePlayerWhoSurrendersFirstHasLost) {
    begin();
    const ProgramServices program = driver.battle();
    driver.game().battle()->_battleDisposeRequested();
    // The two surrenders are one wait apart. The later one must change neither the result nor the
    // lives: the player has none left only after surrendering first.
    for (const bool isFirst : {true, false}) {
        BattlePlan plan = planOf(findLevel("camp1lev5", "easy"), "player", program.timers);
        plan.isMultiplayer = true;
        BattleModule multiplayerBattle(program, std::move(plan));
        driver.stage().add(multiplayerBattle);
        driver.run("waitFor \"Waiting for your opponent...\" 9");
        multiplayerBattle._startTickingEngine();
        BattleGui& gui = *multiplayerBattle.gui();
        gui._battleDecided.add(*this, &ModuleTest::onDecided);
        if (isFirst) gui._gaveUp();
        driver.run("wait 1");
        gui.order(OperationSurrender(gui.opponent._getOwner()));
        driver.run("wait 1");
        if (!isFirst) gui._gaveUp();
        driver.run("wait 60");
        EXPECT_EQ(std::exchange(events, {}), isFirst ? "lost " : "won ");
        EXPECT_EQ(gui.player._getResources()._lifes() == 0, isFirst);
    }
}

TEST_F(ModuleTest, ABattleCanBeClosedAtAnyTime) {
    // Without a seed argument, the generator gives the same numbers in each run, so a failure can
    // be repeated. The battle lasts 0 to 59 waits. The pause after it is 0 or 1, so some levels
    // start with no wait in between.
    std::mt19937 random;
    for (int i = 0; i < 20; ++i) {
        driver.game()._playLevel("camp1lev5", "easy");
        driver.run("wait " + std::to_string(random() % 60));
        driver.game().battle()->_battleDisposeRequested();
        driver.run("wait " + std::to_string(random() % 2));
    }
    driver.game()._playLevel("camp1lev5", "easy");
    driver.play({"wait 9", "closeWindow"});
    EXPECT_EQ(log, "");
}

TEST_F(ModuleTest, AMissingMapFileIsLoggedAndReturnsToTheMenu) {
    // This is the level object that the game looks up by its id, so the change reaches the game.
    // It is undone before the expectations, as other tests read the same levels.
    LevelVO& level = *campaigns()[0].levels.back();
    const int map = std::exchange(level.mapVoId, RandomMap::ID);  // random maps have no file
    driver.game()._playLevel(level.id, "easy");
    driver.run("wait 5");
    level.mapVoId = map;
    EXPECT_FALSE(isPlaying());
    EXPECT_THAT(log, HasSubstr("Error: "));
    EXPECT_THAT(log, HasSubstr("can't be read"));
}

TEST(BattlePlan, EveryLevelHasAMissionAndAPicture) {
    for (const auto& level : campaigns().front().levels)
        for (const auto& difficulty : level->difficulties) {
            EXPECT_NO_THROW(setupOf({*level, *difficulty}, "player"));
            EXPECT_TRUE(hasSymbol(difficulty->description->pictureId)) << difficulty->description->pictureId;
        }
}

// The tutorial has cheap, fast units, which must not depend on the player's name.
TEST(BattlePlan, AProfileNamedTutorialGetsNoTutorialUnits) {
    const auto unitsOf = [](const std::string& name) {
        return setupOf(findLevel("camp1lev1", "easy"), name).players[0].configuration;
    };
    EXPECT_EQ(unitsOf("tutorial"), unitsOf("player"));
}

}  // namespace
}  // namespace qor
