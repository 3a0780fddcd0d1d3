#include "sound/music_engine.h"

#include "base/errors.h"
#include "base/log.h"

namespace qor {
namespace {

constexpr Logger logger("sound.MusicEngine");

}  // namespace

void MusicEngine::_playMusic(std::string_view id) {
    if (!m_output) return;
    const auto file = m_sounds.soundtracks.find(id);
    if (file == m_sounds.soundtracks.end()) throw ArgumentError("unknown soundtrack " + std::string(id));
    m_output->stop(m_playing);
    m_playing = 0;
    if (file->second.empty()) return;
    try {
        m_playing = m_output->play(Sound::stream(file->second), m_volume, 0, 999);
    } catch (const DataError& error) {
        logger.error("{}", error.what());
    }
}

void MusicEngine::_setVolume(double volume) {
    m_mutedVolume = volume;
    apply(volume);
}

void MusicEngine::_mute(bool muted) {
    // Do nothing if the state stays the same, unless _setVolume() has made the muted music audible.
    if (muted == m_muted && !(muted && m_volume > 0)) return;
    if (muted) m_mutedVolume = m_volume;
    apply(muted ? 0 : m_mutedVolume);
    m_muted = muted;
}

void MusicEngine::apply(double volume) {
    m_volume = volume;
    if (m_output) m_output->change(m_playing, volume);
}

}  // namespace qor
