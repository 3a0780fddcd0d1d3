#include "stage/looks/entities.h"

namespace qor {
namespace {

using Look = GEntitySettings;
constexpr Point CENTRE{0.5, 0.5}, CORNER{0, 0};
constexpr QualityType UNIT = QualityType::SHADOWS_LAND_UNIT, AIRCRAFT = QualityType::SHADOWS_AIR_UNIT,
                      TOWER = QualityType::SHADOWS_LAND_TOWER;

constexpr Look LOOKS[] = {
    {.id = "GEntity_Light_Level1",
     .layer = UNIT_EARTH,
     .shadowKind = UNIT,
     .body = {CENTRE, {-1, -2}},
     .shadow = {CENTRE, {-4, 2}, false},
     .gun = {},
     .barWidth = 2.0 / 3},
    {.id = "GEntity_Light_Level3",
     .layer = UNIT_EARTH,
     .shadowKind = UNIT,
     .body = {CENTRE, {-1, -1}},
     .shadow = {CENTRE, {-3, 2}, false},
     .gun = {{0, 0}, 10, 0.9},
     .top = Look::Picture{CENTRE, {0, -5}}},
    {.id = "GEntity_Medium_Level1",
     .layer = UNIT_EARTH,
     .shadowKind = UNIT,
     .body = {CENTRE, {-1, -1}},
     .shadow = {CENTRE, {-4, 3}, false},
     .gun = {{0, -5}, 21, 0.85},
     .top = Look::Picture{CENTRE, {-1, -5}}},
    {.id = "GEntity_Heavy_Level1",
     .layer = UNIT_EARTH,
     .shadowKind = UNIT,
     .body = {CENTRE, {-1, -2}},
     .shadow = {CORNER, {-28, -14}, false},
     .gun = {}},

    {.id = "GEntity_Air_Level1",
     .layer = UNIT_AIR,
     .shadowKind = AIRCRAFT,
     .body = {CENTRE, {0, -5}},
     .shadow = {CENTRE, {-10, 15}, false},
     .gun = {}},
    {.id = "GEntity_Air_Level2",
     .layer = UNIT_AIR,
     .shadowKind = AIRCRAFT,
     .body = {CENTRE, {0, 0}},
     .shadow = {CENTRE, {-10, 20}, false},
     .gun = {}},

    {.id = "GEntity_tower_metal_level1",
     .layer = UNIT_EARTH,
     .shadowKind = TOWER,
     .body = {CENTRE, {-2, -7}},
     .shadow = {CORNER, {-25, -4}, false},
     .gun = {{-3, -11}, 12, 0.82}},
    {.id = "GEntity_tower_nometal_level1",
     .layer = UNIT_EARTH,
     .shadowKind = TOWER,
     .body = {CENTRE, {-2, -6}},
     .shadow = {CORNER, {-29, -6}, false},
     .gun = {{-2, -15}, 12, 0.9, -45}},
    {.id = "GEntity_tower_nometal_O_level1",
     .layer = UNIT_EARTH,
     .shadowKind = TOWER,
     .body = {CENTRE, {2, -8}},
     .shadow = {CENTRE, {-11, 5}, false},
     .gun = {{1, -13}, 4, 0.9}},
    {.id = "GEntity_tower_antiAir_level1",
     .layer = UNIT_EARTH,
     .shadowKind = TOWER,
     .body = {CENTRE, {-2, -9}},
     .shadow = {CORNER, {-30, -16}, false},
     .gun = {{0, -14}, 20, 0.9}},
    {.id = "GEntity_tower_parez",
     .layer = UNIT_EARTH,
     .shadowKind = TOWER,
     .body = {CENTRE, {-2, -2}},
     .shadow = {CENTRE, {-12, 7}},
     .gun = {}},
    {.id = "GEntity_tower_parez_critical",
     .layer = UNIT_EARTH,
     .shadowKind = TOWER,
     .body = {CENTRE, {-1, -7}},
     .shadow = {CENTRE, {-15, 9}},
     .gun = {{0, -17}},
     .animated = true},
    {.id = "GEntity_tower_parez_slow",
     .layer = UNIT_EARTH,
     .shadowKind = TOWER,
     .body = {CENTRE, {-1, -6}},
     .shadow = {CENTRE, {-15, 9}, false},
     .gun = {{-1, -15}},
     .animated = true},
};

}  // namespace

const GEntitySettings* _getGEntitySettings(std::string_view id) {
    for (const Look& look : LOOKS)
        if (look.id == id) return &look;
    return nullptr;
}

}  // namespace qor
