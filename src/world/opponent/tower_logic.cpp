/*
 * Builds a side's planned towers when they are due and queues them again after their destruction.
 * A template waits in the sorter, moves to m_built when its construction is ordered, and returns
 * to the sorter with a new tick if its tower is lost in time. _start must run first, because it
 * stores the owner and script, hooks up the destruction reports and adds the action that checks
 * the sorter in every tick.
 */
#include "world/opponent/tower_logic.h"

#include <algorithm>

#include "world/config/entity_factory.h"
#include "world/core/logical_world.h"
#include "world/core/player.h"
#include "world/opponent/mission_actions.h"

namespace qor {
namespace {

constexpr int VERSION = 1;  // format version of all records in this file

}  // namespace

void BuildingTemplate::serialize(Fields& fields) {
    fields.version(VERSION);
    fields(tick, factoryName);
    fields.asObject<amf::GridPointRecord>(coordinate);
    fields(buildType);
}

void RefreshingTemplate::serialize(Fields& fields) {
    fields.version(VERSION);
    fields(waitTime, endTick);
}

void TowerTemplate::serialize(Fields& fields) {
    fields.version(VERSION);
    fields.required(building, refreshing);
}

TowerSorter::TowerSorter(const TowerTemplates& towers) {
    for (const auto& tower : towers) _placeTemplate(tower);
}

void TowerSorter::_placeTemplate(std::shared_ptr<TowerTemplate> tower) {
    // A new priority creates its list here, and the insertion below fills it at once, so no empty
    // list remains.
    TowerTemplates& category = m_categories[tower->refreshing->priority];
    // Stops at the first later tower, so towers with equal ticks keep the order in which they were
    // added.
    const auto place = std::find_if(category.begin(), category.end(), [&](const auto& other) {
        return other->building->tick > tower->building->tick;
    });
    category.insert(place, std::move(tower));
}

std::shared_ptr<TowerTemplate> TowerSorter::_getNextTowerToBuild(int tick) {
    for (auto& [priority, category] : m_categories) {
        // The parameter is a completion time. At tick 500 the caller passes 701, so a tower with
        // tick 500 is taken and one with tick 501 still waits.
        if (category.front()->building->tick >= tick - BUILD_LENGTH) continue;
        std::shared_ptr<TowerTemplate> next = category.front();
        category.erase(category.begin());
        // Erasing from the map while iterating over it works only because the function returns
        // right after this.
        if (category.empty()) m_categories.erase(priority);
        return next;
    }
    return nullptr;
}

int TowerSorter::_findNextBuildingTick() const {
    if (m_categories.empty()) return WITHOUT_TOWERS;
    int next = m_categories.rbegin()->second.front()->building->tick;
    for (auto lower = std::next(m_categories.rbegin()); lower != m_categories.rend(); ++lower) {
        const int tick = lower->second.front()->building->tick;
        // A category with a lower number wins only if it is earlier by more than BUILD_LENGTH.
        // Against a tick of 1000, a tick of 700 is returned, but 850 isn't: that tower waits until
        // 1000 and is then built first.
        if (tick < next - BUILD_LENGTH) next = tick;
    }
    return next;
}

void TowerLogic::_start(Owner& owner, int tick, Script& script) {
    m_owner = &owner;
    m_script = &script;
    Reactions reactions;
    reactions.at[EntityActionKeepers::DESTROY_ACTIONS] = {{-1, bindAction(notifyTowerLogic, DESTROYED)}};
    // Towers of all levels must report their destruction, because towers are upgraded automatically.
    for (const auto& factory : owner._getPlayer()._getTowerFactories())
        reactions.addTo(factory->_getSettings().keepers, &script);
    LogicalWorld& world = owner._getLogicalWorld();
    // The action captures this object and keeps repeating, so the object must live as long as the
    // world runs it.
    world._addAction(actionEvery(1, tick, [this, &world] {
        _notifyTowerLogic(world._getCurrentTick());
        return true;
    }));
}

void TowerLogic::_notifyTowerLogic(int tick) {
    if (tick < m_sorter._findNextBuildingTick()) return;
    // Several towers can be due in the same tick, so the loop runs until the sorter returns null.
    while (const auto tower = m_sorter._getNextTowerToBuild(tick + TowerSorter::BUILD_LENGTH + 1)) {
        const BuildingTemplate& building = *tower->building;
        if (auto action =
                buildTower({*m_owner, tick, m_script}, building.factoryName, building.coordinate, {}, {}))
            m_owner->_getLogicalWorld()._addAction(action);
        m_built.push_back(tower);
    }
}

void TowerLogic::_towerEvent(const Entity& tower, Event event) {
    if (event != DESTROYED) return;
    const GridPoint cell = tower._getGridTile()->position;
    // Towers are matched by cell, since an upgraded tower no longer comes from the factory named
    // in its template.
    const auto found = std::find_if(m_built.begin(), m_built.end(),
                                    [&](const auto& built) { return built->building->coordinate == cell; });
    if (found == m_built.end()) return;
    // This copy keeps the template alive when its entry in m_built is erased.
    const std::shared_ptr<TowerTemplate> lost = *found;
    m_built.erase(found);
    // A tower lost at tick 3000 with a waitTime of 400 is due at 3400. It is dropped if endTick is
    // 3399, but rebuilt if endTick is 3400.
    const int again = m_owner->_getLogicalWorld()._getCurrentTick() + lost->refreshing->waitTime;
    if (again > lost->refreshing->endTick) return;
    // The tick must change before the template is placed, because it decides the position in the
    // list.
    lost->building->tick = again;
    m_sorter._placeTemplate(lost);
}

void registerTowerLogicAliases() {
    amf::aliases().addAll<BuildingTemplate, RefreshingTemplate, TowerTemplate, TowerLogic>(
        "singleplayer.towerBehaviour.");
}

}  // namespace qor
