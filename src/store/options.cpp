#include "store/options.h"

#include <algorithm>

#include "base/log.h"
#include "store/cookies.h"

namespace qor {
namespace {

constexpr Logger LOG("store.OptionsPersistenceModel");

constexpr const char *VOLUMES = "volume", *DETAILS = "details";

}  // namespace

void SoundOptionsVO::members(amf::Members& members) {
    members("_soundEffectsVolume", _soundEffectsVolume);
    members("_musicVolume", _musicVolume);
    members("_muted", _muted);
}

void registerOptionsAliases() {
    amf::aliases().add<SoundOptionsVO>("com.zarvin.qor.app.common.model.vo.SoundOptionsVO", "SoundOptionsVO");
}

void OptionsModel::_saveSoundEffectsVolume(double volume) {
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
    m_values = values;
    _soundEffectVolumeChanged(_getSoundEffectsVolume());
    _musicVolumeChanged(_getMusicVolume());
    _audioMutedChanged(_getIsMuted());
}

OptionsModel::Values OptionsPersistenceModel::_kept() const {
    OptionsModel::Values values;
    if (const auto sound = m_store.getCookie(VOLUMES).object<SoundOptionsVO>()) {
        const auto isVolume = [](double value) { return value >= 0 && value <= 1; };
        if (isVolume(sound->_soundEffectsVolume) && isVolume(sound->_musicVolume))
            values.sound = *sound;
        else
            LOG.warn("the kept volumes are none");
    }
    const amf::Value details = m_store.getCookie(DETAILS);
    if (std::holds_alternative<std::string>(details.data())) values.details = details.toText();
    return values;
}

void OptionsPersistenceModel::_keep(const OptionsModel& options) {
    m_store.setCookie(VOLUMES, std::make_shared<SoundOptionsVO>(options._getAll().sound));
    m_store.setCookie(DETAILS, options._getGraphicDetails());
}

}  // namespace qor
