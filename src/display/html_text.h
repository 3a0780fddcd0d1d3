#pragma once

#include <pango/pango.h>

#include <string>
#include <string_view>

namespace qor {

struct StyledText {
    std::string text;
    PangoAttrList* attributes;  // the caller of parseHtml() must free it with pango_attr_list_unref()
};

// Supports the tags <font color size face>, <b>, <i>, <u> and <br>, and the entities &lt; &gt; &amp; &quot;
// &apos; &nbsp;. Other tags are removed.
StyledText parseHtml(std::string_view html);

std::string escapeHtml(std::string_view text);

}  // namespace qor
