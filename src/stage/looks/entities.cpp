/*
 * Maps the id of a unit or tower to its constant look through a linear search. Fields that a row
 * leaves out keep the defaults of GEntitySettings, for example the tower shadow and the layer
 * UNIT_EARTH, so aircraft must name both.
 */
#include "stage/looks/entities.h"

namespace qor {
namespace {

constexpr QualityType UNIT = QualityType::SHADOWS_LAND_UNIT, AIRCRAFT = QualityType::SHADOWS_AIR_UNIT;

// A gun with only a pivot has radius 0 and doesn't turn, as in the two animated rows. A
// `shiftAngle` of -45 puts the muzzle 45 degrees counterclockwise from the gun's direction.
constexpr GEntitySettings SETTINGS[] = {
    {.id = "GEntity_Light_Level1", .barWidth = 2.0 / 3, .shadowKind = UNIT},
    {.id = "GEntity_Light_Level3", .gun = {{0, 0}, 10, 0.9}, .hasTop = true, .shadowKind = UNIT},
    {.id = "GEntity_Medium_Level1", .gun = {{0, -5}, 21, 0.85}, .hasTop = true, .shadowKind = UNIT},
    {.id = "GEntity_Heavy_Level1", .shadowKind = UNIT},

    {.id = "GEntity_Air_Level1", .shadowKind = AIRCRAFT, .layer = UNIT_AIR},
    {.id = "GEntity_Air_Level2", .shadowKind = AIRCRAFT, .layer = UNIT_AIR},

    {.id = "GEntity_tower_metal_level1", .gun = {{-3, -11}, 12, 0.82}},
    {.id = "GEntity_tower_nometal_level1", .gun = {{-2, -15}, 12, 0.9, -45}},
    {.id = "GEntity_tower_nometal_O_level1", .gun = {{-1, -13}, 4, 0.9}},
    {.id = "GEntity_tower_antiAir_level1", .gun = {{0, -14}, 20, 0.9}},
    {.id = "GEntity_tower_parez", .shadowTakesTint = true},
    {.id = "GEntity_tower_parez_critical", .gun = {{0, -17}}, .animated = true, .shadowTakesTint = true},
    {.id = "GEntity_tower_parez_slow", .gun = {{-1, -15}}, .animated = true},
};

}  // namespace

const GEntitySettings* _getGEntitySettings(std::string_view id) {
    for (const GEntitySettings& settings : SETTINGS)
        if (settings.id == id) return &settings;
    return nullptr;
}

}  // namespace qor
