#pragma once

#include "base/point.h"
#include "world/core/bonus.h"

namespace qor {

class Entity;

// A minimum or maximum range in pixels, which bonuses can change.
class RangeKeeper : public OrderedRecord, public BonusUser {
public:
    explicit RangeKeeper(int basic = 0) : m_manager(basic, *this), m_actual(basic) {}

    void serialize(Fields& fields) override;

    int _getActualValue() const { return m_actual; }
    BonusManager& _getBonusManager() { return m_manager; }
    void _setCurrentValue(int value) override { m_actual = value; }

private:
    BonusManager m_manager;
    int m_actual;
};

// The ring between a minimum and a maximum distance, both included.
class RangeAreaCircle : public OrderedRecord {
public:
    explicit RangeAreaCircle(int min = 0, int max = 0)
        : m_min(std::make_shared<RangeKeeper>(min)), m_max(std::make_shared<RangeKeeper>(max)) {}

    void serialize(Fields& fields) override { fields.required(m_min, m_max); }

    bool _isInRange(Point from, const Entity& entity) const;
    RangeKeeper& _getMinRangeKeeper() const { return *m_min; }
    RangeKeeper& _getMaxRangeKeeper() const { return *m_max; }

private:
    std::shared_ptr<RangeKeeper> m_min;
    std::shared_ptr<RangeKeeper> m_max;
};

// The ranges of a weapon: it chooses and keeps targets within `m_aim`, and can hit them within `m_fire`.
class RangeBasic : public OrderedRecord {
public:
    RangeBasic() = default;
    RangeBasic(int min, int max)
        : m_fire(std::make_shared<RangeAreaCircle>(min, max)),
          m_aim(std::make_shared<RangeAreaCircle>(min, max)) {}

    void serialize(Fields& fields) override { fields.required(m_fire, m_aim); }

    bool _isInRange(Point from, const Entity& entity) const { return m_aim->_isInRange(from, entity); }
    RangeAreaCircle& _getFireRangeArea() const { return *m_fire; }
    RangeAreaCircle& _getAimRangeArea() const { return *m_aim; }
    // Adds a bonus to the maximum distance for aiming and firing.
    void addMaxBonus(const std::shared_ptr<Bonus>& bonus) const;

private:
    std::shared_ptr<RangeAreaCircle> m_fire;
    std::shared_ptr<RangeAreaCircle> m_aim;
};

// Ticks between two shots.
class BasicFireRate : public OrderedRecord, public BonusUser {
public:
    explicit BasicFireRate(int rate = 0);

    void serialize(Fields& fields) override;

    int _getActualFireRate() const { return m_actual; }
    int _getBasicRate() const { return m_rate; }
    void _setBasicRate(int rate);
    BonusManager& _getBonusManager() { return *m_manager; }
    void _setCurrentValue(int value) override;

private:
    int m_rate;
    int m_actual = 0;
    std::shared_ptr<BonusManager> m_manager;
};

}  // namespace qor
