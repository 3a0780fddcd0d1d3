#pragma once

#include <string>

#include "base/signal.h"

namespace qor {

// What the player has set, as it is in force now. Changes are heard at once; whoever offers them decides when
// they are kept for the next start.
class OptionsModel {
public:
    double _getSoundEffectsVolume() const { return m_effects; }  // from 0 to 1
    double _getMusicVolume() const { return m_music; }
    bool _getIsMuted() const { return m_muted; }
    const std::string& _getGraphicDetails() const { return m_details; }  // a level of Quality

    void _saveSoundEffectsVolume(double volume) { _soundEffectVolumeChanged(m_effects = volume); }
    void _saveMusicVolume(double volume) { _musicVolumeChanged(m_music = volume); }
    void _saveMuted(bool muted) { _audioMutedChanged(m_muted = muted); }
    void _saveGraphicDetails(std::string level) { m_details = std::move(level); }

    Signal<double> _soundEffectVolumeChanged, _musicVolumeChanged;
    Signal<bool> _audioMutedChanged;

private:
    double m_effects = 0.8, m_music = 0.27;
    bool m_muted = false;
    std::string m_details = "ultra";
};

// Keeps them for the next start.
class IOptionsKeeper {
public:
    virtual ~IOptionsKeeper() = default;
    virtual void _keep(const OptionsModel& options) = 0;
};

}  // namespace qor
