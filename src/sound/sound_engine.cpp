#include "sound/sound_engine.h"

#include <algorithm>
#include <cmath>

namespace qor {
namespace {

constexpr int MAX_RANDOM_DELAY = 33;  // milliseconds

Rectangle wholePixels(const Rectangle& view) {
    return {std::trunc(view.x), std::trunc(view.y), std::trunc(view.width), std::trunc(view.height)};
}

}  // namespace

SoundEngine::SoundEngine(Mixer* output, const SoundDictionary& sounds, const Rectangle& view)
    : m_output(output), m_sounds(sounds), m_view(wholePixels(view)) {}

void SoundEngine::_chageViewSizeAndPlace(const Rectangle& view) { m_view = wholePixels(view); }

void SoundEngine::_setVolume(double volume) {
    m_volume = m_mutedVolume = volume;
    m_muted = false;
}

void SoundEngine::_mute(bool muted) {
    if (!muted) return _setVolume(m_mutedVolume);
    if (m_muted) return;
    m_mutedVolume = m_volume;
    m_volume = 0;
    m_muted = true;
}

void SoundEngine::_addSound(std::string_view id, std::optional<Point> position) {
    if (!m_output || m_volume == 0) return;

    const auto found = m_sounds.effects.find(id);
    const bool known = found != m_sounds.effects.end() && id != ExternalSoundDataNames::DEFAULTSOUND &&
                       id != ExternalSoundDataNames::DEFAULTMUTESOUND;
    const std::shared_ptr<const Sound>& sound =
        known ? found->second : m_sounds.effects.at(ExternalSoundDataNames::DEFAULTSOUND);
    if (!sound) return;

    std::erase_if(m_playing, [this](const Effect& effect) { return !m_output->isPlaying(effect.playback); });
    const double alone = (position ? distanceVolume(*position) : 1) * m_volume;
    const double volume = known ? volumeAmongSameSounds(*sound, alone) : 2 * alone;
    const bool urgent = !known || id == ExternalSoundDataNames::GUI_SIRENA;
    if (!makeRoom(urgent)) return;
    // Shots of the same tick start at slightly different times, else they would sound like a single loud
    // shot.
    const double delay = volume < alone ? m_random() % MAX_RANDOM_DELAY : 0;
    const Mixer::Playback playback =
        m_output->play(sound, volume, position ? panning(*position) : 0, 0, -delay);
    if (playback) m_playing.push_back({playback, sound.get(), volume, urgent});
}

// Returns a lower volume if the same sound is already playing. Otherwise, a column of tanks would drown out
// all other sounds.
double SoundEngine::volumeAmongSameSounds(const Sound& sound, double volume) const {
    const double own = volume * volume;
    double together = own;
    for (const Effect& effect : m_playing)
        if (effect.sound == &sound) together += effect.volume * effect.volume;
    return volume * (own / together);
}

// Stops an effect if the maximum number is playing. An urgent new effect replaces an urgent one, or if there
// is none, any other. A new effect that isn't urgent only replaces one that isn't urgent either and is nearly
// over. Returns false if no effect can be replaced.
bool SoundEngine::makeRoom(bool urgent) {
    if (m_playing.size() < SoundConfig::TOTAL_USED_CHANNEL) return true;

    // Returns the effect that is nearest to its end, if more than `minPart` of it (0 to 1) was played.
    const auto mostPlayed = [this](bool isUrgent, double minPart) {
        auto victim = m_playing.end();
        for (auto effect = m_playing.begin(); effect != m_playing.end(); ++effect) {
            const double part = m_output->position(effect->playback) / effect->sound->length();
            if (effect->urgent != isUrgent || part <= minPart) continue;
            minPart = part;
            victim = effect;
        }
        return victim;
    };
    auto victim = mostPlayed(urgent, urgent ? 0 : SoundConfig::CRITICAL_LOW_TIME);
    if (victim == m_playing.end() && urgent) victim = mostPlayed(false, 0);
    if (victim == m_playing.end()) return false;
    m_output->stop(victim->playback);
    m_playing.erase(victim);
    return true;
}

double SoundEngine::distanceVolume(Point position) const {
    const double x = std::trunc(position.x - (m_view.x + m_view.width * 0.5));
    const double y = std::trunc(position.y - (m_view.y + m_view.height * 0.5));
    const double outside = std::trunc(std::sqrt(x * x + y * y)) - std::trunc(m_view.width * 0.5);
    if (outside < 0) return 1;
    return std::max(1 - outside / SoundConfig::MUTE_VOLUME_LENGTH, SoundConfig::MINIMUM_SOUND_VOLUME);
}

double SoundEngine::panning(Point position) const {
    const double fromCentre = std::trunc(position.x) - std::trunc(m_view.x + m_view.width * 0.5);
    const double outside = std::max(std::abs(fromCentre) - std::trunc(m_view.width * 0.5), 0.0);
    const double pan =
        std::min(outside / SoundConfig::MUTE_CHANNEL_LENGTH, SoundConfig::MINIMUM_CHANEL_SOUND_VOLUME);
    return std::copysign(pan, fromCentre);
}

}  // namespace qor
