/*
 * Holds the current options, announces changes of the sound, and copies options to and from the
 * cookie store. The setters only change the values in memory; they reach the store when `_keep` is
 * called. `_kept` and `_keep` visit the options with forEach, and the type of each option selects
 * the matching read() or write().
 */
#include "store/options.h"

#include "base/log.h"
#include "store/cookies.h"

namespace qor {
namespace {

constexpr Logger logger("store.OptionsPersistenceModel");

// The read() functions don't change `option` if the stored value is missing or invalid.
void read(const amf::Value& stored, SoundOptionsVO& option) {
    const auto sound = stored.object<SoundOptionsVO>();
    // NaN fails both comparisons and is therefore invalid too.
    const auto isVolume = [](double value) { return value >= 0 && value <= 1; };
    if (!sound) return;
    // The record is taken as a whole: an invalid music volume also discards the stored effects
    // volume and the mute setting.
    if (isVolume(sound->_soundEffectsVolume) && isVolume(sound->_musicVolume))
        option = *sound;
    else
        logger.warn("the stored sound volumes are invalid");
}
template <class Plain>
void read(const amf::Value& stored, Plain& option) {
    // The type must match exactly. If a number is stored for "details", the option stays "ultra".
    if (const auto* value = std::get_if<Plain>(&stored.data())) option = *value;
}

amf::Value write(const SoundOptionsVO& option) { return std::make_shared<SoundOptionsVO>(option); }
amf::Value write(const auto& option) { return option; }

}  // namespace

void SoundOptionsVO::members(amf::Members& members) {
    auto& [effects, music, muted] = *this;  // doesn't compile unless it names all fields
    members("_soundEffectsVolume", effects);
    members("_musicVolume", music);
    members("_muted", muted);
}

void registerOptionsAliases() {
    amf::aliases().add<SoundOptionsVO>("com.zarvin.qor.app.common.model.vo.SoundOptionsVO", "SoundOptionsVO");
}

void OptionsModel::_saveSoundEffectsVolume(double volume) {
    // Set before the signal, so that a listener that asks for the volume gets the new one.
    m_values.sound._soundEffectsVolume = volume;
    _soundEffectVolumeChanged(volume);
}

void OptionsModel::_saveMusicVolume(double volume) {
    m_values.sound._musicVolume = volume;
    _musicVolumeChanged(volume);
}

void OptionsModel::_saveMuted(bool muted) {
    m_values.sound._muted = muted;
    _audioMutedChanged(muted);
}

void OptionsModel::_saveAll(const Values& values) {
    // All values are replaced before the first signal, so no listener sees a mixture of old and
    // new ones. The graphics quality changes without a signal.
    m_values = values;
    _soundEffectVolumeChanged(_getSoundEffectsVolume());
    _musicVolumeChanged(_getMusicVolume());
    _audioMutedChanged(_getIsMuted());
}

OptionsModel::Values OptionsPersistenceModel::_kept() const {
    OptionsModel::Values values;
    values.forEach([this](const char* name, auto& option) { read(m_store.getCookie(name), option); });
    return values;
}

void OptionsPersistenceModel::_keep(const OptionsModel& options) {
    OptionsModel::Values values = options._getAll();
    // Each option is stored by its own call, so one can fail while the other is stored.
    values.forEach([this](const char* name, auto& option) { m_store.setCookie(name, write(option)); });
}

}  // namespace qor
