#pragma once

#include "world/opponent/mission_language.h"

namespace qor {

// The missions of all levels. The last two aren't used by any level.
Mission practice1(Difficulty difficulty);
Mission practice2(Difficulty difficulty);
Mission practice3(Difficulty difficulty);
Mission practice4(Difficulty difficulty);
Mission practice5(Difficulty difficulty);
Mission tutorialMission();
Mission sandboxMission();
Mission secondCampaignMission();

}  // namespace qor
