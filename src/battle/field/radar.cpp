/*
 * Redraws the whole minimap from the state of the world after a set number of ticks. Each mark is
 * copied from a small picture, which stamp() creates when a size and colour first occur and then
 * keeps.
 */
#include "battle/field/radar.h"

#include "base/colors.h"
#include "display/shape.h"
#include "world/entities/entity.h"

namespace qor {

MinimapRadar::MinimapRadar(LogicalWorld& world)
    : m_world(world),
      m_map(*world._getMapLogic()._getMapDefinition().dimensions),
      m_frame(makeSymbol("Minimap_Layout")) {
    add(m_marks);
    add(*m_frame);
    draw();
}

void MinimapRadar::_update() {
    if (m_world._getCurrentTick() - m_drawnTick >= GameConfig::REFRESH_MINIMAP_RATE) draw();
}

void MinimapRadar::draw() {
    m_drawnTick = m_world._getCurrentTick();
    m_marks.pixels().fill(0);
    const auto stampAll = [this](const Mark& mark, auto entitiesOf) {
        for (const Owner* owner : m_world._getOwners())
            for (const Entity* entity : (owner->*entitiesOf)())
                stamp(mark, entity->_getLogicalPositionAsIntPoint(), *owner);
    };
    // Later marks cover earlier ones, so units appear above towers, and bases above both.
    stampAll(TOWER, &Owner::_getTowers);
    stampAll(TOWER, &Owner::_getBuildingTowers);
    stampAll(UNIT, &Owner::_getUnits);
    for (const Owner* owner : m_world._getOwners()) {
        const MapDefinition& map = m_world._getMapLogic()._getMapDefinition();
        const PositionDefinition& position = map.positionOf(owner->_getPlayer()._getMapPosition());
        if (position.hasBase()) stamp(BASE, position.basePosition, *owner);
    }
}

void MinimapRadar::stamp(const Mark& mark, IntPoint at, const Owner& owner) {
    const int density = Sheet::density(), size = mark.size * density;
    const uint32_t color = 0xFF000000 | ColorDefinition::_getColor(owner._getColor());
    // The key needs no shape because each kind of mark has its own size. A square is finished once
    // filled with the colour, while a disc starts transparent and is drawn below.
    const auto [found, isNew] = m_stamps.try_emplace({size, color}, size, size, mark.round ? 0 : color);
    BitmapData& picture = found->second;
    if (isNew && mark.round) {
        Shape disc;
        const double radius = size / 2;
        cairo_arc(disc.pen(), radius, radius, radius, 0, 2 * M_PI);
        setColor(disc.pen(), color);
        cairo_fill(disc.pen());
        picture.draw(disc);
    }
    // Multiplying before dividing keeps precision in integers. At density 1, x = 1620 on a map
    // 3240 wide gives 162, and a tower's mark of size 8 starts at 158.
    const IntPoint corner{at._x * WIDTH * density / m_map.physicalWidth - size / 2,
                          at._y * HEIGHT * density / m_map.physicalHeight - size / 2};
    m_marks.pixels().copy(picture, picture.area(), corner, true);
}

}  // namespace qor
