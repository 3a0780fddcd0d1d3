#pragma once

#include "world/entities/module.h"

namespace qor {

// An entity's experience, its price, and the reward for destroying it.
class EconMBasic : public IModule {
public:
    EconMBasic(int goldCost, int buildDuration, int destroyGold, int destroyExperience)
        : m_goldCost(goldCost),
          m_buildDuration(buildDuration),
          m_destroyGold(destroyGold),
          m_destroyExperience(destroyExperience) {}

    // Call this on the attacker's module: the attacker and its player both gain `damage` as experience.
    void _acceptHitReward(int damage);
    // Gives the attacker's player the reward for destroying this entity.
    void _sendDestroyReward(const EconMBasic& attacker) const;

    int _getExperiences() const { return m_experiences; }
    void _setExperiances(int value) { m_experiences = value; }
    int _getLastLevelExperiences() const { return m_lastLevelExperiences; }
    void _setLastLevelExperiences(int value) { m_lastLevelExperiences = value; }

    int _getBuildGoldCost() const { return m_goldCost; }
    int _getBuildDuration() const { return m_buildDuration; }

private:
    int m_goldCost;
    int m_buildDuration;
    int m_destroyGold;
    int m_destroyExperience;
    int m_experiences = 0;
    int m_lastLevelExperiences = 0;
};

}  // namespace qor
