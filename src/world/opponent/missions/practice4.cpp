/*
 * Builds a mission of 25 waves, most of them generated as texts by helpers that append rows.
 * Groups of four light or heavy waves alternate around the long wave 9 from swarm(), and
 * SINGLE_WAVES supplies waves 18, 19, 20 and 25. VALUES holds the strengths and counts that depend
 * on the difficulty. Wave numbers and start ticks are passed in by hand, so moving a group means
 * checking its neighbours too.
 */
#include <fmt/format.h>

#include "world/opponent/missions/missions.h"

namespace qor {
namespace {

struct Values {
    int lightStrength1, lightCount1, heavyStrength1;
    int swarmStrength;
    double swarmGrowth;
    int lightStrength2, lightCount2, heavyStrength2, lightStrength3;
    int heavyZabaks, heavyTanks;
};
// Indexed by Difficulty, so the rows must keep the order of that enum: NORMAL, then EASY.
constexpr Values VALUES[] = {
    {50, 5, 70, 100, 1.07, 130, 5, 150, 400, 5, 3},  // normal
    {40, 3, 60, 90, 1.05, 100, 4, 120, 300, 4, 2},   // easy
};

// Multiplies before dividing, because 12 / 10 alone is 1 in integers. A strength of 130 gives
// Buggies 156.
std::string strengths(int zabak) { return fmt::format("Zabak {}; Buggy {}", zabak, zabak * 12 / 10); }

// Adds four waves of light units. Each lane's units take the direct way or a detour, at random.
void addLightGroup(std::vector<WaveRow>& rows, int start, int strength, int spacing, int firstWave,
                   int count) {
    // Units use only lanes 0 to 3, and the detours are reached through the "random" actions. The
    // detours need explicit names, because the fifth lane would otherwise be called way5 and not
    // way6.
    constexpr const char* LANES =
        "37,1 21,2 12,3; 37,2 21,3 12,8; 37,3 21,4 12,10; 37,4 21,5 12,13; "
        "way6: 37,1 25,11 12,3; way7: 37,2 25,12 12,8; way8: 37,3 25,13 12,10; way9: 37,4 25,14 12,13";
    constexpr const char* RANDOM1 = "random way1: way1 way6; ";
    constexpr const char* RANDOM2 = "random way2: way2 way7; ";
    constexpr const char* RANDOM3 = "random way3: way3 way8; ";
    constexpr const char* RANDOM4 = "random way4: way4 way9; ";
    const std::string all = std::string(RANDOM1) + RANDOM2 + RANDOM3;
    // The count must be at least 3 for a Buggy to appear. A count of 1 would write "Buggy -1",
    // which the parser rejects because it reads only digits.
    const struct {
        std::string units, actions;
    } waves[] = {
        {fmt::format("Zabak {} (1, 12) 1", count), RANDOM2},
        {fmt::format("Zabak {} (1, 12) 1 2", count), std::string(RANDOM2) + RANDOM3},
        {fmt::format("Zabak {0} (1, 12) 0; Buggy {1} (1, 24) 1; Zabak {0} (1, 12) 2", count, count - 2), all},
        {fmt::format("Buggy {0} (1, 24) 0; Zabak {1} (1, 12) 1 2; Buggy {0} (1, 24) 3", count - 2, count - 1),
         all + RANDOM4 + "search 3 way1 way2 way3 way4; "},
    };
    for (int i = 0; i < 4; ++i)
        rows.push_back({std::to_string(firstWave + i), start + spacing * i, LANES, waves[i].units,
                        waves[i].actions + strengths(strength)});
}

// Adds four waves of heavy units.
void addHeavyGroup(std::vector<WaveRow>& rows, int start, int strength, int firstWave, const Values& values) {
    constexpr int STARTS[] = {0, 900, 1700, 2800};
    // The delays let the Tanks go first: in the second wave they leave at ticks 37, 73 and 109,
    // and the first Zabaks at 100 + 12 = 112.
    const std::string units[] = {
        "Buggy 4 (1, 12) 1 2",
        fmt::format("Zabak {0} (100, 12) 1; Tank 3 (1, 36) 2; Zabak {0} (100, 12) 3", values.heavyZabaks),
        "Fractor 1 (1, 70) 0; Fractor 2 (1, 70) 1; Fractor 1 (1, 70) 2",
        fmt::format("Buggy 4 (101, 24) 0; Tank {0} (1, 36) 1 2; Buggy 4 (101, 24) 3", values.heavyTanks),
    };
    for (int i = 0; i < 4; ++i)
        rows.push_back({std::to_string(firstWave + i), start + STARTS[i],
                        "37,12 12,3; 37,13 12,8; 37,14 12,10; 37,15 12,13", units[i],
                        (i == 2 ? "search 6 way1 way2 way3; " : "") + strengths(strength) +
                            fmt::format("; Tank {}; Fractor {}", 3 * strength, 5 * strength)});
}

// Every 60 ticks, sends three ground units on a random lane and three air units on a random lane. The units
// get stronger each time.
WaveRow swarm(int start, const std::string& name, int strength, double growth) {
    std::string lanes = "myWay1: 37,1 32,1; myWay2: 37,5 32,5; myWay3: 37,9 32,9; myWay4: 37,14 32,14";
    std::string units, actions;
    for (int burst = 1; burst <= 20; ++burst) {
        // Each burst adds two lanes with names of their own, so that a "random" action moves only
        // the units of one burst. Burst 1 adds way3 and way4, which are lanes 4 and 5 after the
        // four myWay lanes, hence 2 * burst + 2 for air and 2 * burst + 3 for ground. A delay of
        // 48 sends its first units at 48 + 12 = 60.
        const int air = 4 * burst - 1, ground = 4 * burst, begin = 60 * burst - 12, tick = 60 * burst - 1;
        // The fraction is dropped in every burst and the loss carries over: on easy, 90 becomes 94
        // and then 98. With a growth of 1.05, a strength below 20 would never rise.
        strength = static_cast<int>(strength * growth);
        lanes += fmt::format("; way{}: 37,9 32,9; way{}: 37,14 32,14", air, ground);
        units += fmt::format("Zabak 3 ({0}, 12) {1}; Kamikadze 3 ({0}, 12) {2}; ", begin, 2 * burst + 3,
                             2 * burst + 2);
        // The "random" actions have no tick, so the lanes of all bursts are chosen when the wave
        // starts. Only the strengths wait for the tick of their burst.
        actions += fmt::format(
            "random way{0}: myWay1 myWay2 myWay3 myWay4; random way{1}: myWay1 myWay2 myWay3 myWay4; "
            "@{2} Zabak {3}; @{2} Kamikadze {3}; ",
            ground, air, tick, strength);
        // Applies to the last five bursts, from tick 60 * 16 - 1 = 959 on.
        if (burst >= 16) actions += fmt::format("@{} search 20 myWay1 myWay2 myWay3 myWay4; ", tick);
    }
    return {name, start, lanes, units, actions};
}

const std::vector<WaveRow> SINGLE_WAVES = {
    {"18", 18300, "37,1 23,12 13,13; 37,4 23,14 13,4", "Raptor 4 (1, 24) 0 1", "Raptor 300"},
    {"19", 19300, "37,0; 37,2; 37,4; 37,7; 37,8; 37,9",
     "Tank 3 (1, 36) 0; Tank 4 (1, 36) 1; Tank 3 (1, 36) 2; "
     "Buggy 3 (120, 24) 3; Buggy 4 (120, 24) 4; Buggy 3 (120, 24) 5",
     "search 5 all; Tank 400; Buggy 200"},
    {"20", 20500, "37,1; 37,5; 37,9", "Fractor 1 (1, 100) 0; Fractor 2/1 (1, 100) 1; Fractor 1 (1, 100) 2",
     "search 3 all by type distance; Fractor 4400"},
    {"25", 24900, "38,4", "Zabak 20 (1, 20) 0", "Zabak 550/500; end 400"},
};

// The warning comes 2800 ticks before wave 9, the only one with Kamikadzes.
const std::vector<ActionRow> ACTIONS = {
    {50, "say Defend your base! Be quick!"},
    {7200, "say Radar has detected Kamikadze!  Prepare your defense!"},
};

}  // namespace

Mission practice4(Difficulty difficulty) {
    const Values& values = VALUES[difficulty];
    std::vector<WaveRow> rows = SINGLE_WAVES;
    addLightGroup(rows, 700, values.lightStrength1, 700, 1, values.lightCount1);
    addHeavyGroup(rows, 3500, values.heavyStrength1, 5, values);
    rows.push_back(swarm(10000, "9", values.swarmStrength, values.swarmGrowth));
    addLightGroup(rows, 11500, values.lightStrength2, 700, 10, values.lightCount2);
    addHeavyGroup(rows, 14300, values.heavyStrength2, 14, values);
    // The count is 5 on both difficulties; only the strength differs, 400 or 300.
    addLightGroup(rows, 22000, values.lightStrength3, 700, 21, 5);
    return {{makeWaves(rows, difficulty), makeActions(ACTIONS, difficulty)}, {}};
}

}  // namespace qor
