#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace qor {

// Kinds of graphics. Low quality levels leave some of them out.
enum class QualityType {
    DEFAULT,  // always shown
    LIGHT,
    PARTICLE,
    SMOKE,
    BITMAP_EFFECT,   // trails of projectiles
    DESTOROY_PLACE,  // scorch marks
    SHADOWS_LAND_UNIT,
    SHADOWS_LAND_TOWER,
    SHADOWS_AIR_UNIT,
    DESTOROY_PLACE_FADE_OUT,
    AURA_FROM_EXPLOSTION,
    AURA_EARTH,
    WORLD_PARTICLES,
};

// Which kinds of graphics a battle shows, and how it draws them.
class Quality {
public:
    static constexpr std::string_view LOW = "low", MEDIUM = "medium", HIGH = "high", ULTRA = "ultra",
                                      IPAD = "ipad";
    enum Smoothing { SMOOTHING_NONE, SMOOTHING_ONLY_DEFINITION, SMOOTHING_ALL };

    // If the level is unknown, only QualityType::DEFAULT is shown.
    explicit Quality(std::string_view level = ULTRA);

    const std::string& _getQualitySettings() const { return m_level; }
    bool _getShowedGraphics(QualityType kind) const { return m_shown >> static_cast<int>(kind) & 1; }
    // Returns whether to smooth a scaled or rotated picture. `requested`: whether the picture's settings ask
    // for smoothing.
    bool smooths(bool requested) const {
        return m_smoothing == SMOOTHING_ALL || (m_smoothing == SMOOTHING_ONLY_DEFINITION && requested);
    }
    bool _blendMode() const { return m_blendMode; }  // false: everything is drawn with Blend::normal

private:
    std::string m_level;
    uint32_t m_shown = 1;
    Smoothing m_smoothing = SMOOTHING_NONE;
    bool m_blendMode = false;
};

}  // namespace qor
