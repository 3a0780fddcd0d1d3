#pragma once

#include <vector>

#include "base/amf/fields.h"

namespace qor {

class Entity;

// Keeps the best candidates by one criterion, ties included, in their order. By speed, whoever can't move is
// left out.
struct AimSelectionPair : OrderedRecord {
    enum Criterion { HEALTH, SPEED };

    AimSelectionPair() = default;
    AimSelectionPair(Criterion by, bool lowest) : criterion(by), lowestFirst(lowest) {}

    void own(Fields& fields) override;
    void _returnTargets(std::vector<Entity*>& candidates) const;

    Criterion criterion = HEALTH;
    bool lowestFirst = false;  // else the highest value is the best
};

// How often a weapon looks for a target, and which of the candidates it takes.
class BasicAim : public OrderedRecord {
public:
    void own(Fields& fields) override;

    // The first that the steps leave, or none. The list is used up.
    Entity* _selectTarget(std::vector<Entity*>& candidates) const;
    int _getAimFrequency() const;  // in ticks of this battle

    int frequency = 1;  // in reference ticks
    std::vector<std::shared_ptr<AimSelectionPair>> steps;
};

}  // namespace qor
