#pragma once

#include <memory>
#include <string>
#include <vector>

#include "campaign/levels.h"
#include "tools/bake/source.h"
#include "world/config/battle_config.h"

namespace qor::bake {

// Reads a battle configuration. Later files override single values of the first one.
std::unique_ptr<EmptyBattleConfig> makeBattleConfig(const std::vector<std::string>& files);
// Reads what the player has at the start of the tutorial and the practice levels.
HumanPlayerSettings makeHumanSettings(const std::string& file);

}  // namespace qor::bake
