#include "gui/texts.h"

#include <fmt/format.h>

#include "base/errors.h"

namespace qor {

TextField& findTextField(const Container& drawing, std::string_view name) {
    if (auto* const field = dynamic_cast<TextField*>(drawing.child(name))) return *field;
    throw Error(fmt::format("symbol {} has no text field '{}'", drawing.name, name));
}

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
