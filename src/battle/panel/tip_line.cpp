#include "battle/panel/tip_line.h"

#include <cmath>

#include "display/settings.h"
#include "display/stage.h"

namespace qor {
namespace {

constexpr int STAYS = 120;  // frames: by then it is read, and covers the battlefield

}  // namespace

GTipHelper::GTipHelper(BattleGui& gui) : TextField(DISPLAY_FONT, 11, 0xFFFFFF) {
    setBackground(0xD8000000);
    gui.stage._onEnterFrame.add(*this, &GTipHelper::onFrame);
}

void GTipHelper::onFrame() {
    const Interactive* const told =
        stage() && !stage()->input.pressed() ? stage()->input.tooltipTarget() : nullptr;
    if (!told || told->tooltip != text()) m_shownFor = 0;
    visible = told && m_shownFor++ < STAYS;
    if (!visible) return;
    setText(told->tooltip);
    const Rectangle area = told->toRoot()(told->localBounds());
    x = std::round(
        std::clamp(area.x + (area.width - width()) / 2, 0.0, SettingsMaster::_screenWidth - width()));
}

}  // namespace qor
