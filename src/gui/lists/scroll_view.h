#pragma once

#include <optional>

#include "gui/gestures.h"
#include "gui/lists/scroll_bar.h"

namespace qor {

// A vertically scrollable area. The player scrolls it by dragging, with the mouse wheel or with the optional
// scroll bar.
class ScrollView : public Container {
public:
    ScrollView(double width, double height, bool hasBar = false);

    Container content;
    void setContentHeight(double height);  // keeps the scroll offset, if possible

    double offset() const { return content.viewport->y; }  // pixels; 0 at the top
    void scrollTo(double offset);                          // clamps the offset to the content
    bool isAtEnd() const { return offset() >= m_contentHeight - content.viewport->height; }

protected:
    virtual void onScrolled() {}  // called after each change of offset or content height
    virtual void onFrame();

private:
    void onAddedToStage();
    void onPress(PointerEvent&);
    void onRelease(PointerEvent&);
    void onWheel(PointerEvent& event);
    void setOffset(double offset);
    double clamped(double offset) const;

    double m_contentHeight = 0;
    double m_targetOffset = 0;  // the scroll offset at which smooth scrolling ends
    Container m_area;
    FilledRectangle m_hitArea;  // invisible; makes empty parts of the view draggable
    GScrollBar m_bar;
    std::optional<GlobalStage> m_stage;
    std::optional<MouseGestoControler> m_drag;
};

}  // namespace qor
