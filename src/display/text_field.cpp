#include "display/text_field.h"

#include <cmath>

#include "display/html_text.h"
#include "display/shape.h"

namespace qor {
namespace {

constexpr uint32_t SELECTION = 0x803080FF;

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
    replaceLooks(nullptr);
}

void TextField::replaceLooks(PangoAttrList* by) {
    if (m_looks) pango_attr_list_unref(m_looks);
    m_looks = by;
}

void TextField::setText(std::string_view text) {
    if (!m_looks && text == m_text) return;
    replaceLooks(nullptr);
    m_text = text;
    m_caret = m_anchor = static_cast<int>(m_text.size());
    update();
}

void TextField::setHtml(std::string_view html) {
    StyledText styled = parseHtml(html);
    replaceLooks(styled.looks);
    m_text = std::move(styled.text);
    m_caret = m_anchor = static_cast<int>(m_text.size());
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
    m_grows = m_wrap = false;
    update();
}

void TextField::setMultiline(double width, double height, double indent) {
    m_width = width;
    m_height = height;
    m_indent = indent;
    m_wrap = true;
    m_grows = height == 0;
    update();
}

void TextField::setMaxLines(int most) {
    m_rows = most;
    update();
}

void TextField::setAlign(Align align) {
    m_align = align;
    update();
}

void TextField::update() {
    ++m_version;
    m_laidOut = false;
    if (m_grows) {
        if (!m_wrap) m_width = std::ceil(textWidth()) + 2 * MARGIN;
        m_height = std::ceil(textHeight()) + 2 * MARGIN;
    }
}

std::string TextField::shown() const {
    if (m_rules && m_rules->masked) return std::string(g_utf8_strlen(m_text.data(), m_text.size()), '*');
    if (m_composed.empty()) return m_text;
    return m_text.substr(0, m_caret) + m_composed + m_text.substr(m_caret);
}

int TextField::toShown(int byte) const {
    if (m_rules && m_rules->masked) return static_cast<int>(g_utf8_strlen(m_text.data(), byte));
    return byte > m_caret ? byte + static_cast<int>(m_composed.size()) : byte;
}

// As Pango names the edges of letters.
int TextField::toText(int shownByte, int lettersOn) const {
    const char* const shown = pango_layout_get_text(layout());
    const char* place = shown + shownByte;
    while (lettersOn-- > 0 && *place) place = g_utf8_next_char(place);
    const int byte = static_cast<int>(place - shown);
    if (m_rules && m_rules->masked)
        return static_cast<int>(g_utf8_offset_to_pointer(m_text.data(), byte) - m_text.data());
    const int composed = static_cast<int>(m_composed.size());
    return byte <= m_caret ? byte : std::max(m_caret, byte - composed);
}

PangoLayout* TextField::layout() const {
    if (m_laidOut) return m_layout;
    m_laidOut = true;
    const std::string text = shown();
    pango_layout_set_text(m_layout, text.data(), static_cast<int>(text.size()));
    pango_layout_set_font_description(m_layout, m_font);
    PangoAttrList* const looks = m_looks ? pango_attr_list_copy(m_looks) : pango_attr_list_new();
    if (!m_composed.empty()) {
        PangoAttribute* line = pango_attr_underline_new(PANGO_UNDERLINE_SINGLE);
        line->start_index = m_caret;
        line->end_index = m_caret + static_cast<guint>(m_composed.size());
        pango_attr_list_insert(looks, line);
    }
    // A long name that is broken must not read like another one.
    pango_attr_list_insert(looks, pango_attr_insert_hyphens_new(false));
    pango_layout_set_attributes(m_layout, looks);
    pango_attr_list_unref(looks);
    const bool oneLine = !m_grows && !m_wrap;
    pango_layout_set_single_paragraph_mode(m_layout, oneLine);
    const bool isCut = m_rows > 0 || (oneLine && !isInput());
    pango_layout_set_ellipsize(m_layout, isCut ? PANGO_ELLIPSIZE_END : PANGO_ELLIPSIZE_NONE);
    pango_layout_set_height(m_layout, -std::max(1, m_rows));
    const bool isFree = isInput() || (m_grows && !m_wrap);
    pango_layout_set_width(m_layout,
                           isFree ? -1 : static_cast<int>(std::max(1.0, m_width - 2 * MARGIN) * PANGO_SCALE));
    pango_layout_set_wrap(m_layout, PANGO_WRAP_WORD_CHAR);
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

Point TextField::offset() const { return {MARGIN - m_sideways, MARGIN}; }

Rectangle TextField::localBounds() const { return {0, 0, m_width, m_height}; }

void TextField::paint(Painter& painter, const RenderState& state) const {
    if (m_text.empty() && m_composed.empty() && !m_background && !m_focused) return;
    m_raster.paint(painter, state, localBounds(), m_version, [this](cairo_t* pen) { draw(pen); });
}

void TextField::draw(cairo_t* pen) const {
    cairo_rectangle(pen, 0, 0, m_width, m_height);
    if (m_background) {
        qor::setColor(pen, *m_background);
        cairo_fill_preserve(pen);
    }
    cairo_clip(pen);
    const Point at = offset();
    cairo_translate(pen, at.x, at.y);

    if (m_anchor != m_caret && m_focused) {
        const int from = toShown(std::min(m_anchor, m_caret)), to = toShown(std::max(m_anchor, m_caret));
        qor::setColor(pen, SELECTION);
        PangoLayoutIter* line = pango_layout_get_iter(layout());
        do {
            PangoRectangle box;
            pango_layout_iter_get_line_extents(line, nullptr, &box);
            int* ranges = nullptr;
            int count = 0;
            pango_layout_line_get_x_ranges(pango_layout_iter_get_line_readonly(line), from, to, &ranges,
                                           &count);
            for (int i = 0; i < count; ++i)
                cairo_rectangle(pen, pixels(ranges[2 * i]), pixels(box.y),
                                pixels(ranges[2 * i + 1] - ranges[2 * i]), pixels(box.height));
            g_free(ranges);
        } while (pango_layout_iter_next_line(line));
        pango_layout_iter_free(line);
        cairo_fill(pen);
    }

    qor::setColor(pen, 0xFF000000 | m_color);
    pango_cairo_show_layout(pen, layout());
    if (!m_focused || !isInput() || m_blink % 30 >= 18) return;
    const Rectangle line = caret();
    qor::setColor(pen, 0xFF000000 | m_color);
    cairo_rectangle(pen, line.x - at.x, line.y - at.y, 1, line.height);
    cairo_fill(pen);
}

}  // namespace qor
