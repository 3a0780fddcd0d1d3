/*
 * Fills one reusable panel with the price, duration, population and lock state of a kind. `_open`
 * reads all values at the moment of the call and then makes the panel visible; it doesn't update
 * them while the panel stays open.
 */
#include "battle/panel/production_info_panel.h"

#include <fmt/format.h>

#include "display/symbol.h"
#include "world/config/entity_factory.h"

namespace qor {
namespace {

constexpr int TICKS_A_SECOND = 30;
constexpr uint32_t SLOTS_COLOR = 0xFFDC73, TOO_MANY_COLOR = 0xFC6355;

std::string secondsOf(int ticks) {
    // Whole seconds are shown without decimals: 90 ticks give "3 s", 100 ticks give "3.3 s".
    return ticks % TICKS_A_SECOND == 0 ? fmt::format("{} s", ticks / TICKS_A_SECOND)
                                       : fmt::format("{:.1f} s", double(ticks) / TICKS_A_SECOND);
}

}  // namespace

ProductionInfoPanel::ProductionInfoPanel() : Component(CSSDatabase::_infoPanelProductionCSS) {
    addOwned(makeSymbol("ProductionInfoPanel_background"));
    addAt(m_shade, {0, 29});
    addOwnedAt(makeSymbol("ProductionInfoPanel_coondies"), {6, 37});
    addOwnedAt(makeSymbol("ProductionInfoPanel_time"), {0, 63});
    addOwnedAt(makeSymbol("ProductionInfoPanel_icon_population_small"), {13, 100});
    addAt(m_title, {3, 3});
    addAt(m_description, {87, 38});
    addAt(m_gold, {32, 38});
    addAt(m_time, {32, 71});
    addAt(m_population, {32, 102});
    m_lock.addOwnedAt(makeSymbol("ProductionInfoPanel_lock"), {169, -1});
    m_lock.addAt(m_locked, {192, 5});
    // Added last, so that the lock covers the other parts.
    add(m_lock);

    m_description.setMultiline(153, 98);
    m_locked.setText("locked");
    visible = false;
}

void ProductionInfoPanel::_open(const BaseEntityFactory& kind) {
    const ProductionInfo& info = kind._getProductionInfo();
    m_title.setText(info.entityName);
    m_description.setHtml(info.infopanelText);
    m_gold.setText(fmt::to_string(info.requiredGold));
    m_time.setText(secondsOf(info.duration));
    m_population.setText(fmt::to_string(info.slotsPerEntity));
    // The colour warns that the limiter currently has no room for this kind, independently of
    // whether it is locked.
    m_population.setColor(kind._getPlayer()._getLimiter()._canBuild(kind) ? SLOTS_COLOR : TOO_MANY_COLOR);
    m_lock.visible = !kind._canBeOrdered();
    visible = true;
}

}  // namespace qor
