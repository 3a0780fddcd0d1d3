#pragma once

#include <optional>

#include "battle/panel/production_swipe.h"
#include "gui/texts.h"

namespace qor {

// A cell of the towers' or units' menu. It tells of the pointer and shows what it is told.
class ItemProduction : public Container {
public:
    enum Look { COLOR, GREY, SELECTED, PAUSED, LOCKED };
    static constexpr int PITCH = 70;  // from one to the next
    // Line by line.
    static Point placeOf(int number, int columns) {
        return {double(number % columns * PITCH), double(number / columns * PITCH)};
    }

    ItemProduction(GlobalStage& stage, const std::string& icon, bool takesAmounts);

    void setLook(Look look);
    void setProgress(std::optional<int> percent);
    void setNumber(int number);  // 0 isn't shown

    std::function<void()> pressed, clicked, entered, exited;
    // After a press, unless on one of its buttons; before the click, if it is one.
    std::function<void(bool here)> released;
    ProductionSwipe swipe;

private:
    void onPress(PointerEvent&);
    void onRelease(PointerEvent& event);
    void onClick(PointerEvent&) {
        if (clicked) clicked();
    }
    void onEnter(PointerEvent&);
    void onLeave(PointerEvent&);

    Container m_face;
    Own<Clip> m_icon, m_mark, m_progress, m_plate, m_glow;
    ShadowText m_number;
    Look m_look = COLOR;
};

}  // namespace qor
