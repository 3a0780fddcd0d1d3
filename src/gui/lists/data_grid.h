#pragma once

#include <span>

#include "gui/lists/item_slider.h"

namespace qor {

struct GDataGridColumn {
    const char* caption;
    double x;
};

// A list with column headers.
class GDataGrid : public Container {
public:
    struct Header {
        std::span<const GDataGridColumn> columns;
        double height, textSize;
    };

    // `width` and `height` don't include the header.
    GDataGrid(const Header& header, double width, double height, double lineHeight,
              GItemSlider::MakeLine makeLine);

    GItemSlider list;
};

}  // namespace qor
