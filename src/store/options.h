#pragma once

#include <string>

#include "base/amf/record.h"
#include "base/signal.h"

namespace qor {

class CookieModel;

struct SoundOptionsVO : amf::PlainRecord {
    void members(amf::Members& members) override;

    double _soundEffectsVolume = 0.8, _musicVolume = 0.27;  // from 0 to 1
    bool _muted = false;
};

void registerOptionsAliases();

// What the player has set, as it is in force now. Changes are heard at once; whoever offers them decides when
// they are kept for the next start.
class OptionsModel {
public:
    struct Values {
        SoundOptionsVO sound;
        std::string details = "ultra";  // a level of Quality

        // All of them, each with its name in the store. Who adds an option must name it here: nothing else
        // keeps it.
        template <class Call>
        void forEach(Call call) {
            auto& [ofSound, ofDetails] = *this;
            call("volume", ofSound);
            call("details", ofDetails);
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

// Keeps them for the next start.
class OptionsPersistenceModel {
public:
    explicit OptionsPersistenceModel(CookieModel& store) : m_store(store) {}

    OptionsModel::Values _kept() const;  // or those that everybody begins with
    void _keep(const OptionsModel& options);

private:
    CookieModel& m_store;
};

}  // namespace qor
