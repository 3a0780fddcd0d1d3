#include "gui/texts.h"

#include <fmt/format.h>

namespace qor {

std::string TextHelper::escaped(std::string_view text) {
    std::string safe;
    for (const char c : text) {
        switch (c) {
            case '&':
                safe += "&amp;";
                break;
            case '<':
                safe += "&lt;";
                break;
            case '>':
                safe += "&gt;";
                break;
            default:
                safe += c;
        }
    }
    return safe;
}

std::string TextHelper::_getColoredHtmlText(uint32_t color, std::string_view html) {
    return fmt::format("<font color='#{:X}'>{}</font>", color, html);
}

std::string TextHelper::_size(std::string_view html, int size) {
    return fmt::format("<font size='{}'>{}</font>", size, html);
}

std::string TextHelper::_getNewLine(std::string_view html) { return std::string(html) + "<br></br>"; }

ShadowText::ShadowText(double size, uint32_t color, uint32_t shadow)
    : m_bottom(DISPLAY_FONT, size, shadow), m_top(DISPLAY_FONT, size, color) {
    m_bottom.x = m_bottom.y = 2;
    add(m_bottom);
    add(m_top);
}

void ShadowText::setText(std::string_view text) {
    m_bottom.setText(text);
    m_top.setText(text);
}

void ShadowText::setColors(uint32_t color, uint32_t shadow) {
    m_top.setColor(color);
    m_bottom.setColor(shadow);
}

}  // namespace qor
