#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string_view>

#include "sound/sound.h"
#include "sound/sound_names.h"

namespace qor {

// All sounds by id. Effects wait in memory; soundtracks are read when they begin. A file that is missing or
// damaged is logged once, and its sound is silence: none, or an empty path.
struct SoundDictionary {
    std::map<std::string_view, std::shared_ptr<const Sound>> effects;  // with the two defaults
    std::map<std::string_view, std::filesystem::path> soundtracks;
};

SoundDictionary _getSoundDictonary(const std::filesystem::path& folder);

}  // namespace qor
