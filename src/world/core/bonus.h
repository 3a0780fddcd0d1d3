#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/amf/fields.h"

namespace qor {

// Changes a value by percent or by a fixed amount.
struct Bonus : OrderedRecord {
    Bonus() = default;
    Bonus(int byAmount, bool inPercent, std::string kind = {})
        : amount(byAmount), percentual(inPercent), typeIdentifier(std::move(kind)) {}

    void serialize(Fields& fields) override;

    int amount = 0;
    bool percentual = false;
    std::string casterId;
    std::string typeIdentifier;
    std::string uniqueId;
};
using BonusList = std::vector<std::shared_ptr<Bonus>>;

// A value that bonuses can change, such as a unit's speed. A `BonusManager` calculates and sets it.
class BonusUser {
public:
    virtual ~BonusUser() = default;
    virtual void _setCurrentValue(int value) = 0;
};

// A basic value and its bonuses. After every change, it passes the resulting value to its `BonusUser`:
// truncate(basic value * (100 + sum of percentages) / 100) + sum of fixed amounts.
class BonusManager : public OrderedRecord {
public:
    BonusManager() = default;
    BonusManager(int basic, BonusUser& user) : m_basic(basic), m_user(&user) {}
    BonusManager(const BonusManager&) = delete;

    void serialize(Fields& fields) override;

    void _addBonus(std::shared_ptr<Bonus> bonus);
    void _removeBonus(const Bonus& bonus);  // needs the added object, not a copy
    void _setBasicValue(int value);
    void _setBonusUser(BonusUser& user);
    int _getBasicValue() const { return m_basic; }

    BonusList& _getPercBonuses() { return m_percent; }
    const BonusList& _getPointBonuses() const { return m_points; }

private:
    void recalculate();

    int m_version = 0;
    int m_basic = 0;
    BonusUser* m_user = nullptr;
    BonusList m_percent;
    BonusList m_points;
};

// Bonuses that can be applied to any value. The result is
// value + ceil(value * sum of percentages / 100) + sum of fixed amounts.
class BonusKeeper : public OrderedRecord {
public:
    void serialize(Fields& fields) override;

    int _applyBonusesOnValue(int value) const;
    void _addBonus(std::shared_ptr<Bonus> bonus);
    int _getCurrentPerc() const { return m_percentSum; }
    int _getCurrentPoint() const { return m_pointSum; }

private:
    void recalculate();

    BonusList m_percent;
    BonusList m_points;
    int m_percentSum = 0;
    int m_pointSum = 0;
};

}  // namespace qor
