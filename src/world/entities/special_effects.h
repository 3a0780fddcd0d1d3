#pragma once

#include "base/amf/fields.h"

namespace qor {

class AttackFactoryAbstract;
class HurtMBasic;

// An additional effect of a weapon's hits.
class ISpecialEffect : public OrderedRecord {
public:
    // Returns the additional damage.
    virtual int _applyEffect(HurtMBasic& target, int damage, AttackFactoryAbstract& weapon) const = 0;
};

struct SpecEfCritical : ISpecialEffect {
    SpecEfCritical() = default;
    SpecEfCritical(int chance, int extraPercent, int extraPoints)
        : probability(chance), points(extraPoints), percent(extraPercent) {}

    void serialize(Fields& fields) override { fields(probability, points, percent); }
    int _applyEffect(HurtMBasic& target, int damage, AttackFactoryAbstract& weapon) const override;

    int probability = 0;
    int points = 0;
    int percent = 0;
};

struct SpecEfSlowPerc : ISpecialEffect {
    void serialize(Fields& fields) override;
    int _applyEffect(HurtMBasic& target, int damage, AttackFactoryAbstract& weapon) const override;

    int power = 0;     // how much slower the target becomes, in percent
    int duration = 0;  // reference ticks (1/30 s)
};

inline const char* const SLOW_BONUS = "slow";  // the `typeIdentifier` of slowing bonuses

}  // namespace qor
