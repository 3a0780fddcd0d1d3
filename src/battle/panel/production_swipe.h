#pragma once

#include "display/text_field.h"
#include "gui/button.h"
#include "gui/gestures.h"
#include "gui/hold_slider.h"

namespace qor {

// Controls that slide out while the player holds an item in the menu for towers or units: buttons to pause or
// cancel its production. If `takesAmounts` is true, the player can also swipe right to order several units,
// or left to cancel waiting units.
class ProductionSwipe : public Container {
public:
    static constexpr int MAX_AMOUNT = 35;

    ProductionSwipe(GlobalStage& stage, bool takesAmounts);

    void _mouseDown() { m_gesture._mouseDown(); }
    // Returns whether `over` is the pause or cancel button. If it is, the press doesn't count as a swipe.
    bool _mouseUp(const Interactive& over);

    // If `continues` is true, the pause button shows "continue".
    void showButtons(bool pause, bool cancel, bool continues);

    std::function<void()> pauseClicked, cancelClicked;
    std::function<void(int amount)> swiped;  // number of units to order; if negative, to cancel

private:
    struct Strip {
        Strip(const char* drawing, const char* alertDrawing, HoldSlider::Side side);
        void grow(double length, bool isFull);

        Own<Clip> picture, alert;  // `alert` is visible while the swipe selects MAX_AMOUNT units
        HoldSlider slider;
    };

    void open();
    void updateAmount(double swipe);
    void close(double swipe);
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
