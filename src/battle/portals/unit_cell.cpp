/*
 * Stacks an empty slot, an icon, a plate and a number with its shadow. setCount() decides which of
 * them show; it never hides the slot, so the slot remains when the icon disappears.
 */
#include "battle/portals/unit_cell.h"

namespace qor {

UnitCell::UnitCell(const std::string& icon, WhenEmpty whenEmpty)
    : m_whenEmpty(whenEmpty),
      m_slot(makeSymbol("Portal_Empty_Slot")),
      m_icon(makeSymbol(icon)),
      m_plate(makeSymbol("Background_TextField_Button2")),
      m_shadow(DISPLAY_FONT, 27, 0x000000),
      m_number(DISPLAY_FONT, 27, 0xFFFFFF) {
    handCursor = true;
    // The cell itself receives presses and clicks, whichever of its pictures lies below the
    // pointer.
    childrenPointerEnabled = false;
    press.add(*this, &UnitCell::onPress);
    click.add(*this, &UnitCell::onClick);
    add(*m_slot);
    addAt(*m_icon, {2, 2});
    addAt(*m_plate, {4, 18});
    for (TextField* text : {&m_shadow, &m_number}) {
        text->setSize(64, 30);
        text->setAlign(TextField::Align::center);
        // The shadow is added first, so it lies behind the number, 2 pixels further right and
        // down.
        addAt(*text, text == &m_shadow ? Point{4, 16} : Point{2, 14});
    }
    setCount(0);
}

void UnitCell::setCount(int count) {
    const std::string shown = count > 0 ? std::to_string(count) : std::string();
    m_number.setText(shown);
    m_shadow.setText(shown);
    m_plate->visible = count > 0;
    m_icon->visible = count > 0 || m_whenEmpty == SHOWS_GREY;
    m_icon->filter = count > 0 ? std::optional<ColorMatrix>() : GREYED_OUT;
}

}  // namespace qor
