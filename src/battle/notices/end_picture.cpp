#include "battle/notices/end_picture.h"

#include "display/settings.h"
#include "display/tween.h"
#include "sound/sound_names.h"

namespace qor {
namespace {

constexpr int FADE_FRAMES = 10;
constexpr PerLayout<double> TOP{80, 2, 30, 80};

}  // namespace

EndPicture::EndPicture(BattleGui& gui) : m_sounds(gui.sounds) {
    gui._battleDecided.add(*this, &EndPicture::onDecided);
}

void EndPicture::onDecided(bool won) {
    m_picture = symbol(won ? "Gui_VictoryScreen_Background" : "Gui_DefeatScreen_Background");
    addAt(*m_picture, {(SettingsMaster::_screenWidth - m_picture->width()) / 2, TOP.here()});
    m_picture->alpha = 0;
    tween(*m_picture, FADE_FRAMES, {{&DisplayObject::alpha, 1}});
    m_sounds._addSound(won ? ExternalSoundDataNames::VICTORY_SCREEN : ExternalSoundDataNames::FAIL_SCREEN);
}

}  // namespace qor
