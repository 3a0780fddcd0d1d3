/*
 * Looks on each frame for an object to describe, and lets its tooltip disappear after a limited
 * time or while the pointer is pressed.
 */
#include "battle/panel/tip_line.h"

#include <cmath>

#include "display/settings.h"
#include "display/stage.h"

namespace qor {
namespace {

constexpr int SHOWN_FRAMES = 120;

}  // namespace

GTipHelper::GTipHelper(BattleGui& gui) : TextField(DISPLAY_FONT, 11, 0xFFFFFF) {
    setBackground(0xD8000000);
    gui.stage._onEnterFrame.add(*this, &GTipHelper::onFrame);
}

void GTipHelper::onFrame() {
    const Interactive* const object =
        stage() && !stage()->input.pressed() ? stage()->input.tooltipTarget() : nullptr;
    // The count restarts only without an object or with another text, so an expired tip stays
    // hidden while the pointer rests.
    if (!object || object->tooltip != text()) m_shownFrames = 0;
    visible = object && m_shownFrames++ < SHOWN_FRAMES;
    if (!visible) return;
    setText(object->tooltip);
    const Rectangle area = object->toRoot()(object->localBounds());
    x = std::round(
        std::clamp(area.x + (area.width - width()) / 2, 0.0, SettingsMaster::_screenWidth - width()));
}

}  // namespace qor
