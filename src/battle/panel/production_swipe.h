#pragma once

#include "display/text_field.h"
#include "gui/button.h"
#include "gui/gestures.h"
#include "gui/hold_slider.h"

namespace qor {

// What slides out around an item while it is held: above it the buttons for what is being made, and, where
// amounts can be ordered, a strip to each side that grows with the amount. Everything counts on the release.
class ProductionSwipe : public Container {
public:
    static constexpr int LARGEST_AMOUNT = 35;

    ProductionSwipe(GlobalStage& stage, bool takesAmounts);

    void _mouseDown() { m_gesture._mouseDown(); }
    bool _mouseUp(const Interactive& over);  // after a _mouseDown; true: on a button, which alone counts then

    // The first button pauses, or continues.
    void showButtons(bool pause, bool cancel, bool continues);

    std::function<void()> pauseClicked, cancelClicked;
    std::function<void(int amount)> swiped;  // below 0: to take back

private:
    struct Strip {
        Strip(const char* drawing, const char* alertDrawing, HoldSlider::Side side);
        void grow(double length, bool isFull);

        Own<Clip> picture, alert;  // the alert: it can't get longer
        HoldSlider slider;
    };

    void open();
    void follow(double way);
    void close(double way);
    void stack();
    void onPauseReleased(PointerEvent&) { pauseClicked(); }
    void onCancelReleased(PointerEvent&) { cancelClicked(); }

    const bool m_takesAmounts;
    HoldSwipeMouse m_gesture;
    bool m_endsOnButton = false;
    Strip m_less{"Production_Slider_Left", "Production_Slider_Red_Alert_left", HoldSlider::TYPE_LEFT},
        m_more{"Production_Slider_Right", "Production_Slider_Red_Alert_Right", HoldSlider::TYPE_RIGHT};
    Button m_cancel, m_pause;
    Own<Clip> m_counter;
    TextField m_amount;
    Container m_above;
    HoldSlider m_aboveSlider;
};

}  // namespace qor
