/*
 * Declares the orders a player can give during a battle. They differ in how they find the side
 * that gives them: some contain the side's id, some name a tower, and some name a running
 * production. Defaults such as -1 stand until the constructor or serialize fills in real values.
 * What arrives in the fields is the sender's claim, which issuer and _decode check against the
 * world.
 */
#pragma once

#include <string>

#include "lockstep/operation.h"
#include "world/orders/production.h"
#include "world/orders/sending.h"

namespace qor {

class BaseEntityFactory;
class Entity;
struct RpgUpgradeBacis;

// The user interface chooses an order's transaction id, with which the simulation reports the order's
// progress.

// Base class for orders that contain their side's id.
struct OperationOfSide : IOperation {
    // Leaves the id at -1 for serialize to fill in when the order is read.
    OperationOfSide() = default;
    explicit OperationOfSide(const Owner& owner);
    void serialize(Fields& fields) override;
    Owner* issuer(LogicalWorld& world) const override;

    // BaseSynchronizationModule::mayIssue compares this side's name with the player who sent the
    // order.
    int ownerTxId = -1;
};

// Builds a tower. The order names the tower's type, because the tower itself is created in
// _decode.
struct OperationTowerBuild : OperationOfSide {
    OperationTowerBuild() = default;
    OperationTowerBuild(const Owner& owner, GridPoint cell, const BaseEntityFactory& factory,
                        std::string transactionId);
    void serialize(Fields& fields) override;
    std::shared_ptr<IAction> _decode(LogicalWorld& world) const override;

    IntPoint position;  // any pixel in the tower's cell
    // Must name a tower factory of the same player as the side.
    int factoryTxId = -1;
    // From 1 to 100 bytes long, or _decode refuses the order.
    std::string transactionId;
};

// Produces a unit. It differs from a tower order in that it has no position and needs a unit
// factory.
struct OperationProduceUnit : OperationOfSide {
    OperationProduceUnit() = default;
    OperationProduceUnit(const Owner& owner, const BaseEntityFactory& factory, std::string transactionId);
    void serialize(Fields& fields) override;
    std::shared_ptr<IAction> _decode(LogicalWorld& world) const override;

    int factoryTxId = -1;
    std::string transactionId;
};

// Pauses, resumes or cancels the production of a unit or tower.
struct OperationProduceChange : IOperation {
    OperationProduceChange(ActionProduceChange::Change to, int action) : change(to), actionTxId(action) {}
    void serialize(Fields& fields) override;
    Owner* issuer(LogicalWorld& world) const override;
    std::shared_ptr<IAction> _decode(LogicalWorld& world) const override;

    // Isn't part of the message: it follows from the derived class.
    ActionProduceChange::Change change;
    // Id of a production that registerAction has added to the references dictionary.
    int actionTxId;
};
struct OperationProducePause : OperationProduceChange {
    explicit OperationProducePause(int action = -1)
        : OperationProduceChange(ActionProduceChange::PAUSE, action) {}
};
struct OperationProduceResume : OperationProduceChange {
    explicit OperationProduceResume(int action = -1)
        : OperationProduceChange(ActionProduceChange::RESUME, action) {}
};
struct OperationProduceCancel : OperationProduceChange {
    explicit OperationProduceCancel(int action = -1)
        : OperationProduceChange(ActionProduceChange::CANCEL, action) {}
};

// Base class for orders to a completed tower.
struct OperationOnTower : IOperation {
    OperationOnTower() = default;
    explicit OperationOnTower(const Entity& tower);
    void serialize(Fields& fields) override;
    Owner* issuer(LogicalWorld& world) const override;

    // May name any entity in a message, so use tower to look it up.
    int entityTxId = -1;

protected:
    // Null also leaves the order without an issuer, so mayIssue rejects it.
    Entity* tower(LogicalWorld& world) const;
};
// Sells the tower. The tower's id is all it needs.
struct OperationSellEntity : OperationOnTower {
    using OperationOnTower::OperationOnTower;
    std::shared_ptr<IAction> _decode(LogicalWorld& world) const override;
};
// Switches the tower to another of its modes.
struct OperationTowerToggleMode : OperationOnTower {
    OperationTowerToggleMode() = default;
    OperationTowerToggleMode(const Entity& tower, int fireMode, std::string transactionId);
    void serialize(Fields& fields) override;
    std::shared_ptr<IAction> _decode(LogicalWorld& world) const override;

    // Must be one of the tower's own indexes when the order is decoded.
    int fireMode = 0;
    std::string transactionId;
};
// Upgrades a tower to another type, for gold. The game only sends the derived `OperationBuyUpgrade`.
struct OperationTowerUpgrade : OperationOnTower {
    OperationTowerUpgrade() = default;
    OperationTowerUpgrade(const Entity& tower, int upgrade, std::string transactionId);
    void serialize(Fields& fields) override;
    std::shared_ptr<IAction> _decode(LogicalWorld& world) const override;

    int upgrade = -1;  // index in the upgrades of the tower's type
    std::string transactionId;
};
// Behaves like its base class, but has its own name in messages.
struct OperationBuyUpgrade : OperationTowerUpgrade {
    using OperationTowerUpgrade::OperationTowerUpgrade;
};

// Buys an upgrade in the upgrade centre.
struct OperationUpgradePurchase : OperationOfSide {
    OperationUpgradePurchase() = default;
    OperationUpgradePurchase(const RpgUpgradeBacis& upgrade, const Owner& owner);
    void serialize(Fields& fields) override;
    std::shared_ptr<IAction> _decode(LogicalWorld& world) const override;

    // Both ids must match, since _decode searches for the upgrade within its group.
    std::string groupId;
    std::string upgradeId;
};

// Takes all lives from the side that gives up, unless an opponent has already lost.
struct OperationSurrender : OperationOfSide {
    using OperationOfSide::OperationOfSide;
    std::shared_ptr<IAction> _decode(LogicalWorld& world) const override;
};

// Sends units from the base through a portal to the enemy.
struct OperationPortalSend : OperationOfSide {
    OperationPortalSend() = default;
    OperationPortalSend(const Owner& owner, int portalId, UnitAmounts units, Waypoints path,
                        std::string transactionId);
    void serialize(Fields& fields) override;
    std::shared_ptr<IAction> _decode(LogicalWorld& world) const override;

    // Index in the player's list of portals, not an id from the dictionary.
    int portalId = -1;
    // Pairs of a unit's name and the number to send.
    UnitAmounts units;
    std::string transactionId;
    // Must begin at the portal's first tile and end at its finish place.
    Waypoints path;
};

}  // namespace qor
