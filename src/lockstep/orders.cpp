/*
 * Turns the orders that players exchange into actions of the simulation. An order holds ids,
 * indexes and names, not pointers, so each peer can look them up in its own world. The
 * constructors fill an order on the giving side, and serialize writes it to a message or reads it
 * from one. Then issuer tells which side commands the thing it names, and _decode checks the
 * content and builds the action for the order's tick. An order that fails a check is logged and
 * gives null. Apart from that, registerOperationAliases must have run before orders are read or
 * written.
 */
#include "lockstep/orders.h"

#include <algorithm>
#include <climits>

#include "base/log.h"
#include "base/texts.h"
#include "world/config/entity_factory.h"
#include "world/core/gui_notifier.h"
#include "world/core/logical_world.h"
#include "world/core/player.h"
#include "world/map/map_logic.h"
#include "world/orders/tower_orders.h"
#include "world/upgrades/effects.h"
#include "world/upgrades/rpg_logic.h"

namespace qor {
namespace {

// The file's functions share this logger, so refused orders appear under one name.
constexpr Logger logger("controller.operations");

// Logs the order's name, tick and reason, and returns null so that a _decode can end with a single
// return statement.
std::shared_ptr<IAction> refuse(const IOperation& operation, const std::string& reason) {
    logger.error("{0} @ {1}: {2}", operation._name(), operation.tick, reason);
    return nullptr;
}

// The length is limited because every peer keeps the id until the battle ends.
bool isTransactionId(const std::string& id) { return !_isNullOrEmpty(id) && id.size() <= 100; }

// Returns null if `owner` can't order this type of tower or unit.
BaseEntityFactory* findOrderableFactory(LogicalWorld& world, const Owner* owner, int factoryTxId,
                                        bool towers) {
    // The id comes from a message, so it may name nothing, a factory of another player or one of
    // the wrong kind.
    BaseEntityFactory* factory = world._getReferencesDictionary()._getEntityFactory(factoryTxId);
    // The null checks must come first, because the later conditions dereference both pointers.
    // Players are compared by address: a side can use just the factories of its own player. The
    // towers flag keeps a build order from naming a unit's factory, and a production order from
    // naming a tower's.
    return owner && factory && &factory->_getPlayer() == &owner->_getPlayer() &&
                   factory->isTowerFactory() == towers && factory->_canBeOrdered()
               ? factory
               : nullptr;
}

// Registers a production so that a later pause, resume or cancel order can find it by its id.
// Without this step OperationProduceChange would refuse such orders.
template <class Action>
std::shared_ptr<IAction> registerAction(LogicalWorld& world, std::shared_ptr<Action> action) {
    world._getReferencesDictionary()._addAction(action);
    return action;
}

}  // namespace

OperationOfSide::OperationOfSide(const Owner& owner) : ownerTxId(owner._getTxID()) {}

// The same function reads and writes, so the sequence of the fields is the message format.
// IOperation::serializeAll puts the tick in front, and derived orders call this function before
// they add their own fields.
void OperationOfSide::serialize(Fields& fields) { fields(ownerTxId); }

// The side is looked up again at each call. Callers must handle null, because the id may be
// unknown in this world.
Owner* OperationOfSide::issuer(LogicalWorld& world) const {
    return world._getReferencesDictionary()._getOwner(ownerTxId);
}

// Stores the centre pixel of the cell. _decode turns the pixel back into a cell, so both
// conversions must use the same tile width.
OperationTowerBuild::OperationTowerBuild(const Owner& owner, GridPoint cell, const BaseEntityFactory& factory,
                                         std::string id)
    : OperationOfSide(owner),
      position(_gridToScreenCenter(cell, MapConfig::TILE_WIDTH)),
      factoryTxId(factory._getTxID()),
      transactionId(std::move(id)) {}

void OperationTowerBuild::serialize(Fields& fields) {
    OperationOfSide::serialize(fields);
    fields(position, factoryTxId, transactionId);
}

// All checks come before _createEntity, so a refused order leaves no entity behind. This matters
// because the peers must create the same entities in the same sequence.
std::shared_ptr<IAction> OperationTowerBuild::_decode(LogicalWorld& world) const {
    BaseEntityFactory* factory = findOrderableFactory(world, issuer(world), factoryTxId, true);
    if (!factory || !isTransactionId(transactionId)) return refuse(*this, "there is no such tower to build");
    const GridPoint cell = _screenToGrid(position, MapConfig::TILE_WIDTH);
    return registerAction(
        world, std::make_shared<ActionTowerBuild>(tick, factory->_createEntity(), cell, transactionId));
}

OperationProduceUnit::OperationProduceUnit(const Owner& owner, const BaseEntityFactory& factory,
                                           std::string id)
    : OperationOfSide(owner), factoryTxId(factory._getTxID()), transactionId(std::move(id)) {}

void OperationProduceUnit::serialize(Fields& fields) {
    OperationOfSide::serialize(fields);
    fields(factoryTxId, transactionId);
}

// Works like the decoding of a tower order, but passes false, so the id of a tower factory is
// refused here.
std::shared_ptr<IAction> OperationProduceUnit::_decode(LogicalWorld& world) const {
    BaseEntityFactory* factory = findOrderableFactory(world, issuer(world), factoryTxId, false);
    if (!factory || !isTransactionId(transactionId)) return refuse(*this, "there is no such unit to produce");
    return registerAction(world,
                          std::make_shared<ActionUnitProduce>(tick, factory->_createEntity(), transactionId));
}

// The kind of change isn't written. The record's class tells it, because the constructors of the
// pause, resume and cancel orders set it.
void OperationProduceChange::serialize(Fields& fields) { fields(actionTxId); }

// The order has no side of its own: it belongs to the owner of the entity in production. The cast
// gives null both for an unknown id and for an action of another kind, and then the order has no
// issuer.
Owner* OperationProduceChange::issuer(LogicalWorld& world) const {
    const auto production = std::dynamic_pointer_cast<ActionAbstractProduction>(
        world._getReferencesDictionary()._getAction(actionTxId));
    return production ? &production->_getEntity()._getOwner() : nullptr;
}

// Looks the production up again instead of relying on an earlier call of issuer, since this runs
// at another time. The new action shares ownership of the production, which therefore lives at
// least as long.
std::shared_ptr<IAction> OperationProduceChange::_decode(LogicalWorld& world) const {
    auto production = std::dynamic_pointer_cast<ActionAbstractProduction>(
        world._getReferencesDictionary()._getAction(actionTxId));
    if (!production) return refuse(*this, "there is no such production");
    return std::make_shared<ActionProduceChange>(tick, std::move(production), change);
}

OperationOnTower::OperationOnTower(const Entity& tower) : entityTxId(tower._getTxID()) {}

void OperationOnTower::serialize(Fields& fields) { fields(entityTxId); }

// Returns null if the tower was never completed. Also returns towers that have been destroyed since.
Entity* OperationOnTower::tower(LogicalWorld& world) const {
    // The id may also belong to a unit, so the entity's kind is checked as well as its existence.
    Entity* entity = world._getReferencesDictionary()._getEntity(entityTxId);
    return entity && entity->isTower() && entity->_getFirstTick() > 0 ? entity : nullptr;
}

// Since tower also finds destroyed towers, an order keeps its side if its tower falls while the
// order is on its way. Otherwise JoinSynchronizationModule::checkOrders would take another
// player's late order for a false one and blame the host.
Owner* OperationOnTower::issuer(LogicalWorld& world) const {
    const Entity* named = tower(world);
    return named ? &named->_getOwner() : nullptr;
}

// The tower may already be destroyed at this point, and ActionSell receives it all the same.
std::shared_ptr<IAction> OperationSellEntity::_decode(LogicalWorld& world) const {
    Entity* sold = tower(world);
    if (!sold) return refuse(*this, "there is no such tower");
    return std::make_shared<ActionSell>(tick, *sold);
}

OperationTowerToggleMode::OperationTowerToggleMode(const Entity& tower, int mode, std::string id)
    : OperationOnTower(tower), fireMode(mode), transactionId(std::move(id)) {}

void OperationTowerToggleMode::serialize(Fields& fields) {
    OperationOnTower::serialize(fields);
    fields(fireMode, transactionId);
}

std::shared_ptr<IAction> OperationTowerToggleMode::_decode(LogicalWorld& world) const {
    Entity* toggled = tower(world);
    if (!toggled || !isTransactionId(transactionId)) return refuse(*this, "there is no such tower");
    // The mode comes from a message, so it must be one of the indexes that this tower itself
    // lists.
    const std::vector<int> modes = toggled->_getAllIndexes();
    if (std::find(modes.begin(), modes.end(), fireMode) == modes.end())
        return refuse(*this, "the tower has no such mode");
    return std::make_shared<ActionToggleMode>(tick, *toggled, fireMode, transactionId);
}

OperationTowerUpgrade::OperationTowerUpgrade(const Entity& tower, int index, std::string id)
    : OperationOnTower(tower), upgrade(index), transactionId(std::move(id)) {}

void OperationTowerUpgrade::serialize(Fields& fields) {
    OperationOnTower::serialize(fields);
    fields(upgrade, transactionId);
}

std::shared_ptr<IAction> OperationTowerUpgrade::_decode(LogicalWorld& world) const {
    Entity* upgraded = tower(world);
    if (!upgraded || !isTransactionId(transactionId)) return refuse(*this, "there is no such tower");
    // The index counts within the upgrades of the tower's current type, so the same number can
    // mean another upgrade once the type has changed.
    const auto& upgrades = upgraded->_getParentFactory()._getProductionInfo().upgrades;
    // The size is cast to int to keep the comparison signed. With two upgrades, 0 and 1 pass,
    // while 2 and the default of -1 are refused.
    if (upgrade < 0 || upgrade >= static_cast<int>(upgrades.size()))
        return refuse(*this, "the tower has no such upgrade");
    return std::make_shared<ActionUpgrade>(tick, *upgraded, *upgrades[upgrade], true, transactionId);
}

// The upgrade is named by two strings, its group and its own id, which _decode compares together.
OperationUpgradePurchase::OperationUpgradePurchase(const RpgUpgradeBacis& item, const Owner& owner)
    : OperationOfSide(owner), groupId(item.groupId), upgradeId(item.id) {}

void OperationUpgradePurchase::serialize(Fields& fields) {
    OperationOfSide::serialize(fields);
    fields(groupId, upgradeId);
}

std::shared_ptr<IAction> OperationUpgradePurchase::_decode(LogicalWorld& world) const {
    Owner* owner = issuer(world);
    if (!owner) return refuse(*this, "there is no such side");
    RpgLogic& rpg = owner->_getPlayer()._getRpgLogic();
    // The first item that matches both ids wins. The purchase itself runs at the order's tick, not
    // here. The lambda refers to the upgrade itself rather than to the loop's pointer, so the
    // upgrade and the player's RpgLogic must still exist at that tick.
    for (const auto& group : rpg._getUpgradeGroups())
        for (const auto& item : group->upgrades)
            if (group->groupId == groupId && item->id == upgradeId)
                return actionOnce(tick, [&rpg, &item = *item] { rpg._purchaseUpgrade(item); });
    logger.error("Upgrade with id {0} not found!", upgradeId);
    return nullptr;
}

// The message is prepared here, but the notification and the loss of lives wait for the order's
// tick.
std::shared_ptr<IAction> OperationSurrender::_decode(LogicalWorld& world) const {
    Owner* owner = issuer(world);
    if (!owner) return refuse(*this, "there is no such side");
    UserNotificationSettings message;
    message.toOponents = true;
    message.messageText = message.OWNER_NAME + std::string(" gave up.");
    message.messageSender = message.SENDER_EMPTY;
    // Runs at the order's tick, because lives can still change after decoding. A single opponent
    // with 0 lives is enough to make the surrender do nothing: no message is shown and no lives
    // are removed. The lambda copies the message but keeps a pointer to the owner, who must still
    // exist then.
    return actionOnce(tick, [&world, owner, message] {
        for (const Owner* const other : world._returnOponents(*owner))
            if (other->_getPlayer()._getResources()._lifes() == 0) return;  // the opponent has already lost
        world._getGuiNotifier()._notifyPlayer(owner->_getName(), message);
        owner->_getPlayer()._getResourceLogic()._removeLifes(INT_MAX);
    });
}

OperationPortalSend::OperationPortalSend(const Owner& owner, int portal, UnitAmounts amounts, Waypoints way,
                                         std::string id)
    : OperationOfSide(owner),
      portalId(portal),
      units(std::move(amounts)),
      transactionId(std::move(id)),
      path(std::move(way)) {}

// The amounts travel as an array with names as keys. For writing, the array is filled from units
// first; for reading, units is rebuilt from the array at the end.
void OperationPortalSend::serialize(Fields& fields) {
    auto amounts = std::make_shared<amf::Array>();
    for (const auto& [name, amount] : units) amounts->named.emplace_back(name, amount);
    OperationOfSide::serialize(fields);
    fields(portalId);
    // The loop below dereferences the array, so a message without it must not get that far.
    fields.required(amounts);
    fields(transactionId, path);
    if (!fields.reading()) return;
    // Clearing makes the amounts from the message replace the old ones instead of adding to them.
    // The entries keep the sequence of the message.
    units.clear();
    for (const auto& [name, amount] : amounts->named) units.emplace_back(name, amount.toInt());
}

// Checks the side, the portal and the unit names, then builds a new way from the sent path and
// checks its start, end and length. The action is created last.
std::shared_ptr<IAction> OperationPortalSend::_decode(LogicalWorld& world) const {
    Owner* owner = issuer(world);
    if (!owner || !isTransactionId(transactionId)) return refuse(*this, "there is no such side");
    const Player& player = owner->_getPlayer();
    // The portal is an index, so its range must be checked before the portal is fetched below.
    if (portalId < 0 || portalId >= static_cast<int>(player._getPortals().size()))
        return refuse(*this, "there is no such portal");
    if (std::any_of(units.begin(), units.end(),
                    [&](const auto& amount) { return !player._getContainer(amount.first); }))
        return refuse(*this, "there is no such unit");
    const Portal& portal = *player._getPortals()[portalId];
    const FinishPlace& finish = portal._getFinishPlace();
    // The waypoints are copied into a new list. The finish flag and the target are changed in the
    // copies, so the order's own path stays as it was sent.
    Waypoints way;
    for (const auto& waypoint : path) {
        auto* followed = dynamic_cast<WaypointTargetEntity*>(waypoint->target.get());
        // Skip a waypoint that follows a unit if this unit is no longer on the map.
        if (followed && !followed->_decode(world._getReferencesDictionary())) continue;
        // A cell without a tile in the map definition refuses the whole order, not just this
        // waypoint.
        const GridPoint cell = waypoint->target->_getPathfindingPoint();
        if (!world._getMapLogic()._getMapDefinition().tileAt(cell))
            return refuse(*this, "the way leaves the map");
        way.push_back(std::make_shared<WaypointBasic>(*waypoint));
        // Don't trust the sender: a modified program could mark any waypoint as the finish.
        way.back()->finishPlace = waypoint->finishPlace && cell == finish.gridCoordinate;
        if (way.back()->finishPlace)
            way.back()->target = std::make_shared<WaypointTargetPoint>(finish.finishAnimPoint, cell);
        else if (_screenToGrid(waypoint->target->_getPoint(), MapConfig::TILE_WIDTH) != cell)
            return refuse(*this, "a waypoint lies beside its cell");
    }
    // Units walk straight to the first waypoint, even through rocks: this waypoint must be at the portal.
    auto* first = way.empty() ? nullptr : dynamic_cast<WaypointTargetPoint*>(way.front()->target.get());
    // The way can be empty here, because the path was empty or its followed units are gone; then
    // first is null and the order is refused. The same happens if the way begins by following a
    // unit. The next check can therefore use the last waypoint without testing for an empty way.
    if (!first || first->_getPathfindingPoint() != portal._getPortalDefinition().firstGridTile)
        return refuse(*this, "the way doesn't begin at its portal");
    // If the route didn't end at the enemy's base, the units would stay on the map as guards.
    if (!way.back()->finishPlace || std::ssize(way) > MAX_WAYPOINTS)
        return refuse(*this, "the way doesn't lead to the enemy's base");
    // New checks belong above this line: the constructor takes the units out of the base, and a
    // refusal after it wouldn't put them back.
    auto send = std::make_shared<ActionPortalSend>(tick, *owner, portalId, units, way, transactionId);
    // The action's constructor has taken the units out of the base, so the GUI must stop counting them now.
    world._getGuiNotifier()._actionFirstRound(send);
    return send;
}

// A sender uses a pack for two or more orders, so an empty one is an error. The check applies to
// reading, and the modules that receive orders treat DataError as a broken rule.
void OperationsMultiplePack::serialize(Fields& fields) {
    fields(operations);
    if (fields.reading() && operations.empty()) throw DataError("an empty pack of operations");
}

// The prefixes are part of the names under which the classes travel, so the peers must agree on
// them, including the separator. The waypoints are listed because the path of an
// OperationPortalSend contains them.
void registerOperationAliases() {
    const std::string package = "controller.operations";
    amf::Aliases& all = amf::aliases();
    all.addAll<OperationPortalSend, OperationSellEntity>(package + "::");
    all.addAll<OperationProduceCancel, OperationProducePause, OperationProduceResume>(package + ".pausing.");
    all.addAll<OperationProduceUnit, OperationsMultiplePack, OperationTowerBuild, OperationTowerToggleMode,
               OperationTowerUpgrade, OperationUpgradePurchase, OperationSurrender, OperationBuyUpgrade>(
        package + ".");
    all.addAll<WaypointBasic, WaypointTargetPoint, WaypointTargetEntity>(
        "world.entity.modules.moveModules.waypoints.");
}

}  // namespace qor
