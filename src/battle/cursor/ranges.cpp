/*
 * Works out how near and how far a tower can hit, and draws that as a ring for the selected tower
 * and the hovered one, or as merged discs for all of the local player's towers. The free functions
 * turn a live tower or its settings into a Range. RangeControler receives signals, decides which
 * tower is meant, and passes its Range to one of two RangeRing objects before placing that ring on
 * the stage. The pointers m_selected and m_hovered are kept in step with the rings, because a
 * later range change uses them to decide what to redraw.
 */
#include "battle/cursor/ranges.h"

#include <numbers>

#include "world/config/entity_factory.h"

namespace qor {
namespace {

constexpr uint32_t INSIDE = 0x4D85FFFA, EDGE = 0x9900CCFF, LINE = 0xFF00CCFF, MIN_LINE = 0xFFD21616;
constexpr double GRADIENT_START = 0.86;  // fraction of the radius where the gradient begins
constexpr uint32_t ALL_RANGES = 0x4DDDDDDD;

Range rangeOf(const RangeBasic& range) {
    const RangeAreaCircle& area = range._getFireRangeArea();
    return {area._getMinRangeKeeper()._getActualValue(), area._getMaxRangeKeeper()._getActualValue()};
}

// Each percentage refers to the basic value and not to the sum so far, so the order of the bonuses
// doesn't matter. With a basic range of 200, a bonus of 10 percent and a flat bonus of 15 give 20
// + 15 = 35. The sum is converted to an integer only once, at the end.
int bonusOf(const GridTileDefinition& tile, std::string_view placement, int basic) {
    double sum = 0;
    for (const auto& given : tile.buildBonuses)
        if (given->placement == placement)
            sum += given->bonus->percentual ? basic * given->bonus->amount / 100.0 : given->bonus->amount;
    return toInt32(sum);
}

void circle(cairo_t* pen, Point center, double radius) {
    // Without a new sub-path, cairo would join the end of the previous circle to the start of this
    // one with a straight line.
    cairo_new_sub_path(pen);
    cairo_arc(pen, center.x, center.y, radius, 0, 2 * std::numbers::pi);
}

}  // namespace

// The weapon of the current fire mode takes precedence. An aura counts only if no weapon matches,
// and a tower with neither gets the empty range 0 to 0.
Range _getRangeForTower(const Entity& tower) {
    for (const auto& weapon : tower._getFireModules())
        if (weapon->_getFireModeIndex() == tower._getCurrentFireModeIndex())
            return rangeOf(weapon->_getRange());
    for (const auto& module : tower._getModules())
        if (const auto* const aura = dynamic_cast<const IAuraModule*>(module.get()))
            return rangeOf(aura->_getRange());
    return {};
}

Range _getRangeForSettings(const TowerFactorySettings& type) {
    for (const auto& weapon : type.fire)
        if (weapon->parts.fireMode == 0) return rangeOf(*weapon->parts.range);
    // With no weapon in mode 0, the first extra module supplies the range, so its settings must
    // contain one.
    return type.extraModules.empty() ? Range{} : rangeOf(*type.extraModules.front()->settings->range);
}

Range _getRangeOnTile(Range range, const GridTileDefinition& tile) {
    return {range.min + bonusOf(tile, "min_range", range.min),
            range.max + bonusOf(tile, "max_range", range.max)};
}

void RangeRing::show(Range range) {
    // Saves redrawing when the same range is shown again, for example at another tower. A new ring
    // starts with the range 0 to 0, for which it has nothing to draw.
    if (range == m_range) return;
    m_range = range;
    clear();
    cairo_t* const pen = this->pen();
    cairo_pattern_t* const glow = cairo_pattern_create_radial(0, 0, 0, 0, 0, range.max);
    // Colours are packed as alpha, red, green, blue from the highest byte down, while cairo wants
    // alpha last and values from 0 to 1. INSIDE has the alpha byte 0x4D, so its opacity is 77 /
    // 255, about 0.3.
    const auto stop = [glow](double at, uint32_t color) {
        const auto part = [color](int shift) { return (color >> shift & 255) / 255.0; };
        cairo_pattern_add_color_stop_rgba(glow, at, part(16), part(8), part(0), part(24));
    };
    stop(GRADIENT_START, INSIDE);
    stop(1, EDGE);
    // Both circles run in the same direction, so the default winding rule would fill the inner one
    // too. The even-odd rule leaves the area below the minimum range empty.
    cairo_set_fill_rule(pen, CAIRO_FILL_RULE_EVEN_ODD);
    circle(pen, {}, range.max);
    circle(pen, {}, range.min);
    cairo_set_source(pen, glow);
    cairo_fill(pen);
    // The context holds its own reference to the pattern, so this releases only the one from its
    // creation.
    cairo_pattern_destroy(glow);

    const auto line = [pen](double radius, double width, uint32_t color) {
        if (radius == 0) return;
        circle(pen, {}, radius);
        cairo_set_line_width(pen, width);
        setColor(pen, color);
        cairo_stroke(pen);
    };
    line(range.max, 2, LINE);
    line(range.min, 3, MIN_LINE);
}

RangeControler::RangeControler(BattleGui& gui) : m_gui(gui) {
    gui._towerShowRangeAsked.add(*this, &RangeControler::onSelected);
    gui._towerHideRangeAsked.add(*this, &RangeControler::onNothingSelected);
    gui._gstageNothingSelected.add(*this, &RangeControler::onNothingSelected);
    gui.view._getStage()._rollOverIUserData.add(*this, &RangeControler::onOver);
    gui.view._getStage()._rollOutIUserData.add(*this, &RangeControler::onOut);
    gui._cursorActivationRequired.add(*this, &RangeControler::onCursorActivated);
    gui._cursorDeativationRequired.add(*this, &RangeControler::onCursorDeactivated);
    gui.notifier._guiNotifContinualRangeChanged.add(*this, &RangeControler::onRangeChanged);
}

void RangeControler::show(RangeRing& ring, const Entity& tower) {
    const Range range = _getRangeForTower(tower);
    // The tile's bonuses are added here only while the tower's first tick isn't above 0. After
    // that, the range of its module is shown as it is.
    ring.show(tower._getFirstTick() > 0 ? range : _getRangeOnTile(range, *tower._getGridTile()));
    ring.moveTo(tower._getLogicalPositionAsIntPoint());
    m_gui.view._getStage()._addGraphicsContainerToStage(ring, GRAPHICS_GUI);
}

void RangeControler::onSelected(Entity& tower) {
    // The tower just selected is usually the one under the pointer. Dropping the hover ring keeps
    // it from being drawn twice.
    m_hovered = nullptr;
    m_hoverRing.removeFromParent();
    m_selected = &tower;
    show(m_selectedRing, tower);
}

void RangeControler::onNothingSelected() {
    m_selected = m_hovered = nullptr;
    m_selectedRing.removeFromParent();
    m_hoverRing.removeFromParent();
}

void RangeControler::onOver(const IUserData& object) {
    if (!object.entity || !object.entity->isTower()) return;
    // The selected tower already has a ring, so hovering over it shows no second one. Together
    // with onSelected(), this ensures that the two pointers never refer to the same tower.
    m_hovered = object.entity == m_selected ? nullptr : object.entity;
    m_hovered ? show(m_hoverRing, *m_hovered) : m_hoverRing.removeFromParent();
}

void RangeControler::onOut(const IUserData& object) {
    if (!object.entity || !object.entity->isTower()) return;
    m_hovered = nullptr;
    m_hoverRing.removeFromParent();
}

void RangeControler::onCursorActivated(const BaseEntityFactory&) {
    drawAllRanges();
    m_gui.view._getStage()._addGraphicsContainerToStage(m_allRanges, GRAPHICS_GUI);
}

void RangeControler::onRangeChanged(Entity& tower) {
    if (&tower == m_hovered) show(m_hoverRing, tower);
    if (&tower == m_selected) show(m_selectedRing, tower);
    // The discs are redrawn only while they are on the stage, since onCursorActivated() draws them
    // afresh anyway.
    if (m_allRanges.parent() && m_gui.isMine(tower)) drawAllRanges();
}

// Fills all circles as one path, so that overlapping ranges don't look darker.
void RangeControler::drawAllRanges() {
    m_allRanges.clear();
    cairo_t* const pen = m_allRanges.pen();
    // Only the maximum range counts here, so no holes are cut for minimum ranges. The circles all
    // run in the same direction, and the winding rule therefore keeps overlaps filled.
    for (const Entity* const tower : m_gui.player._getOwner()._getTowers())
        if (tower->_getCanBeUsed()) circle(pen, tower->_getLogicalPosition(), _getRangeForTower(*tower).max);
    setColor(pen, ALL_RANGES);
    cairo_fill(pen);
}

}  // namespace qor
