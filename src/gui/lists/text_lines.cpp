#include "gui/lists/text_lines.h"

namespace qor {

TextLines::TextLines(double width, double height, double textSize, Newest newest, size_t most)
    : ScrollView(width, height, true), m_textSize(textSize), m_newest(newest), m_most(most) {}

void TextLines::_addLine(const std::string& html) {
    Own<TextField> line = make<TextField>(PLAIN_FONT, m_textSize, 0xCCCCCC);
    line->setWrap(true);
    line->setBox(content.window->width - GScrollBar::WIDTH, 0, TextField::Grow::fromLeft);
    line->setHtml(html);
    content.add(*line);

    const bool follows = m_newest == FIRST ? offset() == 0 : isAtEnd();
    const double added = line->height() - 2 * TextField::MARGIN;
    if (m_newest == FIRST)
        m_lines.push_front(std::move(line));
    else
        m_lines.push_back(std::move(line));
    if (m_lines.size() > m_most) m_newest == FIRST ? m_lines.pop_back() : m_lines.pop_front();

    double height = 0;
    for (const Own<TextField>& each : m_lines) {
        each->y = height;
        height += each->height() - 2 * TextField::MARGIN;
    }
    setContentHeight(height + 2 * TextField::MARGIN);
    if (m_newest == LAST && follows) scrollTo(height);
    if (m_newest == FIRST && !follows) scrollTo(offset() + added);
}

void TextLines::_clear() {
    m_lines.clear();
    setContentHeight(0);
}

}  // namespace qor
