/*
 * Puts two cells with the same icon 70 pixels apart, the count in the portal above and the count
 * at home below.
 */
#include "tools/drive/legacy/item_portal.h"

namespace qor::legacy {
namespace {

constexpr Point HOME{0, 70};

}  // namespace

ItemPortal::ItemPortal(const std::string& icon)
    : m_portal(icon, UnitCell::SHOWS_GREY), m_home(icon, UnitCell::SHOWS_GREY) {
    add(m_portal);
    addAt(m_home, HOME);
}

void ItemPortal::_setNumbers(int inPortal, int atHome) {
    m_portal.setCount(inPortal);
    m_home.setCount(atHome);
}

}  // namespace qor::legacy
