#include "gui/lists/data_grid.h"

#include "gui/texts.h"

namespace qor {

GDataGrid::GDataGrid(const Header& header, double width, double height, double lineHeight,
                     GItemSlider::MakeLine makeLine)
    : list(width, height, lineHeight, std::move(makeLine)) {
    constexpr double CAPTION_Y = 5;
    for (const GDataGridColumn& column : header.columns) {
        ShadowText& caption = keep(make<ShadowText>(header.textSize));
        caption.setText(column.caption);
        caption.x = column.x;
        caption.y = CAPTION_Y;
    }
    addAt(list, {0, header.height});
}

}  // namespace qor
