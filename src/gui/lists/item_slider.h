#pragma once

#include <map>

#include "display/text_field.h"
#include "gui/lists/scroll_view.h"

namespace qor {

// Base class for a line of a list. Constructors of derived classes add the texts and pictures.
class GItemLineRenderer : public Container {
public:
    enum State { NORMAL, OVER, SELECTED };

    GItemLineRenderer();
    void _select(bool selected);

protected:
    virtual void _setState(State) {}  // called after the constructor, and when the state may have changed

    // Adds a text that ends in an ellipsis if it is longer than `width`.
    TextField& addText(std::string_view text, double size, Point at, double width, uint32_t color = 0xFFFFFF);

private:
    void onEnter(PointerEvent&);
    void onLeave(PointerEvent&);
    void refresh();

    bool m_over = false, m_selected = false;
};

// A scrollable list of lines of equal height. Only visible lines exist as display objects.
class GItemSlider : public ScrollView {
public:
    using MakeLine = std::function<Own<GItemLineRenderer>(int item)>;

    GItemSlider(double width, double height, double lineHeight, MakeLine makeLine, bool hasBar = false);

    void _setItems(int count);  // creates all lines again and clears the selection
    void _goToItem(int item);   // scrolls the item to the top, if possible
    void _select(int item);     // doesn't call `clicked`; -1 clears the selection

    // If `doubleClicked` is empty, a double click counts as two clicks. Both functions may destroy the list.
    std::function<void(int item)> clicked, doubleClicked;

private:
    void onScrolled() override;
    void onFrame() override;
    void onPress(PointerEvent& event);
    void onRelease(PointerEvent& event);
    int itemAt(Point stagePosition) const;  // -1 if there is no item

    const double m_lineHeight;
    const MakeLine m_makeLine;
    std::map<int, Own<GItemLineRenderer>> m_lines;
    int m_count = 0, m_selected = -1;

    int m_frames = 0;  // displayed frames since the list was added to the stage
    struct {
        int item = -1, frame = 0;
        Point at;
    } m_pressed, m_clicked;
};

}  // namespace qor
