#include "gui/lists/text_lines.h"

#include <utility>

namespace qor {

// Bytes, in a frame. To lay out a line that long takes a tenth of a second.
constexpr size_t MOST_AT_ONCE = 10000;

TextLines::TextLines(double width, double height, double textSize, Newest newest)
    : ScrollView(width, height, true), m_textSize(textSize), m_newest(newest) {}

void TextLines::_addLine(std::string html) {
    if (m_new.size() == MAX_LINES) m_new.pop_front();
    m_new.push_back(std::move(html));
}

void TextLines::onFrame() {
    if (!m_new.empty()) addNew();
    ScrollView::onFrame();
}

void TextLines::addNew() {
    const bool follows = m_newest == FIRST ? offset() == 0 : isAtEnd();
    double moved = 0;  // the older lines, downward
    for (size_t bytes = 0; !m_new.empty() && bytes < MOST_AT_ONCE; m_new.pop_front()) {
        bytes += m_new.front().size();
        if (m_lines.size() == MAX_LINES) {
            if (m_newest == LAST) moved -= m_lines.front().height;
            m_newest == FIRST ? m_lines.pop_back() : m_lines.pop_front();
        }
        Line& added = m_newest == FIRST ? m_lines.emplace_front() : m_lines.emplace_back();
        added.html = std::move(m_new.front());
        added.text = textOf(added);
        added.height = added.text->height();
        if (m_newest == FIRST) moved += added.height;
    }

    double height = 0;
    for (Line& line : m_lines) {
        line.y = height;
        height += line.height;
    }
    setContentHeight(height);
    scrollTo(!follows ? offset() + moved : m_newest == FIRST ? 0 : height);
}

Own<TextField> TextLines::textOf(const Line& line) const {
    Own<TextField> text = make<TextField>(PLAIN_FONT, m_textSize, 0xCCCCCC);
    text->setMultiline(content.viewport->width - GScrollBar::WIDTH, 0, m_textSize);
    text->setHtml(line.html);
    return text;
}

void TextLines::scrolled() {
    for (Line& line : m_lines) {
        const bool isSeen = line.y + line.height > offset() && line.y < offset() + content.viewport->height;
        if (!isSeen) {
            line.text = nullptr;
            continue;
        }
        if (!line.text) line.text = textOf(line);
        content.addAt(*line.text, {0, line.y});
    }
}

}  // namespace qor
