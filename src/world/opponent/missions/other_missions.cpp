/*
 * Builds three missions that take no difficulty. The tutorial's scripts just report game events,
 * the campaign goes from tables of text through makeWaves() and makeActions(), and the sandbox
 * binds its actions in code and uses the text form for a single wave. A Mission consists of two
 * scripts, the computer's first and the human's second. Ticks are converted by battleTicks() once,
 * in actionAt() or in the text reader, so neither may be given a converted tick.
 */
#include "world/opponent/mission_actions.h"
#include "world/opponent/missions/missions.h"

namespace qor {
namespace {

// Does for actions bound in code what "@TICK" does in mission texts, with ticks of 1/30 s as well.
MissionAction actionAt(int tick, ActionTemplate make) {
    return {GameConfig::battleTicks(tick), std::move(make)};
}

// This script only notifies the tutorial of events.
Script tutorialScript() {
    Script script;
    // Event numbers start at 0 and FINISH_ACTIONS is included, so each factory gets FINISH_ACTIONS
    // + 1 reactions, and each reaction passes on its own event number and factory. The names are
    // string literals, which live as long as the program, so a pointer to one stays valid after
    // the loop.
    for (const char* factory :
         {"UnitFactoryLightLevel1", "UnitFactoryLightBuggy", "Tank", "UnitFactoryAirLevel2",
          "TowerFactoryNoMetalLevel1Continual", "TowerFactoryMetalLevel1Air", "TowerFactoryParez"})
        for (int event = 0; event <= EntityActionKeepers::FINISH_ACTIONS; ++event)
            script.actions.push_back(actionAt(
                4, bindAction(addReaction, factory,
                              {event, {-1, bindAction(notifyTutorialOfEvent, event, factory), false}})));
    // Tick 80 comes after tick 4, so the reactions above are already registered when the tutorial
    // starts.
    script.actions.push_back(actionAt(80, bindAction(notifyTutorial, "start_tutorial")));
    return script;
}

// `units` counts lanes from 0, but the automatic names count from 1: in wave 4, "search 2 way3
// way5" is about lanes 2 and 4. A lane can be repeated: "Zabak 3 (1, 12) 1 2 2" in wave 16 sends
// two Zabaks on lane 2 at each of the ticks 13, 25 and 37. A mistake in a text shows up only when
// secondCampaignMission() parses it and throws ArgumentError.
const std::vector<WaveRow> CAMPAIGN_WAVES = {
    {"1", 600, "0,0 10,9; 0,15", "Zabak 1 (1, 12) 0 1", "health Zabak 25"},
    {"2", 950, "0,0 18,4; 0,3 11,6; 0,6; 0,9 10,7; 0,12 9,15 16,8; 0,15 29,15",
     "Zabak 1 (1, 12) 0; Zabak 1 (50, 12) 1; Zabak 1 (100, 12) 2; "
     "Zabak 1 (150, 12) 3; Zabak 1 (200, 12) 4; Zabak 1 (250, 12) 5",
     "health Zabak 25"},
    {"3", 1300, "0,0 18,4; 0,3 11,6; 0,6; 0,9 10,7; 0,12 9,15 16,8; 0,15 29,15",
     "Zabak 1 (250, 12) 0; Zabak 1 (200, 12) 1; Zabak 1 (150, 12) 2; "
     "Zabak 1 (100, 12) 3; Zabak 1 (50, 12) 4; Zabak 1 (1, 12) 5",
     "health Zabak 25; search 2 way1"},
    {"4", 1700, "0,0 10,4; 0,5 10,6; 0,10 10,7; 0,15 10,9; 0,2 2,4; 0,7 2,6; 0,9 2,7; 0,3 2,9",
     "Zabak 1 (1, 24) 0 1; Zabak 1 (40, 24) 2 3; Zabak 1 (80, 12) 4 5; Zabak 1 (140, 12) 6 7",
     "health Zabak 25; search 2 way3 way5"},
    {"5", 2000, "0,6; 0,7; 0,8", "Zabak 2 (1, 12) 0; Buggy 3 (80, 12) 1; Zabak 2 (1, 12) 2",
     "search 2 way2; health Zabak 25"},
    {"6", 2500, "0,0; 0,3; 0,6; 0,9; 0,12; 0,15", "Zabak 2 (1, 24) 0 1 2 3 4 5", "health Zabak 25"},
    {"7", 2980, "0,0; 0,3; 0,6; 0,9; 0,12; 0,15",
     "Zabak 2 (1, 12) 0; Zabak 3 (1, 12) 1; Zabak 2 (1, 12) 2; "
     "Zabak 3 (1, 12) 3; Zabak 2 (1, 12) 4; Zabak 3 (1, 12) 5",
     "health Zabak 25; search 2 way4"},
    {"8", 3060, "0,0; 0,3; 0,6; 0,9; 0,12; 0,15",
     "Buggy 1 (1, 12) 0; Buggy 1 (1, 24) 1 2 3 4; Buggy 1 (1, 12) 5", "search 2 way1 way6"},
    {"9", 3140, "22,2; 16,11", "Zabak 3 (1, 24) 0 1", "search 2 all"},
    {"10", 3600, "22,2; 16,11; 0,6; 0,9", "Zabak 4 (1, 24) 0 1; Buggy 3 (80, 24) 2 3",
     "search 2 way1 way2; Zabak 95"},
    {"11", 4000, "1,13 5,13; 1,15 5,15; 1,1 5,10; 1,3 5,12",
     "Zabak 2 (1, 24) 0; Buggy 2 (70, 24) 1; Zabak 2 (90, 12) 2; Buggy 2 (110, 12) 3",
     "Zabak 30; search 2 way1 way3"},
    {"12", 4500, "1,1 8,1 18,3 26,5; 1,2 8,2 18,4 26,6; 1,5 7,5 18,5 26,7; 1,6 7,6 18,6 26,8",
     "Zabak 2 (1, 24) 0; Zabak 2 (1, 12) 1 2; Zabak 2 (1, 24) 3", "Zabak 60"},
    {"13", 5000, "0,6; 0,7; 0,8", "Zabak 2 (1, 24) 0; Buggy 2 (1, 24) 1; Zabak 2 (1, 24) 2", ""},
    {"14", 5500, "1,10 15,4 25,5; 1,12 15,5 25,6; 1,14 15,6 25,7",
     "Buggy 2 (1, 46) 0; Buggy 1 (1, 46) 1; Buggy 2 (1, 46) 2", ""},
    {"15", 5800, "1,12 15,5 25,6; 1,10 15,4 25,5; 1,14 15,6 25,7", "Buggy 4 (170, 24) 0; Tank 1 (1, 1) 1 2",
     ""},
    {"16", 6500, "0,0 5,6 21,6 29,4; 0,7 31,7; 0,8 31,8; 0,15 5,9 21,9 25,15",
     "Zabak 2 (1, 12) 0; Zabak 3 (1, 12) 1 2 2; Zabak 2 (1, 12) 3", ""},
    {"17", 7000, "0,0 5,6 21,6 29,4; 0,7 31,7; 0,8 31,8; 0,15 5,9 21,9 25,15",
     "Tank 2 (120, 24) 0; Tank 2 (40, 24) 1; Tank 2 (1, 24) 2; Tank 2 (80, 24) 3", ""},
    {"18", 149000, "1,1 22,0 30,3; 1,14 22,14 30,11; 1,2 22,4; 1,14 16,13 23,8",
     "Fractor 2 (1, 60) 0 1; Fractor 3 (300, 36) 2 3", ""},
    {"19", 157000, "1,10 14,5 25,6; 1,12 14,6 25,7", "Fractor 4 (1, 36) 0 1", ""},
    {"20", 165000, "1,1; 1,3; 1,5", "Zabak 6 (1, 12) 0 1 2", "search 8 all; Zabak 200"},
    {"21", 165000, "1,10 12,4 24,6; 1,12 12,5 24,7; 1,14 12,6 24,7",
     "Buggy 3 (200, 24) 0; Fractor 4 (1, 36) 1; Buggy 3 (200, 24) 2", "Fractor 350; Buggy 200"},
    {"22", 165000, "1,7 13,4 25,5; 1,9 13,6 25,8", "Fractor 5 (1, 58) 0 1", "end 300"},
};

const std::vector<ActionRow> CAMPAIGN_ACTIONS = {
    {50, "say Primary Objective: Defend your base"},
    {850, "say Enemy find your base from diferent side"},
    {6200, "say Secondary objective:collect 2 000 of rydan"},
};

}  // namespace

Mission tutorialMission() { return {tutorialScript(), tutorialScript()}; }

// These tables contain no "normal/easy" pairs of numbers, so EASY has no effect on them. The
// human's script stays empty.
Mission secondCampaignMission() {
    return {{makeWaves(CAMPAIGN_WAVES, EASY), makeActions(CAMPAIGN_ACTIONS, EASY)}, {}};
}

// A test of most mission actions.
Mission sandboxMission() {
    const std::string laser = "TowerFactoryNoMetalLevel1Continual", antiAir = "TowerFactoryMetalLevel1Air";
    const std::string convoy = "konvoj";

    Script computer;
    const auto addComputerAction = [&](int tick, auto function, const auto&... arguments) {
        computer.actions.push_back(actionAt(tick, bindAction(function, arguments...)));
    };
    for (const int column : {54, 53, 52, 55, 56, 57, 58, 59})
        addComputerAction(10, placeTower, antiAir, GridPoint{column, 12}, 0, 0);
    addComputerAction(2000, sellTower, GridPoint{52, 12}, "");
    computer.actions.push_back(actionAt(2300, showMessage("Ted se zacne prodavat.")));
    // Sells columns 53 to 57 at ticks 2500, 2520, 2540, 2560 and 2580. With the single sales
    // around this loop, all eight towers placed at tick 10 get their turn.
    for (int i = 0; i < 5; ++i) addComputerAction(2500 + 20 * i, sellTower, GridPoint{53 + i, 12}, "");
    addComputerAction(3600, sellTower, GridPoint{58, 12}, "");
    addComputerAction(3620, sellTower, GridPoint{59, 12}, "");
    computer.waves = makeWaves({{"hunters", 800, "39,1", "Zabak 6 (1, 12) 0", ""}}, EASY);
    // readLanes() sets both flags of a waypoint to false and leaves its name empty, so this
    // waypoint must be added after parsing. It carries the name of the convoy instead of a cell.
    // The human's script sends a unit under the same name, so both must keep using `convoy`.
    computer.waves[0].lanes[0].points.push_back({{}, {}, true, true, convoy});

    Script human;
    const auto addHumanAction = [&](int tick, auto function, const auto&... arguments) {
        human.actions.push_back(actionAt(tick, bindAction(function, arguments...)));
    };
    addHumanAction(5, giveUnits, "UnitFactoryLightBuggy", 10);
    addHumanAction(20, placeTower, laser, GridPoint{10, 8}, 1, 0);
    addHumanAction(20, placeTower, laser, GridPoint{10, 9}, 0, 300);
    // Makes eight calls, at ticks 100, 110 and so on up to 170. The last argument adds up to 2 *
    // 2500 + 6 * 12500 = 80000, the same total as 8 * 10000 for the other one.
    for (int tick = 100; tick <= 170; tick += 10)
        addHumanAction(tick, addResources, 10000, tick == 100 || tick == 140 ? 2500 : 12500);
    addHumanAction(200, toggleMode, GridPoint{10, 9}, 1);
    addHumanAction(200, giveUnits, "UnitFactoryAirLevel2", 20);
    Lane route{"konvojova trasa", {{{39, 10}}}};
    // Appends the same two cells four times, so the route has 1 + 4 * 2 = 9 waypoints and leads
    // back and forth.
    for (int i = 0; i < 4; ++i) route.points.insert(route.points.end(), {{{17, 7}}, {{39, 13}}});
    addHumanAction(300, sendNamedUnit, "UnitFactoryHeavyLevel1", route, convoy);
    return {std::move(computer), std::move(human)};
}

}  // namespace qor
