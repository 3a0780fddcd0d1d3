/*
 * Sets up a crowded battle that keeps going, for tests that need the full load. The constructor
 * places towers and units for both sides and may already run ticks while doing so; afterwards the
 * caller advances the battle with `tick` and asks `allFight` whether each entity has a target.
 * Very high hit points keep the number of entities constant.
 */
#pragma once

#include "battle_fixture.h"

namespace qor {

// The largest possible battle: each side has 100 towers at its end of the map and 130 units that walk up and
// down between them. All of them fight, and none is ever destroyed.
class FullCombat {
public:
    // The weapons start one after the other, within `spread` ticks.
    explicit FullCombat(int spread, IBattleView* view = nullptr) : m_battle(types(), 30, view) {
        // The names must match those in `types`.
        constexpr const char* TOWERS[] = {"Laser", "Launcher", "AntiAir", "Slower"};
        constexpr const char* UNITS[] = {"Tank", "Buggy", "Raptor"};
        constexpr int TOWER_COUNT = 100, UNIT_COUNT = 130;
        for (int i = 0; i < UNIT_COUNT; ++i) {
            for (Player* side : {m_battle.left.get(), m_battle.right.get()}) {
                const bool isLeft = side == m_battle.left.get();
                if (i < TOWER_COUNT)
                    m_battle.tower(*side, TOWERS[i % 4], {i / 10 + (isLeft ? 0 : 20), i % 10});
                std::vector<GridPoint> waypoints;
                // The row stays the same while the column alternates between 10 and 19. Left units
                // head for 19 first, right units for 10.
                for (int leg = 0; leg < 200; ++leg)
                    waypoints.push_back({(leg + isLeft) % 2 == 0 ? 10 : 19, i % 10});
                m_battle.unit(*side, UNITS[i % 3], {10 + i / 10 % 10, i % 10}, waypoints);
            }
            // Spreads the ticks evenly over the loop. A `spread` of 13 gives a tick after every
            // tenth round, 13 in all, and 0 gives none. Above 130 there is still at most one tick
            // a round.
            if (i * spread / UNIT_COUNT != (i + 1) * spread / UNIT_COUNT) tick();
        }
    }
    void tick() { m_battle.tick(); }
    bool allFight() const {
        int fighting = 0;
        // Reads the first weapon without a check, so each type needs one. The total is 2 * (100 +
        // 130) = 460.
        for (const auto& entity : m_battle.world->_getReferencesDictionary().entities())
            fighting += entity->_getFireModules()[0]->_getTargetedUnit() != nullptr;
        return fighting == 460;
    }

private:
    template <class Attack>
    static void addWeapon(TowerFactorySettings& type, int damage, int rate, int duration) {
        type.fire = {weapon<Attack>(damage, rate, 800)};
        FireParts& parts = type.fire[0]->parts;
        parts.aiming->frequency = 6;
        parts.aiming->steps = {std::make_shared<AimSelectionPair>(AimSelectionPair::HEALTH, true)};
        parts.rotationSpeed = 12;
        parts.attackFactory->setShotDuration(duration);
        // The casts give null for other kinds of attack, which lets one template serve them all.
        if (auto* splash = dynamic_cast<FlyShotFactorySplash*>(parts.attackFactory.get()))
            splash->splashRange = 60;
        if (auto* slow = dynamic_cast<FreeShotFactoryContinualSlow*>(parts.attackFactory.get()))
            slow->slowAmount = 30;
    }

    // Static, because it runs before `m_battle` exists. The indexes below follow the order of the
    // names: 0 to 3 are towers, 4 to 6 units.
    static std::vector<std::shared_ptr<TowerFactorySettings>> types() {
        constexpr int FOREVER = 1 << 30;
        std::vector<std::shared_ptr<TowerFactorySettings>> all;
        for (const char* name : {"Laser", "Launcher", "AntiAir", "Slower"})
            all.push_back(towerType(name, FOREVER));
        for (const char* name : {"Tank", "Buggy", "Raptor"}) all.push_back(unitType(name, FOREVER, 2400));
        // The last type added is the Raptor, so this must directly follow the loop over the units.
        static_cast<UnitFactorySettings&>(*all.back()).move->flies = true;
        addWeapon<FreeShotFactoryContinual>(*all[0], 5, 30, 8);
        addWeapon<FlyShotFactorySplash>(*all[1], 35, 30, 20);
        addWeapon<AttackFactoryBasic>(*all[2], 12, 10, 1);
        addWeapon<FreeShotFactoryContinualSlow>(*all[3], 3, 30, 10);
        addWeapon<FlyShotFactoryBasic>(*all[4], 25, 45, 12);
        addWeapon<FlyShotFactoryBasic>(*all[5], 8, 24, 8);
        addWeapon<FlyShotFactoryBasic>(*all[6], 15, 20, 8);
        return all;
    }

    SmallBattle m_battle;
};

}  // namespace qor
