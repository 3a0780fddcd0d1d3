#include "gui/menu_parts.h"

#include "display/settings.h"
#include "display/symbol.h"
#include "display/tween.h"

namespace qor {
namespace {

constexpr PerLayout<Point> TITLE{{114, 112}, {114, 73}, {114, 112}, {242, 112}};

}  // namespace

TitleSlider::TitleSlider(Own<DisplayObject> title, std::optional<Point> position) {
    addOwned(std::move(title));
    const Point at = position.value_or(TITLE.current());
    x = m_finalX = at.x;
    y = at.y;
}

void TitleSlider::_fadeIn() {
    x = 700;
    alpha = 0;
    tween(*this, 10, {{&DisplayObject::x, m_finalX}, {&DisplayObject::alpha, 1}});
}

void TitleSlider::_fadeOut(std::function<void()> gone) {
    tween(*this, 7, {{&DisplayObject::x, -1000}}, {.done = std::move(gone)});
}

FormTextField::FormTextField(std::string_view title, std::string_view alert, bool password)
    : m_alertBackground(586, 36, 0x77FF0000) {
    constexpr double FIELD_X = 236, INPUT_WIDTH = 560, ALERT_WIDTH = 258;
    addOwned(makeSymbol("Input_Textfiled_Background")).x = FIELD_X;
    m_alertBackground.x = FIELD_X;
    add(m_alertBackground);

    m_title.setText(title);
    m_title.y = 4;
    add(m_title);

    input.x = FIELD_X + 12;
    input.y = 3;
    input.setSize(INPUT_WIDTH, 30);
    input.setInput(password ? InputRules{.maxLength = 16, .masked = true} : InputRules{});
    add(input);

    m_alert.setMultiline(ALERT_WIDTH);
    m_alert.setText(alert);
    m_alert.x = FIELD_X + m_alertBackground.width() - ALERT_WIDTH;
    m_alert.y = std::trunc((m_alertBackground.height() - m_alert.height()) / 2);
    add(m_alert);
    m_alertBackground.visible = m_alert.visible = false;
}

DragSliderGraphics::DragSliderGraphics(std::string_view caption, double position, int reportInterval)
    : slider(m_drager, m_line, 0, reportInterval) {
    addOwned(makeSymbol("Slider_Line"));

    m_line.x = 290;
    m_line.add(m_lineArea);
    add(m_line);

    DisplayObject& knob = m_drager.addOwned(makeSymbol("Slider_Button_Down"));
    knob.x = -knob.width() / 2;
    add(m_drager);
    slider._setPosition(position);

    m_caption.setText(caption);
    m_caption.x = 10;
    m_caption.pointerEnabled = false;
    add(m_caption);
}

}  // namespace qor
