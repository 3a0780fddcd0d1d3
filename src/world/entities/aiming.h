#pragma once

#include <vector>

#include "base/amf/fields.h"

namespace qor {

class Entity;

// Removes all candidates except the best by one criterion. Equally good ones stay, in their order. SPEED
// removes all towers, because they can't move.
struct AimSelectionPair : OrderedRecord {
    enum Criterion { HEALTH, SPEED };

    AimSelectionPair() = default;
    AimSelectionPair(Criterion by, bool lowest) : criterion(by), lowestFirst(lowest) {}

    void serialize(Fields& fields) override;
    void _returnTargets(std::vector<Entity*>& candidates) const;

    Criterion criterion = HEALTH;
    bool lowestFirst = false;  // whether the lowest value is the best
};

// How often a weapon looks for a target, and how it chooses between candidates.
class BasicAim : public OrderedRecord {
public:
    void serialize(Fields& fields) override;

    // Returns the first candidate that remains after all steps, or null. Changes `candidates`.
    Entity* _selectTarget(std::vector<Entity*>& candidates) const;
    int _getAimFrequency() const;  // in ticks of this battle

    int frequency = 1;  // in reference ticks
    std::vector<std::shared_ptr<AimSelectionPair>> steps;
};

}  // namespace qor
