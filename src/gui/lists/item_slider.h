#pragma once

#include <map>

#include "display/text_field.h"
#include "gui/lists/scroll_view.h"

namespace qor {

// A line of a list. It draws what it stands for when it is made.
class GItemLineRenderer : public Container {
public:
    enum State { NORMAL, OVER, SELECTED };

    GItemLineRenderer();
    void _select(bool selected);

protected:
    virtual void _setState(State) {}  // how it looks from now on; called for the first time after it was made

    // A text that ends in dots where it is too long.
    TextField& addText(std::string_view text, double size, Point at, double width, uint32_t color = 0xFFFFFF);

private:
    void onEnter(PointerEvent&);
    void onLeave(PointerEvent&);
    void refresh();

    bool m_over = false, m_selected = false;
};

// A list of lines that are all equally high, and of which only those exist that are seen. A tap chooses one.
class GItemSlider : public ScrollView {
public:
    using MakeLine = std::function<Own<GItemLineRenderer>(int item)>;

    GItemSlider(double width, double height, double lineHeight, MakeLine makeLine, bool hasBar = false);

    void _setItems(int count);  // other ones: all lines are made anew, and none is chosen
    void _goToItem(int item);   // to the top, as far as the list goes
    void _select(int item);     // only marks it; -1: none

    // Without the second, two quick taps are two clicks. Either may let go of the list.
    std::function<void(int item)> clicked, doubleClicked;

private:
    void scrolled() override;
    void onFrame() override;
    void onPress(PointerEvent& event);
    void onRelease(PointerEvent& event);
    int itemAt(Point onStage) const;  // -1: none

    const double m_lineHeight;
    const MakeLine m_makeLine;
    std::map<int, Own<GItemLineRenderer>> m_lines;
    int m_count = 0, m_selected = -1;

    int m_frames = 0;  // since it was first shown
    struct {
        int item = -1, frame = 0;
        Point at;
    } m_pressed, m_clicked;
};

}  // namespace qor
