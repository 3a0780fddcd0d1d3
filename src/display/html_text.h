#pragma once

#include <pango/pango.h>

#include <string>
#include <string_view>

namespace qor {

// Text with Pango attributes for its formatting.
struct StyledText {
    std::string text;
    PangoAttrList* attributes;  // owned by the caller
};

// Understands the tags <font color size face>, <b>, <i>, <u> and <br> in upper or lower case, and the
// entities &lt; &gt; &amp; &quot; &apos; &nbsp;. Other tags are removed without effect. "<br></br>" is one
// line break.
StyledText parseHtml(std::string_view html);

std::string escapeHtml(std::string_view text);

}  // namespace qor
