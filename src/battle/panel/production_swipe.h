#pragma once

#include "display/text_field.h"
#include "gui/button.h"
#include "gui/gestures.h"
#include "gui/hold_slider.h"

namespace qor {

// The controls that slide out around an item while the player holds it: the buttons for its production above
// it and, if `takesAmounts`, a strip to each side. By swiping to the side, the player orders several units or
// cancels waiting ones. Nothing happens until the pointer is released.
class ProductionSwipe : public Container {
public:
    static constexpr int MAX_AMOUNT = 35;

    ProductionSwipe(GlobalStage& stage, bool takesAmounts);

    void _mouseDown() { m_gesture._mouseDown(); }
    // Returns true if the pointer was released over a button. The swipe is ignored then.
    bool _mouseUp(const Interactive& over);

    // `pause` and `cancel` show these buttons. `continues` turns the pause button into a continue button.
    void showButtons(bool pause, bool cancel, bool continues);

    std::function<void()> pauseClicked, cancelClicked;
    std::function<void(int amount)> swiped;  // negative to cancel waiting units

private:
    struct Strip {
        Strip(const char* drawing, const char* alertDrawing, HoldSlider::Side side);
        void grow(double length, bool isFull);

        Own<Clip> picture, alert;  // `alert` is shown when the strip has its full length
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
