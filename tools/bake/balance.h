#pragma once

#include <memory>
#include <string>
#include <vector>

#include "tools/bake/source.h"
#include "world/config/battle_config.h"

namespace qor::bake {

// A battle configuration from its sources; later files change what earlier ones say.
std::unique_ptr<EmptyBattleConfig> makeBattleConfig(const std::vector<std::string>& files);

}  // namespace qor::bake
