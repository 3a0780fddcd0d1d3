#pragma once

#include <optional>

#include "gui/gestures.h"
#include "gui/lists/scroll_bar.h"

namespace qor {

// A window onto content that may be higher than itself. A hand drags it, and it glides on after a flick; the
// wheel moves it, and a bar at its right edge, where it has one.
class ScrollView : public Container {
public:
    ScrollView(double width, double height, bool hasBar = false);

    Container content;
    void setContentHeight(double height);  // what is seen stays, as far as it can

    double offset() const { return content.viewport->y; }  // of the window, from the content's top
    void scrollTo(double offset);                          // as far as the content goes
    bool isAtEnd() const { return offset() >= m_contentHeight - content.viewport->height; }

protected:
    virtual void scrolled() {}  // after each change of offset or height
    virtual void onFrame();

private:
    void onArrived();
    void onPress(PointerEvent&);
    void onRelease(PointerEvent&);
    void onWheel(PointerEvent& event);
    void show(double offset);
    double limited(double offset) const;

    double m_contentHeight = 0;
    double m_goal = 0;  // where the wheel leads
    Container m_area;
    FilledRectangle m_ground;  // between the lines it takes the pointer too
    GScrollBar m_bar;
    std::optional<GlobalStage> m_stage;
    std::optional<MouseGestoControler> m_hand;
};

}  // namespace qor
