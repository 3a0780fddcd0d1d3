/*
 * Declares functions that each build a whole Mission and return it by value; only the practice
 * missions take a difficulty.
 */
#pragma once

#include "world/opponent/mission_language.h"

namespace qor {

Mission practice1(Difficulty difficulty);
Mission practice2(Difficulty difficulty);
Mission practice3(Difficulty difficulty);
Mission practice4(Difficulty difficulty);
Mission practice5(Difficulty difficulty);
Mission tutorialMission();
// No level uses these missions:
Mission sandboxMission();
Mission secondCampaignMission();

}  // namespace qor
