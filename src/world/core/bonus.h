#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/amf/fields.h"

namespace qor {

// Something that raises or lowers a value: percent, or points. It is known by its identity, so that whoever
// placed it can take it away again.
struct Bonus : OrderedRecord {
    Bonus() = default;
    Bonus(int byAmount, bool inPercent, std::string kind = {})
        : amount(byAmount), percentual(inPercent), typeIdentifier(std::move(kind)) {}

    void own(Fields& fields) override;

    int amount = 0;
    bool percentual = false;
    std::string casterId;
    std::string typeIdentifier;
    std::string uniqueId;
};
using BonusList = std::vector<std::shared_ptr<Bonus>>;

// Whose value a manager keeps up to date.
class BonusUser {
public:
    virtual ~BonusUser() = default;
    virtual void _setCurrentValue(int value) = 0;
};

// A basic value and its bonuses. Every change hands the value that results to the user: percent first, the
// fraction cut, then points.
class BonusManager : public OrderedRecord {
public:
    BonusManager() = default;
    BonusManager(int basic, BonusUser& user) : m_basic(basic), m_user(&user) {}
    BonusManager(const BonusManager&) = delete;

    void own(Fields& fields) override;

    void _addBonus(std::shared_ptr<Bonus> bonus);
    void _removeBonus(const Bonus& bonus);
    void _setBasicValue(int value);
    void _setBonusUser(BonusUser& user);
    int _getBasicValue() const { return m_basic; }

    BonusList& _getPercBonuses() { return m_percent; }
    const BonusList& _getPointBonuses() const { return m_points; }

private:
    void recount();

    int m_version = 0;
    int m_basic = 0;
    BonusUser* m_user = nullptr;
    BonusList m_percent;
    BonusList m_points;
};

// Bonuses that are applied to whatever value comes along: percent first, their part rounded up, then points.
class BonusKeeper : public OrderedRecord {
public:
    void own(Fields& fields) override;

    int _applyBonusesOnValue(int value) const;
    void _addBonus(std::shared_ptr<Bonus> bonus);
    int _getCurrentPerc() const { return m_percentSum; }
    int _getCurrentPoint() const { return m_pointSum; }

private:
    void recount();

    BonusList m_percent;
    BonusList m_points;
    int m_percentSum = 0;
    int m_pointSum = 0;
};

}  // namespace qor
