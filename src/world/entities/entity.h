#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "base/geometry.h"
#include "world/core/action_keepers.h"
#include "world/entities/economic.h"
#include "world/entities/module.h"

namespace qor {

class BaseEntityFactory;
class FireMBasic;
class GridTileDefinition;
class HurtMBasic;
class LogicalWorld;
class MoveMBasic;
class Owner;

// An entity's position, and its movement per tick.
struct PhysicalBody {
    Point position;
    Point step;
};

struct EntityParts {
    std::unique_ptr<HurtMBasic> hurt;
    std::vector<std::unique_ptr<FireMBasic>> fire;
    std::unique_ptr<MoveMBasic> move;  // units only
    std::unique_ptr<EconMBasic> economic;
    std::vector<std::unique_ptr<IModule>> extra;
    EntityActionKeepers keepers;
};

// A unit or a tower. The object stays valid until the battle ends, even if the entity is destroyed.
class Entity {
public:
    Entity(BaseEntityFactory& factory, Owner& owner, EntityParts parts);
    ~Entity();

    bool isTower() const { return !m_parts.move; }
    int _getTxID() const { return m_txId; }
    void _setTxID(int id) { m_txId = id; }
    Owner& _getOwner() const { return m_owner; }
    LogicalWorld& _getWorld() const { return m_world; }
    BaseEntityFactory& _getParentFactory() const { return m_factory; }

    HurtMBasic& _getHurtModule() const { return *m_parts.hurt; }
    MoveMBasic* _getMoveModule() const { return m_parts.move.get(); }
    EconMBasic& _getEconomicModule() const { return *m_parts.economic; }
    const std::vector<std::unique_ptr<FireMBasic>>& _getFireModules() const { return m_parts.fire; }
    const std::vector<std::unique_ptr<IModule>>& _getModules() const { return m_parts.extra; }
    void _addModule(std::unique_ptr<IModule> module);  // also activates the module
    EntityActionKeepers& _getEntityActionKeepers() { return m_parts.keepers; }

    std::vector<int> _getAllIndexes() const;  // the fire modes of all weapons, each mode once
    int _getCurrentFireModeIndex() const { return m_fireMode; }
    void _setCurrentFireModeIndex(int mode) { m_fireMode = mode; }
    int currentCanonAngle() const;  // angle of the first weapon of the current fire mode
    void _disableFire();

    Point _getLogicalPosition() const { return m_body.position; }
    IntPoint _getLogicalPositionAsIntPoint() const { return _getIntPointFromPoint(m_body.position); }
    PhysicalBody& _getBody() { return m_body; }
    // Must be called before the entity enters the battle.
    void setStartPosition(Point position) { m_body.position = position; }
    bool isOnMap() const { return m_onMap; }
    void setOnMap() { m_onMap = true; }
    GridTileDefinition* _getGridTile() const { return m_tile; }
    void _setGridTile(GridTileDefinition& tile) { m_tile = &tile; }

    int _getFirstTick() const { return m_firstTick; }
    void _setFirstTick(int tick) { m_firstTick = tick; }
    int _getLiveDecrease() const { return 1; }  // lives that the opponent loses when the unit arrives
    bool _isSold() const { return m_sold; }
    void _setSold() { m_sold = true; }
    // Returns true only at the first call.
    bool _orderSale() { return !std::exchange(m_saleOrdered, true); }
    bool _canBeUpgraded() const { return m_canBeUpgraded; }
    void _disableUpgrading() { m_canBeUpgraded = false; }
    bool isBeingUpgraded() const { return m_beingUpgraded; }
    void setBeingUpgraded() { m_beingUpgraded = true; }
    // False once the entity has been destroyed or has left the battle.
    bool _getCanBeUsed() const { return m_canBeUsed; }
    void _setCanBeUsed(bool usable) { m_canBeUsed = usable; }

private:
    BaseEntityFactory& m_factory;
    Owner& m_owner;
    LogicalWorld& m_world;
    EntityParts m_parts;
    int m_txId = -1;
    int m_fireMode = 0;
    int m_firstTick = 0;
    PhysicalBody m_body;
    GridTileDefinition* m_tile = nullptr;  // null for units
    bool m_onMap = false;
    bool m_sold = false, m_saleOrdered = false;
    bool m_canBeUpgraded = true;
    bool m_beingUpgraded = false;
    bool m_canBeUsed = true;
};

}  // namespace qor
