#include "gui/texts.h"

#include <fmt/format.h>

#include "base/errors.h"

namespace qor {

TextField& findTextField(const Container& drawing, std::string_view name) {
    if (auto* const field = dynamic_cast<TextField*>(drawing.child(name))) return *field;
    throw Error(fmt::format("symbol {} has no text field '{}'", drawing.name, name));
}

ShadowText::ShadowText(double size, uint32_t color, uint32_t shadow)
    : m_shadow(DISPLAY_FONT, size, shadow), m_text(DISPLAY_FONT, size, color) {
    m_shadow.x = m_shadow.y = 2;
    add(m_shadow);
    add(m_text);
}

void ShadowText::setText(std::string_view text) {
    m_shadow.setText(text);
    m_text.setText(text);
}

void ShadowText::setColors(uint32_t color, uint32_t shadow) {
    m_text.setColor(color);
    m_shadow.setColor(shadow);
}

}  // namespace qor
