#include "gui/lists/text_lines.h"

#include <utility>

namespace qor {

// The layout of this much text takes 0.1 seconds.
constexpr size_t MAX_BYTES_PER_FRAME = 10000;

TextLines::TextLines(double width, double height, double textSize, Newest newest)
    : ScrollView(width, height, true), m_textSize(textSize), m_newest(newest) {}

void TextLines::_addLine(std::string html) {
    if (m_queued.size() == MAX_LINES) m_queued.pop_front();
    m_queued.push_back(std::move(html));
}

void TextLines::onFrame() {
    if (!m_queued.empty()) addQueuedLines();
    ScrollView::onFrame();
}

void TextLines::addQueuedLines() {
    const bool follows = m_newest == FIRST ? offset() == 0 : isAtEnd();
    double moved = 0;  // how far the older lines move down, in pixels
    for (size_t bytes = 0; !m_queued.empty() && bytes < MAX_BYTES_PER_FRAME; m_queued.pop_front()) {
        bytes += m_queued.front().size();
        if (m_lines.size() == MAX_LINES) {
            if (m_newest == LAST) moved -= m_lines.front().height;
            m_newest == FIRST ? m_lines.pop_back() : m_lines.pop_front();
        }
        Line& added = m_newest == FIRST ? m_lines.emplace_front() : m_lines.emplace_back();
        added.html = std::move(m_queued.front());
        added.text = makeTextField(added);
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

Own<TextField> TextLines::makeTextField(const Line& line) const {
    Own<TextField> text = make<TextField>(PLAIN_FONT, m_textSize, 0xCCCCCC);
    text->setMultiline(content.viewport->width - GScrollBar::WIDTH, 0, m_textSize);
    text->setHtml(line.html);
    return text;
}

void TextLines::onScrolled() {
    for (Line& line : m_lines) {
        const bool isSeen = line.y + line.height > offset() && line.y < offset() + content.viewport->height;
        if (!isSeen) {
            line.text = nullptr;
            continue;
        }
        if (!line.text) line.text = makeTextField(line);
        content.addAt(*line.text, {0, line.y});
    }
}

}  // namespace qor
