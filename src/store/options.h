#pragma once

#include <string>

#include "base/amf/record.h"
#include "base/signal.h"

namespace qor {

class CookieModel;

struct SoundOptionsVO : amf::NamedRecord {
    void members(amf::Members& members) override;

    double _soundEffectsVolume = 0.8, _musicVolume = 0.27;  // from 0 to 1
    bool _muted = false;
};

void registerOptionsAliases();

// The player's current options. OptionsPersistenceModel stores them on disk.
class OptionsModel {
public:
    struct Values {
        SoundOptionsVO sound;
        std::string details = "ultra";  // graphics quality: "low", "medium", "high", "ultra" or "ipad"

        // Calls `call` with the key and the value of each option.
        template <class Call>
        void forEach(Call call) {
            auto& [soundOption, detailsOption] = *this;  // doesn't compile if an option is missing
            call("volume", soundOption);
            call("details", detailsOption);
        }
    };

    double _getSoundEffectsVolume() const { return m_values.sound._soundEffectsVolume; }
    double _getMusicVolume() const { return m_values.sound._musicVolume; }
    bool _getIsMuted() const { return m_values.sound._muted; }
    const std::string& _getGraphicDetails() const { return m_values.details; }
    const Values& _getAll() const { return m_values; }

    void _saveSoundEffectsVolume(double volume);
    void _saveMusicVolume(double volume);
    void _saveMuted(bool muted);
    void _saveGraphicDetails(std::string level) { m_values.details = std::move(level); }
    void _saveAll(const Values& values);

    Signal<double> _soundEffectVolumeChanged, _musicVolumeChanged;
    Signal<bool> _audioMutedChanged;

private:
    Values m_values;
};

class OptionsPersistenceModel {
public:
    explicit OptionsPersistenceModel(CookieModel& store) : m_store(store) {}

    OptionsModel::Values _kept() const;  // reads the options from disk; missing options get their defaults
    void _keep(const OptionsModel& options);

private:
    CookieModel& m_store;
};

}  // namespace qor
