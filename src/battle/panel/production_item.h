#pragma once

#include <optional>

#include "battle/panel/production_swipe.h"
#include "gui/texts.h"

namespace qor {

// An item in the menu for towers or units.
class ItemProduction : public Container {
public:
    enum Look { COLOR, GREY, SELECTED, PAUSED, LOCKED };
    static constexpr int PITCH = 70;  // pixels from one item to the next
    static Point placeOf(int number, int columns) {
        return {double(number % columns * PITCH), double(number / columns * PITCH)};
    }

    ItemProduction(GlobalStage& stage, const std::string& icon, bool takesAmounts);

    void setLook(Look look);
    void setProgress(std::optional<int> percent);
    void setNumber(int number);  // waiting units; hidden if 0

    std::function<void()> pressed, clicked, entered, exited;
    // Called before `clicked`, when a press on this item ends. Not called if the pointer is then over the
    // pause or cancel button.
    std::function<void(bool isOverItem)> released;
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
