#pragma once

#include <string>
#include <vector>

#include "display/text_field.h"
#include "gui/lists/framed_panel.h"

namespace qor {

struct InfoLineTextStyle {
    uint32_t _color = 0;
    double _textSize = 12;
    TextField::Align _align = TextField::Align::left;
    Point _shiftPosition = {};
};

// A table of texts, with titles above groups of lines. The background styles of the lines alternate.
class TableLayout : public Container {
public:
    struct Rows {
        double width, height;
        std::vector<InfoLineTextStyle> cells;  // a style for each column; all columns are equally wide
        std::vector<GStyle> backgrounds;
    };

    TableLayout(Rows lines, Rows titles) : m_lineRows(std::move(lines)), m_titleRows(std::move(titles)) {}

    void _addTitle(const std::string& text);
    void _addLine(const std::vector<std::string>& texts);

private:
    void addRow(const Rows& rows, const std::vector<std::string>& texts);

    const Rows m_lineRows, m_titleRows;
    double m_height = 0;
    size_t m_stripe = 0;
};

}  // namespace qor
