#include "gui/lists/table_layout.h"

#include <cmath>

namespace qor {

void TableLayout::_addTitle(const std::string& text) {
    m_stripe = 0;
    addRow(m_titleRows, {text});
}

void TableLayout::_addLine(const std::vector<std::string>& texts) {
    ++m_stripe;
    addRow(m_lineRows, texts);
}

void TableLayout::addRow(const Rows& rows, const std::vector<std::string>& texts) {
    constexpr double GAP = 1, TEXT_HEIGHT = 30;
    GContainer& row = addOwned(
        make<GContainer>(rows.width, rows.height, rows.backgrounds[m_stripe % rows.backgrounds.size()]));
    row.y = m_height;
    m_height += rows.height + GAP;

    const double width = std::trunc(rows.width / static_cast<double>(rows.cells.size()));
    for (size_t cell = 0; cell < rows.cells.size(); ++cell) {
        const InfoLineTextStyle& style = rows.cells[cell];
        TextField& text = row.addOwned(make<TextField>(DISPLAY_FONT, style._textSize, style._color));
        text.setSize(width, TEXT_HEIGHT);
        text.setAlign(style._align);
        text.x = static_cast<double>(cell) * width + style._shiftPosition.x;
        text.y = style._shiftPosition.y;
        if (cell < texts.size()) text.setText(texts[cell]);
    }
}

}  // namespace qor
