#pragma once

#include <functional>

#include "display/symbol.h"
#include "display/text_field.h"

namespace qor {

// Shows the icon of a unit type and a number of units.
class UnitCell : public Container {
public:
    enum WhenEmpty { SHOWS_SLOT, SHOWS_GREY };

    UnitCell(const std::string& icon, WhenEmpty whenEmpty);
    void setCount(int count);

    std::function<void()> pressed, tapped;

private:
    void onPress(PointerEvent&) {
        if (pressed) pressed();
    }
    void onClick(PointerEvent&) {
        if (tapped) tapped();
    }

    const WhenEmpty m_whenEmpty;
    Own<Clip> m_slot, m_icon, m_plate;
    TextField m_shadow, m_number;
};

}  // namespace qor
