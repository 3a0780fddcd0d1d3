#pragma once

#include <memory>
#include <string>
#include <vector>

#include "campaign/levels.h"
#include "tools/bake/source.h"
#include "world/config/battle_config.h"

namespace qor::bake {

// A battle configuration from its sources; later files change what earlier ones say.
std::unique_ptr<EmptyBattleConfig> makeBattleConfig(const std::vector<std::string>& files);
// What the levels against the computer give to their player.
HumanPlayerSettings makeHumanSettings(const std::string& file);

}  // namespace qor::bake
