#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/amf/fields.h"

namespace qor {

// Raises or lowers a value, by percent or by points. A bonus is removed by its address, not by its contents.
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

// Receives its current value from a `BonusManager`.
class BonusUser {
public:
    virtual ~BonusUser() = default;
    virtual void _setCurrentValue(int value) = 0;
};

// A basic value with bonuses. After every change it passes the result to its user. The percentages are summed
// up and applied first, the result is truncated, and then the points are added.
class BonusManager : public OrderedRecord {
public:
    BonusManager() = default;
    BonusManager(int basic, BonusUser& user) : m_basic(basic), m_user(&user) {}
    BonusManager(const BonusManager&) = delete;

    void serialize(Fields& fields) override;

    void _addBonus(std::shared_ptr<Bonus> bonus);
    void _removeBonus(const Bonus& bonus);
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

// Applies bonuses to any value: first the percentages, with the change rounded up, then the points.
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
