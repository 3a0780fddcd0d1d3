#include "gui/lists/data_grid.h"

#include "gui/texts.h"

namespace qor {

GDataGrid::GDataGrid(const Header& header, double width, double height, double lineHeight,
                     GItemSlider::MakeLine makeLine)
    : list(width, height, lineHeight, std::move(makeLine)) {
    constexpr double CAPTION_Y = 5;
    for (const GDataGridColumn& column : header.columns) {
        addOwnedAt(make<ShadowText>(header.textSize), {column.x, CAPTION_Y}).setText(column.caption);
    }
    addAt(list, {0, header.height});
}

}  // namespace qor
