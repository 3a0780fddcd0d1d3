#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace qor {

// Kinds of graphics that a level of quality may leave out.
enum class QualityType {
    DEFAULT,  // always shown
    LIGHT,
    PARTICLE,
    SMOKE,
    BITMAP_EFFECT,  // trails of shots
    DESTOROY_PLACE,
    SHADOWS_LAND_UNIT,
    SHADOWS_LAND_TOWER,
    SHADOWS_AIR_UNIT,
    DESTOROY_PLACE_FADE_OUT,
    AURA_FROM_EXPLOSTION,
    AURA_EARTH,
    WORLD_PARTICLES,
};

// How much a battle shows, by the name of a level. An unknown one shows what is always shown.
class Quality {
public:
    static constexpr std::string_view LOW = "low", MEDIUM = "medium", HIGH = "high", ULTRA = "ultra",
                                      IPAD = "ipad";
    enum Smoothing { SMOOTHING_NONE, SMOOTHING_ONLY_DEFINITION, SMOOTHING_ALL };

    explicit Quality(std::string_view level = ULTRA);

    const std::string& _getQualitySettings() const { return m_level; }
    bool _getShowedGraphics(QualityType kind) const { return m_shown >> static_cast<int>(kind) & 1; }
    // Of a picture that asks for it, or doesn't.
    bool smooths(bool asked) const {
        return m_smoothing == SMOOTHING_ALL || (m_smoothing == SMOOTHING_ONLY_DEFINITION && asked);
    }
    bool _blendMode() const { return m_blendMode; }  // else everything is drawn in the normal way

private:
    std::string m_level;
    uint32_t m_shown = 1;
    Smoothing m_smoothing = SMOOTHING_NONE;
    bool m_blendMode = false;
};

}  // namespace qor
