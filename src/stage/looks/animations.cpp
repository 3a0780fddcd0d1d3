/*
 * Holds the table of animations and finds them by id. Small functions build the settings of
 * families that differ in a few values, such as explosions, projectiles and beams, and
 * makeAnimations lists their results together with the single entries. allAnimations turns that
 * list into a map on its first call, and the two lookups return pointers into the map, or null for
 * an unknown id.
 */
#include "stage/looks/animations.h"

#include <map>

namespace qor {
namespace {

using Loop = RenderLoopDefinition;
using QualityType::AURA_FROM_EXPLOSTION;
using QualityType::LIGHT;
using QualityType::SHADOWS_LAND_TOWER;

// A large count, not a true endless loop: frames 8 to 27 repeated 9999 times last about 200,000
// frames. Where an entry has heldSegments, it gives the positions of such segments in the loop,
// counted from 0, so inserting a segment into a loop means renumbering that list.
constexpr int HELD = 9999;  // repeats of a segment that plays until the animation's owner ends it
// Puts the middle of the picture's lower edge on the animation's position, so a flame or beam that
// rotates or stretches grows away from that point.
constexpr Point BOTTOM{0.5, 1};

// Entries with this loop also set autoRemove to false, because the loop has no end at which they
// could be removed.
const Loop ENDLESS{Loop::SIMPLE_LOOP};
// Opening, held part and ending. With `end` 44 the ending is frames 28 to 44, longer than the 28
// to 33 of the other beam parts, while the first two segments are the same for all three parts.
Loop beamLoop(int end) { return {Loop::ADVANCED_LOOP_NO_REPEAT, {{0, 7}, {8, 27, HELD}, {28, end}}}; }

// The scorch mark is the last parameter, so entries that leave one also pass EFFECT_EARTH,
// although it is the default.
AnimationSettings explosion(std::string_view id, std::string_view picture, StageLayer layer = EFFECT_EARTH,
                            bool leavesScorchMark = false) {
    return {
        .id = id, .elements = {{.picture = picture, .layer = layer}}, .leavesScorchMark = leavesScorchMark};
}

// The id and picture are stored as views, so they must outlive the table; the callers pass
// literals. In ARGB, 0xFFFFCC66 is opaque, 0x80000000 is black at about half opacity and the
// default 0 is fully transparent. autoRemove is off because a shot has to last as long as its
// flight.
AnimationSettings projectile(std::string_view id, std::string_view picture, uint32_t trailColor = 0,
                             Point registration = {0.5, 0.5}) {
    return {.id = id,
            .elements = {{.picture = picture,
                          .layer = UNIT_AIR,
                          .layerIsRelative = true,
                          .registrationPoint = registration,
                          .rotates = true,
                          .smooth = true,
                          .still = true,
                          .trailColor = trailColor}},
            .autoRemove = false};
}

// The id doubles as the picture's name, so one can't be renamed without the other. Unlike
// projectile, this plays an endless loop and sets neither rotation nor a trail colour.
AnimationSettings slowingShot(std::string_view id) {
    return {.id = id,
            .elements = {{.picture = id, .layerIsRelative = true, .loop = ENDLESS}},
            .autoRemove = false,
            .angleStep = 0};
}

AnimationSettings flare(std::string_view id, std::string_view picture) {
    return {.id = id,
            .elements = {{.picture = picture,
                          .layer = AURA_AIR,
                          .registrationPoint = BOTTOM,
                          .rotates = true,
                          .smooth = true,
                          .kind = LIGHT,
                          .blend = Blend::lighten}},
            .angleStep = 10};
}

// Sets no rotation or stretching, since a beam's direction and length are left to beamBody.
// Additive blending brightens what lies beneath.
ComplexElement beamEnd(std::string_view picture, Loop loop = {}) {
    return {.picture = picture, .layerIsRelative = true, .loop = loop, .kind = LIGHT, .blend = Blend::add};
}
// Pinned at its bottom centre, then turned and stretched, so that one picture can span different
// distances between the beam's ends. `loop` comes before `blend`, so laserTinMain passes {} to
// reach the blend.
ComplexElement beamBody(std::string_view picture, Loop loop = {}, Blend blend = Blend::normal) {
    return {.picture = picture,
            .layerIsRelative = true,
            .registrationPoint = BOTTOM,
            .rotates = true,
            .smooth = true,
            .stretches = true,
            .loop = loop,
            .blend = blend};
}

struct Lamp {
    IntPoint at;
    int startFrame;
};
// `registration` and `shift` together place the wall: 0.5 with 18 puts its centre at x 18, 1 with
// 35 its right edge at 35, and 0 with 0 its left edge at 0. The lamps have offsets of their own,
// so a change of `shift` doesn't move them.
AnimationSettings mapEdge(std::string_view id, std::string_view picture, double registration, int shift,
                          const std::vector<Lamp>& lamps) {
    AnimationSettings wall{.id = id,
                           .elements = {{.picture = picture,
                                         .layer = GRAPHICS_GUI,
                                         .registrationPoint = {registration, 0},
                                         .shift = {shift, 0},
                                         .still = true}},
                           .autoRemove = false};
    // The lamps follow the wall in the list and share its layer, where objects added later lie on
    // top. Listed first, they could vanish behind the wall.
    for (const auto& [at, startFrame] : lamps)
        wall.elements.push_back({.picture = "Effect_MapSeparator_Dioda",
                                 .layer = GRAPHICS_GUI,
                                 .shift = at,
                                 .loop = ENDLESS,
                                 .startFrame = startFrame,
                                 .kind = LIGHT});
    return wall;
}
// One column of lamps for a side wall. The start frames mirror about the middle: the lamps at 253
// and 304 start at frame 60, 20 frames ahead of those at 165 and 393, so the pattern runs from the
// middle towards both ends.
std::vector<Lamp> lampsAt(int x) {
    return {{{x, 24}, 1},   {{x, 113}, 20}, {{x, 165}, 40}, {{x, 253}, 60},
            {{x, 304}, 60}, {{x, 393}, 40}, {{x, 444}, 20}, {{x, 534}, 1}};
}

std::vector<AnimationSettings> makeAnimations() {
    const Loop buildLoop1{Loop::ADVANCED_LOOP_NO_REPEAT, {{0, 35}, {36, 43, HELD}, {44, 69}}};
    // Segments 1, 3, 5 and 6 are held, as the entry's heldSegments repeats. Segments 5 and 6
    // adjoin, so leaving frames 121 to 124 leads straight to 125 to 128. The building, its shadow
    // and its background share this loop so that they stay in step.
    const Loop buildLoop2{Loop::ADVANCED_LOOP_NO_REPEAT,
                          {{0, 31},
                           {32, 62, HELD},
                           {63, 77},
                           {78, 93, HELD},
                           {94, 120},
                           {121, 124, HELD},
                           {125, 128, HELD},
                           {129, 164}}};
    // The sole segment has index 0, hence heldSegments {0} in the entry. BaseOnMap calls _finish
    // to release it when less smoke is due.
    const Loop smokeLoop{Loop::ADVANCED_LOOP, {{60, 70, HELD}}};
    const ComplexElement arrow{.picture = "AnimationArrow",
                               .layer = UNIT_AIR,
                               .layerIsRelative = true,
                               .registrationPoint = BOTTOM,
                               .rotates = true,
                               .smooth = true,
                               .stretches = true,
                               .still = true};
    // Works on a copy, so that one arrow's changes don't reach the others. animationArrow asks for
    // four, 20 pixels left, below, right and above; the two above and below pass true for
    // `orbits`.
    const auto arrowAt = [&](IntPoint shift, bool orbits) {
        ComplexElement shifted = arrow;
        shifted.shift = shift;
        shifted.orbits = orbits;
        return shifted;
    };

    // An id and its picture are separate names. They may differ in case alone, as
    // EffectHitFlagBig_1 and EFFECTHITFLAGBIG_1 do, and two ids may share a picture, as
    // FLYSHOT_ROCKET_1 and FLYSHOT_ROCKET_FLAG_1 do. Where showsOneAtRandom is set, the elements
    // are alternatives.
    return {
        // Beams
        {.id = "laserStart", .elements = {beamEnd("freeShotLaserStart", beamLoop(33))}, .heldSegments = {1}},
        {.id = "laserMain",
         .elements = {beamBody("freeShotLaserMain", beamLoop(33))},
         .angleStep = 0,
         .heldSegments = {1}},
        {.id = "laserEnd", .elements = {beamEnd("freeShotLaserEnd", beamLoop(44))}, .heldSegments = {1}},
        {.id = "laserTinFireStart",
         .elements = {{.picture = "Effect_Laser_Tower_Fire",
                       .layerIsRelative = true,
                       .registrationPoint = {0.5, 0.7},
                       .rotates = true,
                       .smooth = true,
                       .stretches = true,
                       .kind = LIGHT,
                       .blend = Blend::add}},
         .angleStep = 10},
        {.id = "laserTinStart", .elements = {beamEnd("freeShotLaserTinStart")}},
        {.id = "laserTinMain",
         .elements = {beamBody("freeShotLaserTinMain", {}, Blend::add)},
         .angleStep = 0},
        {.id = "laserTinEnd", .elements = {beamEnd("freeShotLaserTinEnd")}},
        {.id = "LASER_END_EXPLOSIION",
         .elements = {{.picture = "Effect_Laser_Tower_Hit_1", .kind = LIGHT},
                      {.picture = "Effect_Laser_Tower_Hit_2", .kind = LIGHT},
                      {.picture = "Effect_Laser_Tower_Hit_3", .kind = LIGHT}},
         .showsOneAtRandom = true},

        // Muzzle flashes and projectiles
        flare("effectRocketLaunchMini", "Effect_Rocket_Launch2"),
        flare("effectRocketLaunchMini2", "Effect_Rocket_Launch3"),
        {.id = "EFFECT_FLAG_LUNCH", .elements = {{.picture = "Effect_RocketSmokeSmall_1", .kind = LIGHT}}},
        {.id = "Effect_Slow_Lunch",
         .elements = {{.picture = "Effect_Slow_Lunch_1", .registrationPoint = {0.42, 0.49}, .kind = LIGHT},
                      {.picture = "Effect_Slow_Lunch_2", .registrationPoint = {0.5, 0.58}, .kind = LIGHT},
                      {.picture = "Effect_Slow_Lunch_3", .kind = LIGHT}},
         .showsOneAtRandom = true},
        projectile("FLYSHOT_SMALLSHOT_1", "FlyShot_SmallShot_1", 0, {0.4, 0.7}),
        projectile("FLYSHOT_SMALLSHOT_2", "FlyShot_SmallShot_2", 0xFFFFFFCC),
        projectile("FLYSHOT_SMALLSHOT_3", "FlyShot_SmallShot_3"),
        projectile("FLYSHOT_ROCKET_1", "FlyShot_Rocket_1", 0xFFFFCC66),
        projectile("FLYSHOT_ROCKET_FLAG_1", "FlyShot_Rocket_1", 0x80000000),
        slowingShot("Effect_Slow_FlyShot"),
        slowingShot("Effect_Slow_FlyShot_Big"),

        // Hits and explosions
        {.id = "EFFECT_FLAG_EXPLOSTION",
         .elements = {{.picture = "Effect_HitFlag_1", .layer = EFFECT_AIR},
                      {.picture = "Effect_HitFlag_2", .layer = EFFECT_AIR}},
         .showsOneAtRandom = true},
        explosion("EffectHitFlagBig_1", "EFFECTHITFLAGBIG_1", EFFECT_AIR),
        explosion("EFFECT_HEAVY_LEVEL1_EXPLOSTION", "EFFECT_HEAVY_LEVEL1_EXPLOSTION", EFFECT_AIR),
        explosion("Effect_Slow_Explostion_Big", "Effect_Slow_Explostion_Big", EFFECT_AIR),
        explosion("EFFECT_HIT_2", "Effect_Hit_2"),
        explosion("EFFECT_EXPLOSTION_2", "Effect_Explostion_2", EFFECT_EARTH, true),
        explosion("EFFECT_EXPLOSTION_3", "Effect_Explostion_3", EFFECT_EARTH, true),
        explosion("EFFECT_EXPLOSTION_4", "Effect_Explostion_4", EFFECT_EARTH, true),
        explosion("EFFECT_EXPLOSTION_5_SMALL", "Effect_Explostion_5_small"),
        explosion("EFFECT_EXPLOSTION_6_SMALL", "Effect_Explostion_6_small"),
        explosion("Effect_Slow_Explostion", "Effect_Slow_Explostion"),
        explosion("EFFECT_AIR_LEVEL_2_EXPLOSTION", "EFFECT_AIR_LEVEL_2_EXPLOSTION"),
        explosion("Effect_Light_Level_2_Explostion", "Effect_Light_Level_2_Explostion"),
        {.id = "EFFECT_NUCLEAR_EXPLOSTION",
         .elements = {{.picture = "Effect_Nuclear_Bomb_1", .layer = EFFECT_AIR},
                      {.picture = "Effect_Light_Nuclear_1",
                       .layer = AURA_EARTH,
                       .kind = AURA_FROM_EXPLOSTION,
                       .blend = Blend::add}},
         .leavesScorchMark = true},

        // Building sites, and effects at towers
        {.id = "EFFECT_TOWER_UPGREAT",
         .elements = {{.picture = "EFFECT_TOWER_UPGREAT_ALERT", .registrationPoint = {0.49, 0.67}},
                      {.picture = "EFFECT_TOWER_UPGREAT_AURA",
                       .layer = AURA_EARTH,
                       .registrationPoint = {0.52, 0.46},
                       .kind = QualityType::AURA_EARTH}}},
        {.id = "EFFECT_TOWER_CRYTICAL",
         .elements = {{.picture = "EFFECT_CRITICAL_ALERT", .registrationPoint = {0.51, 0.98}},
                      {.picture = "EFFECT_CRITICAL_AURA",
                       .layer = AURA_EARTH,
                       .registrationPoint = {0.47, 0.47},
                       .kind = QualityType::AURA_EARTH}}},
        {.id = "EFFECT_TOWER_HEAL",
         .elements = {{.picture = "EFFECT_TOWER_HEAL", .registrationPoint = {0.51, 0.79}}}},
        {.id = "Effect_Gold_Mining",
         .elements = {{.picture = "Effect_Gold_Mining",
                       .layerIsRelative = true,
                       .registrationPoint = {0.51, 0.9},
                       .loop = ENDLESS}},
         .autoRemove = false},
        {.id = "EFFECT_BUILD_ANIMATION",
         .elements = {{.picture = "EFFECT_BUILDANIMATION", .layer = UNIT_EARTH, .loop = buildLoop1}},
         .heldSegments = {1}},
        {.id = "EFFECT_BUILDANIMATION_2",
         .elements = {{.picture = "EFFECT_BUILDANIMATION_2",
                       .layer = UNIT_EARTH,
                       .registrationPoint = {0.46, 0.61},
                       .loop = buildLoop2},
                      {.picture = "EFFECT_BUILDANIMATION_2_SHADOW",
                       .layer = SHADOWS,
                       .shift = {-9, 8},
                       .loop = buildLoop2,
                       .kind = SHADOWS_LAND_TOWER},
                      {.picture = "EFFECT_BUILDANIMATION_2_BACKGROUND",
                       .layer = AURA_EARTH,
                       .shift = {2, -5},
                       .loop = buildLoop2,
                       .kind = SHADOWS_LAND_TOWER}},
         .heldSegments = {1, 3, 5, 6}},
        {.id = "GUI_BUILDPROGRESSBAR",
         .elements = {{.picture = "GUI_BUILDPROGRESSBAR", .layer = GRAPHICS_GUI, .still = true}}},

        // Objects on maps, and cursors
        {.id = "EFFECT_SMOKE_ANIMATION2",
         .elements = {{.picture = "EFFECT_SMOKE_ANIMATION2",
                       .layerIsRelative = true,
                       .registrationPoint = {0.82, 0.86},
                       .loop = smokeLoop}},
         .heldSegments = {0}},
        {.id = "EFFECT_ECONOMIC_PLACE",
         .elements = {{.picture = "Effect_Economic_place", .layer = AURA_EARTH, .loop = ENDLESS}},
         .autoRemove = false},
        {.id = "EFFECT_ECONOMIC_RESORCES",
         .elements = {{.picture = "Effect_Economic_Resorces",
                       .layer = AURA_EARTH,
                       .registrationPoint = {0.53, 0.4},
                       .shift = {18, 18},
                       .loop = ENDLESS}},
         .autoRemove = false},
        mapEdge("MAP_SEPARATOR", "Effect_Map_Separator", 0.5, 18,
                {{{3, 24}, 1},
                 {{33, 24}, 1},
                 {{18, 118}, 20},
                 {{18, 161}, 40},
                 {{18, 258}, 60},
                 {{18, 302}, 60},
                 {{18, 395}, 40},
                 {{18, 441}, 20},
                 {{3, 535}, 1},
                 {{33, 535}, 1}}),
        mapEdge("MAP_SEPARATOR_RIGHT", "Effect_Map_Separator_right", 1, 35, lampsAt(22)),
        mapEdge("MAP_SEPARATOR_LEFT", "Effect_Map_Separator_left", 0, 0, lampsAt(14)),
        {.id = "animationArrow",
         .elements = {arrowAt({-20, 0}, false), arrowAt({0, 20}, true), arrowAt({20, 0}, false),
                      arrowAt({0, -20}, true)},
         .autoRemove = false},
        {.id = "ANIMATION_CURSOR_NUCLEAR",
         .elements = {{.picture = "Animation_Cursor_Nuclear", .layer = CURSOR, .loop = ENDLESS}},
         .autoRemove = false},
        {.id = "EFFECT_LOOP_TEST",
         .elements = {{.picture = "Effect_LoopTest",
                       .layer = AURA_AIR,
                       .loop = {Loop::ADVANCED_LOOP_NO_REPEAT, {{12, 30, HELD}}}}}},
    };
}

}  // namespace

// Built once, on the first call, which must come after this file's globals are initialised,
// because makeAnimations copies ENDLESS. The map doesn't change afterwards, so pointers into it
// stay valid.
const std::map<std::string_view, AnimationSettings>& allAnimations() {
    static const std::map<std::string_view, AnimationSettings> ANIMATIONS = [] {
        std::map<std::string_view, AnimationSettings> byId;
        // The key is a view of the literal behind the id, so moving the settings doesn't disturb
        // it. If two entries had the same id, emplace would keep the first and silently drop the
        // second.
        for (AnimationSettings& animation : makeAnimations())
            byId.emplace(animation.id, std::move(animation));
        return byId;
    }();
    return ANIMATIONS;
}

// Matches the id exactly, including its case. Gstage::_addAmimation logs a null result and shows
// an empty animation instead.
const AnimationSettings* _getAnimationSettings(std::string_view id) {
    const auto found = allAnimations().find(id);
    return found == allAnimations().end() ? nullptr : &found->second;
}

// Ids other than these two give null, so callers must check. The first animation has one held
// segment to get past, the second has four.
const AnimationSettings* _getBuildAnimation(std::string_view id) {
    if (id == "BUILDING_V1") return _getAnimationSettings("EFFECT_BUILD_ANIMATION");
    if (id == "BUILDING_V2") return _getAnimationSettings("EFFECT_BUILDANIMATION_2");
    return nullptr;
}

}  // namespace qor
