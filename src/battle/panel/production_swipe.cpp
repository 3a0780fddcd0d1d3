/*
 * Shows the controls around a pressed item: strips at the sides for choosing an amount, and above
 * it a stack with the counter and the pause and cancel buttons. The gesture drives it: its start
 * opens the sliders, its progress updates the amount, and its end closes them and reports the
 * result through `swiped`. Only the first, signed value of the gesture is used; positive means
 * more units, negative fewer.
 */
#include "battle/panel/production_swipe.h"

#include <fmt/format.h>

namespace qor {
namespace {

constexpr int ITEM_WIDTH = 68;
// The visible fraction of the strips for ordering and cancelling units, before a swipe reveals the rest.
constexpr double VISIBLE_BEFORE_SWIPE = 0.3;
constexpr int FRAMES_TO_OPEN = 3, FRAMES_TO_CLOSE = 2;
constexpr uint32_t ZERO_COLOR = 0xCCCCCC, MORE_COLOR = 0x66CC00, LESS_COLOR = 0xFF3300;

int amountOf(double swipe) {
    // The strips have 0.7 of their length left to reveal, and that distance stands for the full
    // amount. A swipe of 0.35 is thus half of `MAX_AMOUNT`, and anything beyond 0.7 is cut off.
    return _recountProgress(std::clamp(swipe / (1 - VISIBLE_BEFORE_SWIPE), -1.0, 1.0),
                            ProductionSwipe::MAX_AMOUNT);
}

}  // namespace

ProductionSwipe::Strip::Strip(const char* drawing, const char* alertDrawing, HoldSlider::Side side)
    : picture(makeSymbol(drawing)),
      alert(makeSymbol(alertDrawing)),
      slider(*picture, toInt32(picture->width()), toInt32(picture->height()), side) {
    picture->add(*alert);
    alert->visible = false;
}

void ProductionSwipe::Strip::grow(double length, bool isFull) {
    slider._slideProgress(length);
    alert->visible = isFull;
}

ProductionSwipe::ProductionSwipe(GlobalStage& stage, bool takesAmounts)
    : m_takesAmounts(takesAmounts),
      m_gesture(stage),
      m_cancel({ButtonImages{"Button_Production_Cancel_Normal", "Button_Production_Cancel_Over"}}),
      m_pause({{"Button_Production_Pause_Normal", "Button_Production_Pause_Over"},
               {"Button_Production_Continue_Normal", "Button_Production_Continue_Over"}}),
      m_counter(makeSymbol("Buffer_Empty")),
      m_amount(DISPLAY_FONT, 16, ZERO_COLOR),
      m_aboveSlider(m_above, 0, 0, HoldSlider::TYPE_TOP) {
    m_cancel.release.add(*this, &ProductionSwipe::onCancelReleased);
    m_pause.release.add(*this, &ProductionSwipe::onPauseReleased);
    m_amount.setSize(ITEM_WIDTH, 30);
    m_amount.setAlign(TextField::Align::center);
    m_amount.y = 3;
    m_counter->add(m_amount);
    m_more.slider.x = ITEM_WIDTH;
    add(m_aboveSlider);
    // Without amounts the strips are never added, so moving their sliders in `open` and `close`
    // shows nothing.
    if (takesAmounts) {
        add(m_less.slider);
        add(m_more.slider);
        m_above.add(*m_counter);
        stack();
    }
    visible = false;

    m_gesture.started = [this] { open(); };
    m_gesture.progressed = [this](double swipe, double) { updateAmount(swipe); };
    m_gesture.ended = [this](double swipe, double) { close(swipe); };
    m_aboveSlider.ended = [this](double shown) {
        // Hides the control only when the closing animation is through; hiding it in `close` would
        // cut the animation off.
        if (shown == 0) visible = false;
    };
}

bool ProductionSwipe::_mouseUp(const Interactive& over) {
    // Must be set before the gesture ends, because `close` reads it to decide whether to report an
    // amount.
    m_endsOnButton = m_pause.contains(over) || m_cancel.contains(over);
    m_gesture._mouseUp();
    return m_endsOnButton;
}

void ProductionSwipe::showButtons(bool pause, bool cancel, bool continues) {
    // Comes before the early return, since the picture can change between pause and continue while
    // the same buttons stay.
    m_pause._setState(continues);
    if (pause == (m_pause.parent() != nullptr) && cancel == (m_cancel.parent() != nullptr)) return;
    m_pause.removeFromParent();
    m_cancel.removeFromParent();
    // Both are inserted at the front, so cancel ends up above pause, and the counter stays at the
    // bottom.
    if (pause) m_above.add(m_pause, 0);
    if (cancel) m_above.add(m_cancel, 0);
    stack();
}

void ProductionSwipe::stack() {
    double height = 0;
    for (DisplayObject* const part : m_above.children()) {
        part->y = height;
        height += part->height();
    }
    // The mask has to follow the height of the stack, which changes with the buttons.
    m_aboveSlider._refreshMaskSize(ITEM_WIDTH, toInt32(height));
}

void ProductionSwipe::open() {
    visible = true;
    m_aboveSlider._slideProgress(1, FRAMES_TO_OPEN);
    m_less.slider._slideProgress(VISIBLE_BEFORE_SWIPE, FRAMES_TO_OPEN);
    m_more.slider._slideProgress(VISIBLE_BEFORE_SWIPE, FRAMES_TO_OPEN);
}

void ProductionSwipe::updateAmount(double swipe) {
    if (!m_takesAmounts) return;
    // A swipe of 0.5 reveals 0.8 of the strip on its side. At 0.8 the sum is 1.1, so the strip
    // stops at 1 and its alert appears. The opposite strip goes back to 0.3.
    const double length = VISIBLE_BEFORE_SWIPE + std::abs(swipe);
    m_more.grow(swipe > 0 ? std::min(length, 1.0) : VISIBLE_BEFORE_SWIPE, swipe > 0 && length > 1);
    m_less.grow(swipe < 0 ? std::min(length, 1.0) : VISIBLE_BEFORE_SWIPE, swipe < 0 && length > 1);
    const int amount = amountOf(swipe);
    // Negative numbers bring their own sign.
    m_amount.setText((amount > 0 ? "+" : "") + fmt::to_string(amount));
    m_amount.setColor(amount > 0 ? MORE_COLOR : amount < 0 ? LESS_COLOR : ZERO_COLOR);
}

void ProductionSwipe::close(double swipe) {
    m_aboveSlider._slideProgress(0, FRAMES_TO_CLOSE);
    m_less.slider._slideProgress(0, FRAMES_TO_CLOSE);
    m_more.slider._slideProgress(0, FRAMES_TO_CLOSE);
    // Releasing over pause or cancel is meant for that button, so no amount is reported.
    if (swiped && !m_endsOnButton) swiped(amountOf(swipe));
}

}  // namespace qor
