#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string_view>

#include "sound/sound.h"
#include "sound/sound_names.h"

namespace qor {

// All sounds by id. If a file is missing or damaged, the effect is null or the soundtrack's path empty.
struct SoundDictionary {
    std::map<std::string_view, std::shared_ptr<const Sound>> effects;
    std::map<std::string_view, std::filesystem::path> soundtracks;
};

SoundDictionary _getSoundDictonary(const std::filesystem::path& folder);

}  // namespace qor
