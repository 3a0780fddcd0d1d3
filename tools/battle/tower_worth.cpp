/*
 * Plays one battle without a picture per measurement, to find how much experience a tower gains
 * from a passing column for the gold paid. worthOf() builds, upgrades and sets the weapon before
 * START, then compares the tower's experience at START and END. printTowerTable() runs it for a
 * fixed list of pairs of tower and opponent, with both weapons and four levels, which makes 40
 * battles.
 */
#include "tools/battle/tower_worth.h"

#include <fmt/format.h>

#include "tools/battle/run.h"
#include "world/entities/entity.h"
#include "world/opponent/mission_language.h"

namespace qor {
namespace {

constexpr int START = 1500, END = 5000;
constexpr GridPoint BESIDE_THE_WAY{28, 10};

}  // namespace

TowerWorth worthOf(const std::string& tower, int level, int mode, const std::string& units) {
    // The health setting needs the kind without the count: "Zabak 8" gives "Zabak". A text without
    // a space is used whole.
    const std::string kind = units.substr(0, units.find(' '));
    Mission mission(Script{
        makeWaves({{"1", START, "44,8", units + " (1, 12) 0", "health " + kind + " 100000"}}, NORMAL), {}});
    NoBattleView noPicture;
    BattleRun battle(BattleEngine::Setup{"maps/s_map_01_Planinka.mapDef",
                                         {{{"Player1", "3", 0, 100'000, 1000}, "Player1"},
                                          {{"Player2", "1", 1, 1000, 30}, "Player2"}},
                                         std::move(mission)},
                     noPicture);
    const auto playUntil = [&](int tick) {
        while (battle.ticks() < tick) battle.tick();
    };
    const std::string place = fmt::format("{} {}", BESIDE_THE_WAY._x, BESIDE_THE_WAY._y);
    // Turns a refusal into an exception, so that a tower which wasn't built or upgraded can't end
    // up in the table with a wrong level.
    const auto order = [&](const std::string& words) {
        const std::string refusal = battle.order(words);
        if (!refusal.empty()) throw ArgumentError(words + ": " + refusal);
    };
    playUntil(5);
    order("build " + tower + " " + place);
    for (int raised = 1; raised < level; ++raised) {
        playUntil(300 * raised);
        order("upgrade " + place);
    }
    playUntil(300 * level);
    // Mode 0 gets no order. Modes count from 0 here, while the table shows them from 1.
    if (mode > 0) order(fmt::format("mode {} {}", place, mode));
    playUntil(START);
    // The list has an entry because a refused build order has thrown above. The reference is used
    // again after END, so the tower must last that long.
    const Entity& built = *battle.human()._getOwner()._getTowers().front();
    const double before = built._getEconomicModule()._getExperiences();
    playUntil(END);
    return {built._getEconomicModule()._getBuildGoldCost(),
            built._getEconomicModule()._getExperiences() - before};
}

void printTowerTable() {
    const struct {
        const char *name, *factory, *units;
    } rows[] = {
        {"laser against Zabaks", "TowerFactoryNoMetalLevel1Continual", "Zabak 8"},
        {"laser against Fractors", "TowerFactoryNoMetalLevel1Continual", "Fractor 4"},
        {"rocket against Zabaks", "TowerFactoryMetalLevel1", "Zabak 8"},
        {"rocket against Fractors", "TowerFactoryMetalLevel1", "Fractor 4"},
        {"anti-air against Kamikadzes", "TowerFactoryMetalLevel1Air", "Kamikadze 8"},
    };
    fmt::print(
        "Damage that a tower does to a column for each 100 coondies paid, by level.\n\n"
        "| tower and weapon | 1 | 2 | 3 | 4 |\n|---|---|---|---|---|\n");
    for (const auto& [name, factory, units] : rows)
        for (const int mode : {0, 1}) {
            fmt::print("| {}, {} |", name, mode + 1);
            for (const int level : {1, 2, 3, 4}) {
                const TowerWorth worth = worthOf(factory, level, mode, units);
                // The damage is a double, so nothing is cut off before rounding: a damage of 450
                // for a price of 300 prints 150.
                fmt::print(" {:.0f} |", 100 * worth.damage / worth.paid);
            }
            fmt::print("\n");
        }
}

}  // namespace qor
