/*
 * Measures towers by playing a separate battle without a picture for each measurement, and prints
 * the results as a table. measureTower() gives its orders at fixed ticks, so that the tower has
 * its level and weapon before the column sets off at START, and takes the growth of the tower's
 * experience up to END as the damage. printTowerTable() finds the towers among the player's own
 * factories and measures their weapons at levels 1 to 4.
 */
#include "tools/battle/tower_comparison.h"

#include <fmt/format.h>

#include <algorithm>

#include "tools/battle/headless_battle.h"
#include "world/config/entity_factory.h"
#include "world/entities/entity.h"
#include "world/opponent/mission_language.h"

namespace qor {
namespace {

constexpr int START = 1500, END = 5000;
constexpr GridPoint TOWER_CELL{28, 10};

}  // namespace

MeasuredTower measureTower(const std::string& tower, int level, int mode, const std::string& units) {
    const std::string kind = units.substr(0, units.find(' '));
    Mission mission(Script{
        makeWaves({{"1", START, "44,8", units + " (1, 12) 0", "health " + kind + " 100000"}}, NORMAL), {}});
    IBattleView noPicture;
    HeadlessBattle battle(BattleEngine::Setup{"maps/s_map_01_Planinka.mapDef",
                                              {{{"Player1", "3", 0, 100'000, 1000}, "Player1"},
                                               {{"Player2", "1", 1, 1000, 30}, "Player2"}},
                                              std::move(mission)},
                          noPicture);
    // Takes an absolute tick and does nothing once that is reached, so the calls below must come
    // in rising order.
    const auto runUntil = [&](int tick) {
        while (battle.ticks() < tick) battle.tick();
    };
    const std::string cell = fmt::format("{} {}", TOWER_CELL._x, TOWER_CELL._y);
    const auto order = [&](const std::string& words) {
        const std::string refusal = battle.order(words);
        if (!refusal.empty()) throw ArgumentError(words + ": " + refusal);
    };
    runUntil(5);
    battle.human()._getEntityFactoryByFactoryName(tower)->_getSettings().gui->lockedInGui = false;
    order("build " + tower + " " + cell);
    // For level 4, the upgrades come at ticks 300, 600 and 900, and the mode at 1200. 300 * level
    // mustn't exceed START, or the column would set off before the tower is ready.
    for (int upgraded = 1; upgraded < level; ++upgraded) {
        runUntil(300 * upgraded);
        order("upgrade " + cell);
    }
    runUntil(300 * level);
    if (mode > 0) order(fmt::format("mode {} {}", cell, mode));
    runUntil(START);
    const Entity& built = *battle.human()._getOwner()._getTowers().front();
    const double before = built._getEconomicModule()._getExperiences();
    runUntil(END);
    return {built._getEconomicModule()._getBuildGoldCost(),
            built._getEconomicModule()._getExperiences() - before};
}

void printTowerTable() {
    fmt::print(
        "Damage that a tower does to a column for each 100 coondies paid, by level.\n\n"
        "| tower and weapon | 1 | 2 | 3 | 4 |\n|---|---|---|---|---|\n");
    IBattleView noPicture;
    // This battle is never advanced. It only supplies the list of factories, and must live as long
    // as the loop uses them.
    HeadlessBattle any(duelSetup(1, {"Left", "Right"}), noPicture);
    for (const auto& tower : any.human()._getTowerFactories())
        for (const auto& weapon : tower->_getSettings().fire) {
            if (!tower->_getSettings().gui->showInGui) continue;  // higher levels are measured below
            // A weapon without "ground" among its attack types meets only the Kamikadzes, and the
            // others meet only the three remaining kinds.
            const bool onlyAir =
                !std::ranges::count(weapon->parts.attackFactory->_getAttackTypes(), "ground");
            const int mode = weapon->parts.fireMode;
            for (const char* units : {"Zabak 8", "Tank 6", "Fractor 4", "Kamikadze 8"}) {
                if (onlyAir != (units == std::string("Kamikadze 8"))) continue;
                fmt::print("| {} {} against {} |", tower->_getProductionInfo().entityName, mode + 1, units);
                for (const int level : {1, 2, 3, 4}) {
                    const MeasuredTower measured = measureTower(tower->_getFactoryName(), level, mode, units);
                    fmt::print(" {:.0f} |", 100 * measured.damage / measured.price);
                }
                fmt::print("\n");
            }
        }
}

}  // namespace qor
