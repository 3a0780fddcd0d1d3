#pragma once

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

    // With the index, line by line, of a cell that shows something.
    Signal<int> _signalMouseDown, _signalMouseUp, _signalClick;

private:
    void onPress(PointerEvent& event) { tell(event, _signalMouseDown); }
    void onRelease(PointerEvent& event) { tell(event, _signalMouseUp); }
    void onClick(PointerEvent& event) { tell(event, _signalClick); }
    void tell(const PointerEvent& event, const Signal<int>& signal) const;

    const int m_columns, m_cell, m_gap;
    std::vector<Own<DisplayObject>> m_pictures;
};

}  // namespace qor
