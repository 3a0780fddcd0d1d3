/*
 * Maps the name of a quality level to what a battle draws. The LEVELS table holds one row for each
 * level, and the constructor copies the matching row into the object, which then answers queries
 * from its bit mask. An unknown name matches no row, so the members keep the initial values from
 * the class definition.
 */
#include "stage/pictures/quality.h"

#include <initializer_list>

namespace qor {
namespace {

using enum QualityType;

constexpr uint32_t shown(std::initializer_list<QualityType> kinds) {
    uint32_t bits = 1;  // the bit of QualityType::DEFAULT: these graphics are always shown
    // Bit n stands for the enumerator with value n: {WORLD_PARTICLES}, value 12, gives 1 | 1 << 12
    // = 0x1001.
    for (const QualityType kind : kinds) bits |= 1u << static_cast<int>(kind);
    return bits;
}

constexpr struct {
    std::string_view name;
    uint32_t shown;
    Quality::Smoothing smoothing;
    bool blendMode;
} LEVELS[] = {
    {Quality::LOW, shown({WORLD_PARTICLES}), Quality::SMOOTHING_NONE, false},
    {Quality::MEDIUM, shown({BITMAP_EFFECT, SHADOWS_AIR_UNIT, WORLD_PARTICLES}),
     Quality::SMOOTHING_ONLY_DEFINITION, false},
    {Quality::HIGH,
     shown({LIGHT, PARTICLE, SMOKE, BITMAP_EFFECT, DESTOROY_PLACE, SHADOWS_AIR_UNIT, WORLD_PARTICLES}),
     Quality::SMOOTHING_ALL, false},
    {Quality::ULTRA, ~0u, Quality::SMOOTHING_ALL, true},
    {Quality::IPAD,
     shown({LIGHT, SMOKE, SHADOWS_LAND_UNIT, SHADOWS_LAND_TOWER, SHADOWS_AIR_UNIT, AURA_EARTH,
            WORLD_PARTICLES}),
     Quality::SMOOTHING_NONE, false},
};

}  // namespace

Quality::Quality(std::string_view level) : m_level(level) {
    for (const auto& known : LEVELS)
        if (known.name == level) {
            m_shown = known.shown;
            m_smoothing = known.smoothing;
            m_blendMode = known.blendMode;
        }
}

}  // namespace qor
