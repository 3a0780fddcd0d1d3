#include "battle/portals/unit_cell.h"

namespace qor {

UnitCell::UnitCell(const std::string& icon, WhenEmpty whenEmpty)
    : m_whenEmpty(whenEmpty),
      m_slot(symbol("Portal_Empty_Slot")),
      m_icon(symbol(icon)),
      m_plate(symbol("Background_TextField_Button2")),
      m_shadow(DISPLAY_FONT, 27, 0x000000),
      m_number(DISPLAY_FONT, 27, 0xFFFFFF) {
    handCursor = true;
    childrenTakePointer = false;
    press.add(*this, &UnitCell::onPress);
    click.add(*this, &UnitCell::onClick);
    add(*m_slot);
    m_icon->x = m_icon->y = 2;
    add(*m_icon);
    m_plate->x = 4;
    m_plate->y = 18;
    add(*m_plate);
    for (TextField* text : {&m_shadow, &m_number}) {
        text->setBox(64, 30);
        text->setAlign(TextField::Align::center);
        text->x = text == &m_shadow ? 4 : 2;
        text->y = text == &m_shadow ? 16 : 14;
        add(*text);
    }
    setCount(0);
}

void UnitCell::setCount(int count) {
    const std::string shown = count > 0 ? std::to_string(count) : std::string();
    m_number.setText(shown);
    m_shadow.setText(shown);
    m_plate->visible = count > 0;
    m_icon->visible = count > 0 || m_whenEmpty == SHOWS_GREY;
    m_icon->filter = count > 0 ? std::optional<ColorMatrix>() : GREYED;
}

}  // namespace qor
