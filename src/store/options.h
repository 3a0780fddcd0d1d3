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

// The player's current options. Changes take effect immediately, but only OptionsPersistenceModel stores them
// on disk.
class OptionsModel {
public:
    struct Values {
        SoundOptionsVO sound;
        std::string details = "ultra";  // name of a QualityType

        // Calls `call` with each option and the key under which it is stored. A new option causes a compiler
        // error here until it has a key.
        template <class Call>
        void forEach(Call call) {
            auto& [soundOption, detailsOption] = *this;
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

// Stores the options on disk.
class OptionsPersistenceModel {
public:
    explicit OptionsPersistenceModel(CookieModel& store) : m_store(store) {}

    OptionsModel::Values _kept() const;  // reads the stored options; missing options have their defaults
    void _keep(const OptionsModel& options);

private:
    CookieModel& m_store;
};

}  // namespace qor
