/*
 * Stacks two cells for one kind of unit, lays a progress clip over the lower one, and passes a
 * click on either cell to its own callback.
 */
#include "tools/drive/older/item_portal.h"

namespace qor::older {
namespace {

constexpr Point HOME{0, 70}, ICON{2, 2};

}  // namespace

ItemPortal::ItemPortal(const std::string& icon)
    : m_portal(icon, UnitCell::SHOWS_GREY),
      m_home(icon, UnitCell::SHOWS_GREY),
      m_loading(symbol("Gui_progressBarCncV2")) {
    add(m_portal);
    addAt(m_home, HOME);
    m_home.addAt(*m_loading, ICON);
    _setLoading({});
    m_portal.click.add(*this, &ItemPortal::onPortal);
    m_home.click.add(*this, &ItemPortal::onHome);
}

void ItemPortal::_setNumbers(int inPortal, int atHome) {
    m_portal.setCount(inPortal);
    m_home.setCount(atHome);
}

void ItemPortal::_setLoading(std::optional<int> percent) {
    m_loading->visible = percent.has_value();
    // The clip gets 1 for 0 percent and 101 for 100 percent.
    if (percent) m_loading->show(*percent + 1);
}

}  // namespace qor::older
