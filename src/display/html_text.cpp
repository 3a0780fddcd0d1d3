/*
 * Converts between simple HTML and plain text with Pango attributes. parseHtml() walks through the
 * input once, appends decoded text to the result and keeps a stack of open tags, whose attributes
 * come from attributesOf(). An attribute gets its start when its tag opens and its end when the
 * tag closes, both as byte offsets in the text so far. Only then does it pass to the result's
 * list, which owns it from there on. escapeHtml() goes the other way for text that should appear
 * literally.
 */
#include "display/html_text.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace qor {
namespace {

constexpr std::pair<std::string_view, std::string_view> ENTITIES[] = {
    {"&lt;", "<"}, {"&gt;", ">"}, {"&amp;", "&"}, {"&quot;", "\""}, {"&apos;", "'"}, {"&nbsp;", "\u00A0"}};

// The length stays the same, so valueOf() can use positions from the lowercase copy in the
// original tag.
std::string lower(std::string_view text) {
    std::string result(text);
    std::transform(result.begin(), result.end(), result.begin(),
                   [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
    return result;
}

// Returns the value of a tag's attribute, without quotes. Empty if the attribute doesn't exist.
std::string valueOf(std::string_view tag, std::string_view name) {
    // Search without regard to case, but cut the value from the original, as in a font name. The
    // space before the name keeps "color" from matching the end of a longer name.
    const std::string small = lower(tag);
    size_t at = small.find(" " + std::string(name) + "=");
    if (at == std::string::npos) return {};
    at += name.size() + 2;
    if (at >= tag.size()) return {};
    const bool quoted = tag[at] == '\'' || tag[at] == '"';
    const size_t end = quoted ? tag.find(tag[at], at + 1) : tag.find_first_of(" /", at);
    if (quoted) ++at;
    // In font color='#FF0000', the quote is at 11, so the value starts at 12 and ends before 19: 7
    // characters.
    return std::string(tag.substr(at, end == std::string_view::npos ? end : end - at));
}

struct OpenTag {
    std::string tag;
    std::vector<PangoAttribute*> attributes;
};

std::vector<PangoAttribute*> attributesOf(const std::string& name, std::string_view tag) {
    if (name == "b") return {pango_attr_weight_new(PANGO_WEIGHT_BOLD)};
    if (name == "i") return {pango_attr_style_new(PANGO_STYLE_ITALIC)};
    if (name == "u") return {pango_attr_underline_new(PANGO_UNDERLINE_SINGLE)};
    std::vector<PangoAttribute*> attributes;
    if (name != "font") return attributes;
    const std::string color = valueOf(tag, "color"), size = valueOf(tag, "size"), face = valueOf(tag, "face");
    if (color.starts_with("#")) {
        // Colours may lack their leading zeros: "#CCFF" means 0x00CCFF.
        const auto value = std::strtoul(color.c_str() + 1, nullptr, 16);
        // Pango's channels have 16 bits: 255 * 257 = 65535.
        const auto part = [value](int shift) { return static_cast<guint16>((value >> shift & 255) * 257); };
        attributes.push_back(pango_attr_foreground_new(part(16), part(8), part(0)));
    }
    // atoi() gives 0 for a missing size, which then adds no attribute.
    if (const int pixels = std::clamp(std::atoi(size.c_str()), 0, 500); pixels > 0)
        attributes.push_back(pango_attr_size_new_absolute(pixels * PANGO_SCALE));
    if (!face.empty()) attributes.push_back(pango_attr_family_new(face.c_str()));
    return attributes;
}

}  // namespace

StyledText parseHtml(std::string_view html) {
    StyledText result{{}, pango_attr_list_new()};
    std::vector<OpenTag> open;
    const auto close = [&](OpenTag& last) {
        for (PangoAttribute* attribute : last.attributes) {
            attribute->end_index = static_cast<guint>(result.text.size());
            // Later attributes in the list override earlier ones. Outer tags are closed last, so insert their
            // attributes in front.
            pango_attr_list_insert_before(result.attributes, attribute);
        }
    };
    for (size_t at = 0; at < html.size();) {
        if (html[at] == '&') {
            const auto* entity =
                std::find_if(std::begin(ENTITIES), std::end(ENTITIES),
                             [&](const auto& each) { return html.substr(at).starts_with(each.first); });
            if (entity != std::end(ENTITIES)) {
                result.text += entity->second;
                at += entity->first.size();
                continue;
            }
        }
        // A "<" without a later ">" is ordinary text, and so is a "&" that starts no known entity.
        const size_t end = html[at] == '<' ? html.find('>', at) : std::string_view::npos;
        if (end == std::string_view::npos) {
            result.text += html[at++];
            continue;
        }
        const std::string_view tag = html.substr(at + 1, end - at - 1);
        at = end + 1;
        const bool closing = tag.starts_with("/");
        // `closing` counts as 0 or 1 and skips the slash: "/FONT" gives "font", and "br/" gives
        // "br".
        const std::string name = lower(tag.substr(closing, tag.find_first_of(" /", closing) - closing));
        if (name == "br") {
            if (!closing) result.text += '\n';
        } else if (closing) {
            // Closes the innermost tag of this name. Tags opened after it stay open, so wrongly
            // nested ones keep their effect until their own end.
            const auto match = std::find_if(open.rbegin(), open.rend(),
                                            [&](const OpenTag& each) { return each.tag == name; });
            if (match == open.rend()) continue;
            close(*match);
            // base() of a reverse iterator points one element further, hence std::next().
            open.erase(std::next(match).base());
        } else {
            OpenTag next{name, attributesOf(name, tag)};
            for (PangoAttribute* attribute : next.attributes)
                attribute->start_index = static_cast<guint>(result.text.size());
            open.push_back(std::move(next));
        }
    }
    // Tags that were never closed extend to the end of the text.
    for (auto left = open.rbegin(); left != open.rend(); ++left) close(*left);
    return result;
}

// Quotes stay as they are, so the result suits text between tags, not attribute values.
std::string escapeHtml(std::string_view text) {
    std::string result;
    for (const char c : text) {
        if (c == '<')
            result += "&lt;";
        else if (c == '>')
            result += "&gt;";
        else if (c == '&')
            result += "&amp;";
        else
            result += c;
    }
    return result;
}

}  // namespace qor
