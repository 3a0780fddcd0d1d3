#include "gui/lists/table_layout.h"

#include <cmath>

namespace qor {

void TableLayout::_addTitle(const std::string& text) {
    m_stripe = 0;
    addRow(m_titleRows, {text});
}

int TableLayout::_addLine(const std::vector<std::string>& texts) {
    ++m_stripe;
    return addRow(m_lineRows, texts);
}

void TableLayout::_setInfoOnLine(int row, const std::string& text, int cell) {
    m_cells[row][cell]->setText(text);
}

int TableLayout::addRow(const Rows& rows, const std::vector<std::string>& texts) {
    constexpr double GAP = 1, TEXT_HEIGHT = 30;
    GContainer& row =
        keep(make<GContainer>(rows.width, rows.height, rows.grounds[m_stripe % rows.grounds.size()]));
    row.y = m_height;
    m_height += rows.height + GAP;

    const double width = std::trunc(rows.width / static_cast<double>(rows.cells.size()));
    std::vector<TextField*>& cells = m_cells.emplace_back();
    for (const InfoLineTextStyle& style : rows.cells) {
        const size_t cell = cells.size();
        TextField& text = row.keep(make<TextField>(DISPLAY_FONT, style._textSize, style._color));
        text.setBox(width, TEXT_HEIGHT);
        text.setShortened(true);
        text.setAlign(style._align);
        text.x = static_cast<double>(cell) * width + style._shiftPosition.x;
        text.y = style._shiftPosition.y;
        if (cell < texts.size()) text.setText(texts[cell]);
        cells.push_back(&text);
    }
    return static_cast<int>(m_cells.size()) - 1;
}

}  // namespace qor
