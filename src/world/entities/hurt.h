#pragma once

#include <string>
#include <vector>

#include "world/core/bonus.h"
#include "world/entities/module.h"

namespace qor {

struct Shot;

// Reduces the damage from attacks of one type. Negative values increase it.
struct AttackCoeficientPair : OrderedRecord {
    void serialize(Fields& fields) override;

    std::string keyword;
    std::shared_ptr<BonusKeeper> bonuses = std::make_shared<BonusKeeper>();
};

class HealthClass : public OrderedRecord {
public:
    explicit HealthClass(int max = 0) : m_max(max), m_actual(max) {}

    void serialize(Fields& fields) override;

    int _decreaseHealth(int amount);  // returns the hit points that were taken
    void _setActualHitPoints(int value) { m_actual = value; }
    int _getActualHitPoints() const { return m_actual; }
    int _getMaxHitPoints() const { return m_max; }
    void _setMaxHitPoints(int points) { m_max = m_actual = points; }
    std::vector<std::shared_ptr<AttackCoeficientPair>>& _getAttackCoeficients() { return m_coefficients; }

private:
    int m_max;
    int m_actual;
    std::vector<std::shared_ptr<AttackCoeficientPair>> m_coefficients;
};

// Bonuses on the damage that an entity takes. Negative ones reduce the damage.
class ArmorClass : public OrderedRecord {
public:
    void serialize(Fields& fields) override { fields.required(m_keeper); }

    BonusKeeper& _getBonusKeeper() const { return *m_keeper; }

private:
    std::shared_ptr<BonusKeeper> m_keeper = std::make_shared<BonusKeeper>();
};

// An entity's health and armour.
class HurtMBasic : public IModule {
public:
    HurtMBasic(std::shared_ptr<ArmorClass> armor, std::shared_ptr<HealthClass> health,
               std::vector<std::string> needsToBeAimed);

    void _dismiss() override { m_destroyed = true; }

    void _hurt(const Shot& shot);
    // For missions that build damaged towers. Never destroys the entity.
    void _artificalHealthChange(int amount);
    void _destroyUnit();
    void _destroyUnitWithoutAnimation();

    // Whether a weapon with these attack types can aim at the entity.
    bool _canBeAimed(const std::vector<std::string>& attackTypes) const;
    HealthClass& _getHealthClass() const { return *m_health; }
    ArmorClass& _getArmorClass() const { return *m_armor; }

private:
    int afterCoefficients(int damage, const std::vector<std::string>& attackTypes) const;
    void destroy();
    void showHealth();

    std::shared_ptr<ArmorClass> m_armor;
    std::shared_ptr<HealthClass> m_health;
    std::vector<std::string> m_needsToBeAimed;
    bool m_destroyed = false;
};

}  // namespace qor
