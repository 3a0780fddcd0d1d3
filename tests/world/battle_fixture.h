#pragma once

#include <climits>
#include <stdexcept>

#include "world/config/battle_config.h"
#include "world/config/entity_factory.h"
#include "world/core/battle_view.h"
#include "world/core/gui_notifier.h"
#include "world/core/logical_world.h"
#include "world/core/player.h"
#include "world/map/map_logic.h"
#include "world/upgrades/rpg_logic.h"

namespace qor {

// These functions create types of towers and units without reward, price, armour or weapon.
inline std::shared_ptr<TowerFactorySettings> towerType(std::string name, int hitPoints) {
    auto type = std::make_shared<TowerFactorySettings>();
    type->factoryName = std::move(name);
    type->hurt->health->_setMaxHitPoints(hitPoints);
    return type;
}

inline std::shared_ptr<UnitFactorySettings> unitType(std::string name, int hitPoints, int speed) {
    auto type = std::make_shared<UnitFactorySettings>();
    type->factoryName = std::move(name);
    type->hurt->health->_setMaxHitPoints(hitPoints);
    type->move->speed->_setBasicSpeed(speed);
    return type;
}

// A weapon that looks for a target in every tick, turns to it at once and always does the same damage.
template <class Attack>
std::shared_ptr<FireModuleSettings> weapon(int damage, int rate, int range, int fireMode = 0) {
    auto weapon = std::make_shared<FireModuleSettings>();
    FireParts& parts = weapon->parts;
    parts.range = std::make_shared<RangeBasic>(0, range);
    parts.aiming = std::make_shared<BasicAim>();
    parts.fireRate = std::make_shared<BasicFireRate>(rate);
    parts.attackFactory = std::make_shared<Attack>();
    parts.attackFactory->_setMinDamage(damage);
    parts.attackFactory->_setMaxDamage(damage);
    parts.targets = std::make_shared<TargetSettings>();
    parts.targets->towerAsTarget = true;
    parts.fireMode = fireMode;
    parts.rotationSpeed = 360;
    return weapon;
}

// Two sides with the same types on an empty map of 30 by 10 cells, without income. The finish is cell (29, 5)
// for units of the left side and (0, 5) for those of the right side. One tick has run already.
class SmallBattle : public Listener {
public:
    static constexpr int GOLD = 1000, LIVES = 10;

    explicit SmallBattle(std::vector<std::shared_ptr<TowerFactorySettings>> types, int framesPerSecond = 30,
                         IBattleView* view = nullptr, IGuiNotifier* screen = nullptr) {
        EmptyBattleConfig config;
        config.settings = std::move(types);
        start(config, framesPerSecond, view, screen);
    }
    explicit SmallBattle(EmptyBattleConfig& config, int framesPerSecond = 30, IBattleView* view = nullptr) {
        start(config, framesPerSecond, view, nullptr);
    }
    ~SmallBattle() { GameConfig::reset(); }

    void tick(int count = 1) {
        while (count-- > 0) world->_tickWorld();
    }

    // Runs an action in the next tick, like a player's order.
    template <class Action, class... Arguments>
    std::shared_ptr<Action> order(Arguments&&... arguments) {
        auto action =
            std::make_shared<Action>(world->_getCurrentTick() + 1, std::forward<Arguments>(arguments)...);
        world->_addDispatcherAction(action);
        return action;
    }

    // Adds a complete tower.
    Entity& tower(Player& player, const std::string& type, GridPoint cell) {
        Entity& tower = create(player, type, centre(cell));
        world->_placeTower(tower);
        world->_runTower(tower);
        return tower;
    }
    // Adds a unit at one cell, which then goes to the other cells in turn. It stays at the last one, unless
    // that is its side's finish.
    Entity& unit(Player& player, const std::string& type, GridPoint from,
                 const std::vector<GridPoint>& to = {}) {
        Waypoints path;
        for (const GridPoint cell : to.empty() ? std::vector{from} : to)
            path.push_back(std::make_shared<WaypointBasic>(
                std::make_shared<WaypointTargetPoint>(centre(cell), cell), cell == finishOf(player)));
        Entity& unit = create(player, type, centre(from));
        unit._getMoveModule()->_getRouteClass()._setWaypoints(std::move(path));
        world->_placeUnit(unit);
        return unit;
    }

    // Creates an entity that isn't on the map yet.
    static Entity& made(Player& player, const char* type) {
        return player._getEntityFactoryByFactoryName(type)->_createEntity();
    }

    static IntPoint centre(GridPoint cell) { return _gridToScreenCenter(cell, MapConfig::TILE_WIDTH); }
    GridPoint finishOf(const Player& player) const { return &player == left.get() ? RIGHT_END : LEFT_END; }

    std::unique_ptr<MapLogic> map;
    std::unique_ptr<Player> left, right;
    std::unique_ptr<LogicalWorld> world;

private:
    static constexpr GridPoint LEFT_END{0, 5}, RIGHT_END{29, 5};

    // Writes the configuration and reads it again, as in the game, because reading converts its ticks.
    void start(EmptyBattleConfig& config, int framesPerSecond, IBattleView* view, IGuiNotifier* screen) {
        IGuiNotifier& notifier = screen ? *screen : m_noScreen;
        GameConfig::reset();
        GameConfig::_setFrameRate(framesPerSecond);
        config.economy->defaultIncome = 0;
        config.economy->initialLifes = LIVES;
        config.rules.gold = GOLD;
        registerBattleAliases();
        const amf::Bytes file = writeBattleConfig(config);

        auto field = std::make_unique<MapDefinition>();
        field->_generateDefaultMapy(30, 10);
        for (const auto& [from, to] : {std::pair(LEFT_END, RIGHT_END), std::pair(RIGHT_END, LEFT_END)}) {
            auto position = std::make_shared<PositionDefinition>();
            position->baseGraphicId = GameConfig::NO_BASE_ON_POSITION;
            position->portals.push_back(std::make_shared<PortalDefinition>());
            position->portals.back()->position = centre(from);
            position->portals.back()->firstGridTile = from;
            position->finishPlaces.push_back(std::make_shared<FinishPlace>());
            position->finishPlaces.back()->gridCoordinate = to;
            position->finishPlaces.back()->finishAnimPoint = centre(to);
            field->positions.push_back(std::move(position));
        }
        map = std::make_unique<MapLogic>(std::move(field));
        const auto player = [&](const char* name, int position) {
            return std::make_unique<Player>(Player::Start{name, std::to_string(position + 1), position},
                                            readBattleConfig(file),
                                            map->_getMapDefinition().positionOf(position), notifier);
        };
        left = player("Left", 0);
        right = player("Right", 1);
        world = std::make_unique<LogicalWorld>(std::vector{&left->_getOwner(), &right->_getOwner()}, *map,
                                               view ? *view : m_noPicture, notifier);
        world->_aborted.add(*this, &SmallBattle::aborted);
        world->_setStopTick(INT_MAX);
        tick();
    }

    Entity& create(Player& player, const std::string& type, IntPoint at) {
        Entity& entity = made(player, type.c_str());
        entity.setStartPosition(_getPointFromIntPoint(at));
        player._getLimiter()._entityAdded(entity._getParentFactory());
        return entity;
    }

    void aborted(const std::string& reason) { throw std::runtime_error("the battle was aborted: " + reason); }

    IBattleView m_noPicture;
    IGuiNotifier m_noScreen;
};

}  // namespace qor
