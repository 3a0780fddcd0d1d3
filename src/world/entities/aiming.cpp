/*
 * Narrows a weapon's candidates step by step until one is left or the steps run out. Each step
 * shortens the caller's list in place and keeps the order of the rest, so remaining ties go to the
 * candidate that came first.
 */
#include "world/entities/aiming.h"

#include "base/config.h"
#include "world/entities/entity.h"
#include "world/entities/hurt.h"
#include "world/entities/move.h"

namespace qor {
namespace {

constexpr const char* CRITERION_NAMES[] = {"HealthSelection", "SpeedSelection"};

double valueOf(const Entity& entity, AimSelectionPair::Criterion criterion) {
    return criterion == AimSelectionPair::HEALTH
               ? entity._getHurtModule()._getHealthClass()._getActualHitPoints()
               : entity._getMoveModule()->_getSpeedClass()._getRealCurrentSpeed();
}

}  // namespace

void AimSelectionPair::serialize(Fields& fields) {
    fields(lowestFirst);
    fields.enumName(CRITERION_NAMES, criterion);
}

void AimSelectionPair::_returnTargets(std::vector<Entity*>& candidates) const {
    // valueOf dereferences the move module, so entities without one must go first.
    if (criterion == SPEED)
        std::erase_if(candidates, [](const Entity* entity) { return !entity->_getMoveModule(); });
    double best = 0;
    size_t kept = 0;
    for (Entity* candidate : candidates) {
        const double value = valueOf(*candidate, criterion);
        // With lowestFirst and health 50, 30, 30, 40, the first 30 resets kept to 0 and overwrites
        // the 50, the second is a tie and is added, and 40 is skipped. Writing never overtakes
        // reading, because kept is at most the number of candidates already read.
        if (kept == 0 || (lowestFirst ? value < best : value > best)) {
            best = value;
            kept = 0;
        } else if (value != best) {
            continue;
        }
        candidates[kept++] = candidate;
    }
    candidates.resize(kept);
}

void BasicAim::serialize(Fields& fields) { fields(frequency, steps); }

Entity* BasicAim::_selectTarget(std::vector<Entity*>& candidates) const {
    for (const auto& step : steps) {
        // A single candidate is taken unchecked, so a lone tower stays even if the next step is
        // SPEED.
        if (candidates.size() < 2) break;
        step->_returnTargets(candidates);
    }
    return candidates.empty() ? nullptr : candidates.front();
}

int BasicAim::_getAimFrequency() const { return GameConfig::battleTicks(frequency); }

}  // namespace qor
