/*
 * Tallies by factory name what a side builds, loses and destroys, and turns the tallies into a
 * record of the battle. The counting methods run as events happen and also track the peak army
 * sizes. battleRecord only reads them, together with the lives, gold and tick at the moment of the
 * call. The tallies mix units and towers, so splitByKind separates them afterwards.
 */
#include "world/core/counters.h"

#include <algorithm>

#include "world/config/entity_factory.h"
#include "world/core/logical_world.h"
#include "world/core/owner.h"
#include "world/core/player.h"
#include "world/entities/entity.h"

namespace qor {
namespace {

const std::string& nameOf(const Entity& entity) { return entity._getParentFactory()._getFactoryName(); }

// A name that matches none of the player's unit factories counts as a tower, so `player` must be
// the side that made the entities.
void splitByKind(const Amounts& all, const Player& player, Amounts& units, Amounts& towers) {
    for (const auto& [name, amount] : all) {
        const auto makesIt = [&made = name](const auto& factory) {
            return factory->_getFactoryName() == made;
        };
        const auto& factories = player._getUnitFactories();
        (std::any_of(factories.begin(), factories.end(), makesIt) ? units : towers)[name] = amount;
    }
}

}  // namespace

void PlayerCounter::_countBuilt(const Entity& own) {
    ++built[nameOf(own)];
    MaxArmySummar& army = own.isTower() ? towers : units;
    // With current 5 and max 5, a new entity makes both 6. After one loss and another build,
    // current is 6 again and max stays 6.
    army.max = std::max(army.max, ++army.current);
}

void PlayerCounter::_countLost(const Entity& own) {
    ++lost[nameOf(own)];
    --(own.isTower() ? towers : units).current;
}

void PlayerCounter::_countDestroyed(const Entity& enemy) { ++destroyed[nameOf(enemy)]; }

BattleRecordFromCounter battleRecord(const Owner& owner) {
    const PlayerCounter& counter = owner._getCounter();
    const Player& player = owner._getPlayer();
    const ResourcesContainer& resources = player._getResources();
    const LogicalWorld& world = owner._getLogicalWorld();

    BattleRecordFromCounter record;
    record._profileName = owner._getName();
    // If more lives are left than the total, the loss is 0, not negative: 20 - 23 gives 0.
    record._livesLost = std::max(0, resources._totalLifes() - resources._lifes());
    record._ticksCount = world._getCurrentTick();
    record._maxTowersCount = counter.towers.max;
    record._maxUnitsCount = counter.units.max;
    record._levelsReached = counter.levelsReached;
    record._resourcesAcquired = player._getResourceLogic()._getTotalGoldMinded();
    // The destroyed entities came from the opponent's factories, so his player is the one to sort
    // by. There must be at least one opponent.
    splitByKind(counter.destroyed, world._returnOponents(owner).front()->_getPlayer(),
                record._enemyUnitsDestroyed, record._enemyTowersDestroyed);
    splitByKind(counter.built, player, record._unitsCreated, record._towersCreated);
    splitByKind(counter.lost, player, record._myUnitsDestroyed, record._myTowersDestroyed);
    return record;
}

}  // namespace qor
