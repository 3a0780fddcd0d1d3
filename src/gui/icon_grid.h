#pragma once

#include "display/bitmap.h"
#include "display/container.h"

namespace qor {

// Cells in lines and columns, each of which shows something and can be pressed. Gaps between them are deaf.
class IconGrid : public Container {
public:
    IconGrid(int columns, int lines, int cell, int gap);

    // Null empties the cell. The picture is moved to the cell's corner.
    void show(int index, Own<DisplayObject> picture);
    DisplayObject* at(int index) const { return m_pictures[index].get(); }
    int size() const { return static_cast<int>(m_pictures.size()); }
    Point corner(int index) const;

    // With the index, line by line, of a cell that shows something. What is pressed on one cell and released
    // on another is neither up nor clicked.
    Signal<int> _signalMouseDown, _signalMouseUp, _signalClick;

private:
    static constexpr int NONE = -1;
    int cellAt(Point place) const;
    void onPress(PointerEvent& event);
    void onRelease(PointerEvent& event);
    void onClick(PointerEvent& event);

    const int m_columns, m_cell, m_gap;
    Box m_ground;  // what the pointer finds
    std::vector<Own<DisplayObject>> m_pictures;
    int m_pressed = NONE;
};

}  // namespace qor
