/*
 * Keeps the looks of beams and projectiles in two constant tables, each with its own lookup
 * function. Both functions share one search template and return a pointer into the table, or null.
 */
#include "stage/looks/shots.h"

namespace qor {
namespace {

// The values follow the order of the fields: id, start, main, end, spread. The last row has an
// empty `main`, so it names no animation between muzzle and target, and its end shifts by up to 8
// pixels.
constexpr FreeShotSettings BEAMS[] = {
    {"laserPernament", "laserStart", "laserMain", "laserEnd"},
    {"laserImpulse", "laserTinFireStart", "laserTinMain", "LASER_END_EXPLOSIION"},
    {"FlagShot", "EFFECT_FLAG_LUNCH", "", "EFFECT_FLAG_EXPLOSTION", 8},
};

// `startSpread` moves the start of the flight, but the launch animation follows it only where
// `launchesAtMuzzle` is false. The slow shots therefore flash at the muzzle although they start up
// to 8 pixels away.
constexpr FlyShotSettings PROJECTILES[] = {
    {.id = "rocket",
     .launch = "effectRocketLaunchMini",
     .fly = "FLYSHOT_SMALLSHOT_1",
     .explosion = "EFFECT_EXPLOSTION_3",
     .pointsAtTarget = true,
     .goalSpread = 8},
    {.id = "rocket2",
     .launch = "effectRocketLaunchMini2",
     .fly = "FLYSHOT_SMALLSHOT_3",
     .explosion = "EFFECT_EXPLOSTION_4",
     .pointsAtTarget = true,
     .goalSpread = 8},
    {.id = "SLOW_SHOT_RANDOM_START",
     .launch = "Effect_Slow_Lunch",
     .fly = "Effect_Slow_FlyShot",
     .explosion = "Effect_Slow_Explostion",
     .fliesInCurve = true,
     .startSpread = 8,
     .goalSpread = 5},
    {.id = "SLOW_SHOT_RANDOM_START_BIG",
     .launch = "Effect_Slow_Lunch",
     .fly = "Effect_Slow_FlyShot_Big",
     .explosion = "Effect_Slow_Explostion_Big",
     .fliesInCurve = true,
     .startSpread = 8,
     .goalSpread = 5},
    {.id = "AIR_LEVEL_2_SHOT",
     .launch = "EFFECT_FLAG_LUNCH",
     .fly = "FLYSHOT_SMALLSHOT_2",
     .explosion = "EFFECT_AIR_LEVEL_2_EXPLOSTION",
     .startSpread = 8,
     .goalSpread = 5,
     .launchesAtMuzzle = false},
    {.id = "FLAG_BIG",
     .launch = "EFFECT_FLAG_LUNCH",
     .fly = "FLYSHOT_ROCKET_FLAG_1",
     .explosion = "EffectHitFlagBig_1",
     .goalSpread = 5},
    {.id = "LIGHT_LEVEL_3_SHOT",
     .launch = "EFFECT_FLAG_LUNCH",
     .fly = "FLYSHOT_ROCKET_1",
     .explosion = "Effect_Light_Level_2_Explostion",
     .startSpread = 8,
     .goalSpread = 5,
     .launchesAtMuzzle = false},
};

// The table is passed by reference so that it stays an array and the address of a row outlives the
// call. The return type becomes a pointer to the table's own constant row type.
template <class Table>
auto find(const Table& table, std::string_view id) -> decltype(&table[0]) {
    for (const auto& row : table)
        if (row.id == id) return &row;
    return nullptr;
}

}  // namespace

const FreeShotSettings* _getFreeShotSettings(std::string_view id) { return find(BEAMS, id); }
const FlyShotSettings* _getFlycShotSettings(std::string_view id) { return find(PROJECTILES, id); }

}  // namespace qor
