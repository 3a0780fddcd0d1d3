#pragma once

#include <pango/pango.h>

#include <string>
#include <string_view>

namespace qor {

// Text with its looks. The markup is simple: font (color, size, face), b, i, u and br in either case, and the
// entities for <, >, &, quotes and hard spaces. "<br></br>" is one break. What is no known tag has no effect.
struct StyledText {
    std::string text;
    PangoAttrList* looks;  // the caller's
};
StyledText parseHtml(std::string_view html);

std::string escapeHtml(std::string_view text);

}  // namespace qor
