/*
 * Loads the sounds that the engine plays by id. Effects are decoded into memory up front, while a
 * soundtrack is only checked and kept as a path.
 */
#include "sound/sound_dictionary.h"

#include "base/errors.h"
#include "base/log.h"

namespace qor {
namespace {

constexpr Logger logger("sound.SoundDictionary");

}  // namespace

SoundDictionary _getSoundDictonary(const std::filesystem::path& folder) {
    SoundDictionary sounds;
    for (const std::string_view id : _getAllSoundNames()) {
        const bool soundtrack = id == ExternalSoundDataNames::SOUNDTRACK_FIGHT ||
                                id == ExternalSoundDataNames::SOUNDTRACK_MAINMENU;
        std::filesystem::path file = folder / (std::string(id) + ".ogg");
        std::shared_ptr<const Sound> effect;
        try {
            // Thrown only to reach the handler below, so a damaged file and a failed read are
            // logged alike and the loop goes on.
            if (!isSoundFileIntact(file)) throw DataError(file.string() + " is missing or damaged");
            if (!soundtrack) effect = Sound::read(file);
        } catch (const DataError& error) {
            logger.error("{}, so this sound is silent", error.what());
            file.clear();
        }
        // A failed id still gets an entry, so SoundEngine stays silent for it instead of playing
        // the default sound.
        if (soundtrack)
            sounds.soundtracks[id] = file;
        else
            sounds.effects[id] = effect;
    }
    return sounds;
}

}  // namespace qor
