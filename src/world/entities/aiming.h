#pragma once

#include <vector>

#include "base/amf/fields.h"

namespace qor {

class Entity;

// A step in choosing a weapon's target: keeps only the candidates with the highest or the lowest health or
// speed. SPEED removes all towers.
struct AimSelectionPair : OrderedRecord {
    enum Criterion { HEALTH, SPEED };

    AimSelectionPair() = default;
    AimSelectionPair(Criterion by, bool lowest) : criterion(by), lowestFirst(lowest) {}

    void serialize(Fields& fields) override;
    void _returnTargets(std::vector<Entity*>& candidates) const;

    Criterion criterion = HEALTH;
    bool lowestFirst = false;
};

// How often a weapon looks for a target, and how it chooses between candidates.
class BasicAim : public OrderedRecord {
public:
    void serialize(Fields& fields) override;

    // Returns the first candidate that remains after all `steps`, or null. Changes `candidates`.
    Entity* _selectTarget(std::vector<Entity*>& candidates) const;
    int _getAimFrequency() const;  // ticks between two searches for a target

    int frequency = 1;  // reference ticks (1/30 s) between two searches for a target
    std::vector<std::shared_ptr<AimSelectionPair>> steps;
};

}  // namespace qor
