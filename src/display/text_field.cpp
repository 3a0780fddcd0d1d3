/*
 * Lays out text with Pango and draws it with Cairo. Setters store their value and call update(),
 * which marks the layout as outdated, raises the version that the raster cache compares, and
 * measures again if the field sizes itself. The layout is rebuilt in layout() when something next
 * asks for it. What it contains is the displayed text, which differs from m_text for passwords and
 * while an input method composes, so byte positions have to be converted between the two.
 */
#include "display/text_field.h"

#include <cmath>

#include "display/html_text.h"
#include "display/shape.h"

namespace qor {
namespace {

// ARGB. It is translucent, and draw() paints it over the background and under the text.
constexpr uint32_t SELECTION = 0x803080FF;

// Pango measures in units of 1/1024 pixel: 1536 is 1.5 pixels.
double pixels(int pango) { return static_cast<double>(pango) / PANGO_SCALE; }

}  // namespace

TextField::TextField(std::string_view font, double size, uint32_t color)
    : m_font(newFont(font, size)), m_color(color), m_layout(pango_layout_new(fontContext())) {
    pointerEnabled = false;
    focusIn.add(*this, &TextField::onFocus);
    focusOut.add(*this, &TextField::onBlur);
}

TextField::~TextField() {
    g_object_unref(m_layout);
    pango_font_description_free(m_font);
    setAttributes(nullptr);
}

// Takes over the caller's reference to the list and gives up the one to the old list.
void TextField::setAttributes(PangoAttrList* attributes) {
    if (m_attributes) pango_attr_list_unref(m_attributes);
    m_attributes = attributes;
}

void TextField::setText(std::string_view text) {
    // Text with HTML formatting is set again even if the characters are equal, because the
    // formatting has to go.
    if (!m_attributes && text == m_text) return;
    setAttributes(nullptr);
    m_text = text;
    m_caret = m_selectionStart = static_cast<int>(m_text.size());
    update();
}

void TextField::setHtml(std::string_view html) {
    StyledText styled = parseHtml(html);
    // The list's ranges are byte positions in styled.text, so both have to be replaced together
    // before update() measures.
    setAttributes(styled.attributes);
    m_text = std::move(styled.text);
    m_caret = m_selectionStart = static_cast<int>(m_text.size());
    update();
}

void TextField::setFont(std::string_view font, double size) {
    pango_font_description_free(m_font);
    m_font = newFont(font, size);
    update();
}

void TextField::setColor(uint32_t color) {
    if (color == m_color) return;
    m_color = color;
    update();
}

void TextField::setBackground(std::optional<uint32_t> color) {
    m_background = color;
    update();
}

void TextField::setSize(double width, double height) {
    m_width = width;
    m_height = height;
    m_autoSizes = m_wraps = false;
    update();
}

void TextField::setMultiline(double width, double height, double indent) {
    m_width = width;
    m_height = height;
    m_indent = indent;
    m_wraps = true;
    // Without a height the width stays fixed, and update() adapts the height alone.
    m_autoSizes = height == 0;
    update();
}

void TextField::setMaxLines(int count) {
    m_maxLines = count;
    update();
}

void TextField::setAlign(Align align) {
    m_align = align;
    update();
}

void TextField::update() {
    ++m_version;
    // This must come before measuring, or textWidth() and textHeight() would use the old layout.
    m_isLayoutCurrent = false;
    if (m_autoSizes) {
        // A text 41.3 pixels wide gives 42 + 2 * 2 = 46. Rounding up keeps the last character
        // inside the clipped area.
        if (!m_wraps) m_width = std::ceil(textWidth()) + 2 * MARGIN;
        m_height = std::ceil(textHeight()) + 2 * MARGIN;
    }
}

std::string TextField::displayedText() const {
    if (m_inputRules && m_inputRules->masked)
        return std::string(g_utf8_strlen(m_text.data(), m_text.size()), '*');
    if (m_composition.empty()) return m_text;
    return m_text.substr(0, m_caret) + m_composition + m_text.substr(m_caret);
}

// An asterisk is one byte, so in a masked field the position is the number of characters before
// it. Otherwise bytes behind the caret move by the length of the composition. The caret's own
// position maps to the start of the composition.
int TextField::toDisplayedByte(int byte) const {
    if (m_inputRules && m_inputRules->masked) return static_cast<int>(g_utf8_strlen(m_text.data(), byte));
    return byte > m_caret ? byte + static_cast<int>(m_composition.size()) : byte;
}

// Pango describes a position by a character's first byte and a number of characters to advance from there.
int TextField::toTextByte(int displayedByte, int trailingCharacters) const {
    const char* const displayedText = pango_layout_get_text(layout());
    const char* place = displayedText + displayedByte;
    while (trailingCharacters-- > 0 && *place) place = g_utf8_next_char(place);
    const int byte = static_cast<int>(place - displayedText);
    // The position among the asterisks is a character index, which is turned into a byte position
    // in m_text.
    if (m_inputRules && m_inputRules->masked)
        return static_cast<int>(g_utf8_offset_to_pointer(m_text.data(), byte) - m_text.data());
    const int composed = static_cast<int>(m_composition.size());
    // Positions inside the composition map to the caret. With the caret at 3 and 4 composed bytes,
    // 5 becomes 3 and 9 becomes 5.
    return byte <= m_caret ? byte : std::max(m_caret, byte - composed);
}

// Configures the one layout again after update() has marked it as outdated. The field keeps
// ownership of the result.
PangoLayout* TextField::layout() const {
    if (m_isLayoutCurrent) return m_layout;
    m_isLayoutCurrent = true;
    const std::string text = displayedText();
    pango_layout_set_text(m_layout, text.data(), static_cast<int>(text.size()));
    pango_layout_set_font_description(m_layout, m_font);
    // Works on a copy, so that the underline of a composition doesn't end up in the text's own
    // formatting.
    PangoAttrList* const attributes =
        m_attributes ? pango_attr_list_copy(m_attributes) : pango_attr_list_new();
    if (!m_composition.empty()) {
        PangoAttribute* line = pango_attr_underline_new(PANGO_UNDERLINE_SINGLE);
        line->start_index = m_caret;
        line->end_index = m_caret + static_cast<guint>(m_composition.size());
        pango_attr_list_insert(attributes, line);
    }
    // Don't hyphenate long words at line breaks: it would look like a part of a player's name.
    pango_attr_list_insert(attributes, pango_attr_insert_hyphens_new(false));
    pango_layout_set_attributes(m_layout, attributes);
    // The layout holds its own reference to the list.
    pango_attr_list_unref(attributes);
    const bool oneLine = !m_autoSizes && !m_wraps;
    pango_layout_set_single_paragraph_mode(m_layout, oneLine);
    // An input field isn't cut when it has one line, because it scrolls to the caret instead.
    const bool isCut = m_maxLines > 0 || (oneLine && !isInput());
    pango_layout_set_ellipsize(m_layout, isCut ? PANGO_ELLIPSIZE_END : PANGO_ELLIPSIZE_NONE);
    // For Pango, a negative height is a number of lines per paragraph: -3 allows three. It has an
    // effect only if the text may be cut.
    pango_layout_set_height(m_layout, -std::max(1, m_maxLines));
    const bool isFree = isInput() || (m_autoSizes && !m_wraps);
    // -1 means unlimited width. The minimum of 1 keeps a field narrower than its margins from
    // passing zero or a negative number. A width of 100 gives 96 * 1024 units.
    pango_layout_set_width(m_layout,
                           isFree ? -1 : static_cast<int>(std::max(1.0, m_width - 2 * MARGIN) * PANGO_SCALE));
    pango_layout_set_wrap(m_layout, PANGO_WRAP_WORD_CHAR);
    // A negative indent in Pango leaves the first line in place and moves the following lines to
    // the right.
    pango_layout_set_indent(m_layout, static_cast<int>(-m_indent * PANGO_SCALE));
    pango_layout_set_alignment(m_layout, m_align == Align::left     ? PANGO_ALIGN_LEFT
                                         : m_align == Align::center ? PANGO_ALIGN_CENTER
                                                                    : PANGO_ALIGN_RIGHT);
    return m_layout;
}

double TextField::textWidth() const {
    int width = 0, height = 0;
    pango_layout_get_size(layout(), &width, &height);
    return pixels(width);
}

double TextField::textHeight() const {
    int width = 0, height = 0;
    pango_layout_get_size(layout(), &width, &height);
    return pixels(height);
}

Point TextField::offset() const { return {MARGIN - m_scrollX, MARGIN}; }

Rectangle TextField::localBounds() const { return {0, 0, m_width, m_height}; }

void TextField::paint(Painter& painter, const RenderState& state) const {
    // An empty field with the focus still has to show its caret.
    if (m_text.empty() && m_composition.empty() && !m_background && !m_focused) return;
    // The cache recognizes an outdated picture by m_version, so whatever changes the look must
    // raise it.
    m_cache.paint(painter, state, localBounds(), m_version, [this](cairo_t* pen) { draw(pen); });
}

void TextField::draw(cairo_t* pen) const {
    cairo_rectangle(pen, 0, 0, m_width, m_height);
    if (m_background) {
        qor::setColor(pen, *m_background);
        // Preserves the rectangle as the current path, because cairo_clip() needs it next.
        cairo_fill_preserve(pen);
    }
    cairo_clip(pen);
    const Point at = offset();
    cairo_translate(pen, at.x, at.y);

    if (m_selectionStart != m_caret && m_focused) {
        const int from = toDisplayedByte(std::min(m_selectionStart, m_caret)),
                  to = toDisplayedByte(std::max(m_selectionStart, m_caret));
        qor::setColor(pen, SELECTION);
        PangoLayoutIter* line = pango_layout_get_iter(layout());
        do {
            PangoRectangle box;
            pango_layout_iter_get_line_extents(line, nullptr, &box);
            int* ranges = nullptr;
            int count = 0;
            // A line can have several ranges, since text that mixes writing directions may be
            // selected in separate pieces. Each range is a pair of left and right edges.
            pango_layout_line_get_x_ranges(pango_layout_iter_get_line_readonly(line), from, to, &ranges,
                                           &count);
            for (int i = 0; i < count; ++i)
                cairo_rectangle(pen, pixels(ranges[2 * i]), pixels(box.y),
                                pixels(ranges[2 * i + 1] - ranges[2 * i]), pixels(box.height));
            g_free(ranges);
        } while (pango_layout_iter_next_line(line));
        pango_layout_iter_free(line);
        // Filling the boxes in one go paints places where they overlap just once, which matters
        // for a translucent color.
        cairo_fill(pen);
    }

    qor::setColor(pen, 0xFF000000 | m_color);
    pango_cairo_show_layout(pen, layout());
    // The caret is visible in the first 18 of every 30 frames; blink() raises the version at these
    // two moments.
    if (!m_focused || !isInput() || m_blinkFrames % 30 >= 18) return;
    const Rectangle line = caret();
    qor::setColor(pen, 0xFF000000 | m_color);
    // caret() returns field coordinates, but the pen has already been moved by `at`.
    cairo_rectangle(pen, line.x - at.x, line.y - at.y, 1, line.height);
    cairo_fill(pen);
}

}  // namespace qor
