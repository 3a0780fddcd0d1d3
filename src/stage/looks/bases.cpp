/*
 * Holds the looks of the bases in a constant table and finds a row by its id. A row places the
 * building picture, then lists for states 0 to 4 the explosions and the number of smoking points;
 * the two classic bases add lamps, a light and a radar. The rows contain vectors, so the table is
 * filled at program start and must not be queried from the initialisation of globals in other
 * source files. Callers get a pointer into the table and own nothing.
 */
#include "stage/looks/bases.h"

namespace qor {
namespace {

// The texts are ids that must match the animation's own id letter by letter, so correct a spelling
// only in both places at once.
constexpr std::string_view BIG = "EFFECT_EXPLOSTION_2", SMALL = "EFFECT_EXPLOSTION_5_SMALL",
                           FLASH = "EFFECT_FLAG_EXPLOSTION";
constexpr std::string_view DIM = "BUILDING_FADE_02", BRIGHT = "BUILDING_FADE_01";

// For the classic bases, `origin` is the top left corner of the picture, so their points can be
// read off the picture in pixels. On the right, registration point {1, 0.5} and size 272 x 560
// give -1 * 272 = -272 and -0.5 * 560 = -280; change these three fields together. The list for
// state 0 is empty because nothing has exploded yet. No entry of `smokeCounts` may exceed the
// number of points in `smoke`: the last counts, 3 and 6, use all of them.
const BaseGraphics BASES[] = {
    {.id = "CLASSIC_BASE_LEFT",
     .building = "Building_BaseLeft_Classic",
     .size = {272, 560},
     .layer = AURA_EARTH,
     .registrationPoint = {0, 0.5},
     .origin = {0, -280},
     .explosions = {{{},
                     {{BIG, {178, 178}}, {BIG, {170, 350}}, {SMALL, {100, 436}}},
                     {{BIG, {178, 190}},
                      {BIG, {124, 214}},
                      {SMALL, {186, 290}},
                      {FLASH, {170, 350}},
                      {SMALL, {100, 440}}},
                     {{BIG, {70, 70}},
                      {SMALL, {100, 440}},
                      {FLASH, {52, 152}},
                      {FLASH, {110, 190}},
                      {FLASH, {84, 300}},
                      {SMALL, {186, 290}}},
                     {{BIG, {92, 292}},
                      {BIG, {70, 70}},
                      {SMALL, {100, 440}},
                      {BIG, {92, 292}},
                      {BIG, {70, 70}},
                      {SMALL, {100, 440}}}}},
     .smoke = {{148, 213}, {44, 268}, {103, 355}},
     .smokeCounts = {0, 0, 1, 2, 3},
     .lamps = {{DIM, 1, {22, 160}},
               {DIM, 25, {40, 177}},
               {DIM, 25, {40, 211}},
               {DIM, 1, {20, 230}},
               {BRIGHT, 30, {114, 21}},
               {BRIGHT, 15, {181, 125}},
               {BRIGHT, 1, {205, 206}},
               {BRIGHT, 1, {204, 294}},
               {BRIGHT, 15, {185, 401}},
               {BRIGHT, 30, {117, 507}}},
     .light = {-8, 13},
     .radar = {120, 320}},

    {.id = "CLASSIC_BASE_RIGHT",
     .building = "Building_BaseRight_Classic",
     .size = {272, 560},
     .layer = AURA_EARTH,
     .registrationPoint = {1, 0.5},
     .origin = {-272, -280},
     .explosions = {{{},
                     {{BIG, {60, 163}}, {BIG, {60, 330}}, {SMALL, {116, 380}}},
                     {{BIG, {206, 280}}, {SMALL, {93, 350}}, {SMALL, {122, 430}}},
                     {{BIG, {146, 406}},
                      {BIG, {200, 350}},
                      {SMALL, {44, 290}},
                      {BIG, {201, 290}},
                      {BIG, {153, 227}},
                      {SMALL, {98, 174}},
                      {BIG, {124, 127}}},
                     {{SMALL, {93, 350}},
                      {BIG, {200, 350}},
                      {BIG, {44, 290}},
                      {BIG, {201, 290}},
                      {SMALL, {33, 260}},
                      {BIG, {45, 250}}}}},
     .smoke = {{139, 179}, {228, 239}, {56, 298}},
     .smokeCounts = {0, 0, 1, 2, 3},
     .lamps = {{DIM, 1, {251, 159}},
               {DIM, 25, {235, 178}},
               {DIM, 25, {237, 208}},
               {DIM, 1, {256, 224}},
               {BRIGHT, 30, {164, 20}},
               {BRIGHT, 15, {97, 125}},
               {BRIGHT, 1, {70, 212}},
               {BRIGHT, 1, {65, 291}},
               {BRIGHT, 15, {93, 403}},
               {BRIGHT, 30, {159, 505}}},
     .light = {176, 12},
     .radar = {98, 318}},

    {.id = "BASE_CIRCLE",
     .building = "Building_BaseCircle",
     .size = {180, 162},
     .layer = EFFECT_EARTH,
     .registrationPoint = {0.5, 0.5},
     .origin = {0, 0},
     .explosions =
         {{{},
           {{BIG, {50, 70}}, {BIG, {70, 70}}, {SMALL, {90, 70}}, {FLASH, {110, 70}}, {BIG, {50, 70}}},
           {{BIG, {70, 70}}, {SMALL, {90, 70}}},
           {{FLASH, {110, 70}}, {BIG, {50, 70}}, {BIG, {70, 70}}},
           {{SMALL, {90, 70}}}}},
     .smoke = {{50, 50}, {60, 50}, {70, 50}, {80, 50}, {90, 50}, {100, 50}},
     .smokeCounts = {0, 1, 2, 3, 6}},
};

}  // namespace

const BaseGraphics* _getBaseGraphics(std::string_view id) {
    // The loop variable has to be a reference, because its address is returned and a copy would be
    // gone after the loop.
    for (const BaseGraphics& base : BASES)
        if (base.id == id) return &base;
    return nullptr;
}

}  // namespace qor
