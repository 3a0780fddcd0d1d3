#pragma once

#include <string>

#include "display/container.h"
#include "display/text_field.h"

namespace qor {

// Throws an Error if `drawing` has no text field called `name`.
TextField& findTextField(const Container& drawing, std::string_view name);

class ShadowText : public Container {
public:
    explicit ShadowText(double size = 25, uint32_t color = 0xC8D4FF, uint32_t shadow = 0x172449);

    void setText(std::string_view text);
    const std::string& text() const { return m_top.text(); }
    void setColors(uint32_t color, uint32_t shadow);

private:
    TextField m_bottom, m_top;
};

}  // namespace qor
