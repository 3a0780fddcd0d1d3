/*
 * Builds a toolbar button as wide as its caption needs and lays a cross, a message count and a
 * pulsing line over it. What depends on the button's state is set in refresh(), while the count
 * and the line change through their own setters.
 */
#include "menu/community/bar_button.h"

#include <fmt/format.h>

#include "display/tween.h"

namespace qor {
namespace {

constexpr int CAPTION_SIZE = 14, BESIDE_CAPTION = 45;
constexpr int MARGIN = 7;
constexpr Point NOTIFICATIONS_TOP_CENTER{11, 10};
constexpr int MAX_NOTIFICATIONS = 99;  // larger numbers don't fit on the button
constexpr int PULSE_HEIGHT = 3, PULSE_FRAMES = 14;

// The base constructor needs the width before the button's members exist, so a temporary text
// field measures the caption.
int widthFor(std::string_view caption) {
    TextField text(DISPLAY_FONT, CAPTION_SIZE);
    text.setText(caption);
    return static_cast<int>(text.textWidth()) + BESIDE_CAPTION;
}

}  // namespace

BarButton::BarButton(std::string_view caption, std::function<void()> onClick)
    : CustomButton(caption, widthFor(caption), HEIGHT, std::move(onClick)),
      m_cross(makeSymbol("Bar_Button_Close_Icon")),
      m_pulse(width(), PULSE_HEIGHT, 0xFFB0ADBC) {
    addAt(*m_cross, {width() - MARGIN - m_cross->width(), std::trunc((HEIGHT - m_cross->height()) / 2)});
    add(m_notifications);
    m_pulse.alpha = 0;
    addAt(m_pulse, {0, HEIGHT - PULSE_HEIGHT});
    // Virtual calls made by the base constructor can't reach this override, so the state is
    // applied here, once the cross exists.
    BarButton::refresh();
}

void BarButton::refresh() {
    CustomButton::refresh();
    handCursor = _getState() != STYLE_DISABLED;
    m_cross->visible = _getState() == STYLE_SELECTED;
    m_caption.x = m_cross->visible ? MARGIN : std::trunc((m_background.width() - m_caption.width()) / 2);
}

void BarButton::_setNotifications(int count) {
    constexpr const char* NUMBER = "<font color='#676474'>(</font>{}<font color='#676474'>)</font>";
    // A count of 150 is shown as (99). The text must be set before the position, because centring
    // uses its new width.
    m_notifications.setHtml(count > 0 ? fmt::format(NUMBER, std::min(count, MAX_NOTIFICATIONS)) : "");
    m_notifications.x = NOTIFICATIONS_TOP_CENTER.x - m_notifications.width() / 2;
    m_notifications.y = NOTIFICATIONS_TOP_CENTER.y;
}

void BarButton::_setTwinkle(bool on) {
    // Otherwise a running pulse would go on changing the alpha that is reset next.
    stopTweens(m_pulse);
    m_pulse.alpha = 0;
    if (on) tween(m_pulse, PULSE_FRAMES, {{&DisplayObject::alpha, 1}}, {.pingPong = true});
}

}  // namespace qor
