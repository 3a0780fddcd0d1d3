#include "sound/sound_engine.h"

#include <algorithm>
#include <cmath>

namespace qor {
namespace {

constexpr int VOLLEY = 33;  // milliseconds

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

    std::erase_if(m_held, [this](const Effect& effect) { return !m_output->playing(effect.playback); });
    const double alone = (position ? distanceVolume(*position) : 1) * m_volume;
    const double volume = known ? amongItsLike(*sound, alone) : 2 * alone;
    const bool urgent = !known || id == ExternalSoundDataNames::GUI_SIRENA;
    if (!makeRoom(urgent)) return;
    // Shots of one tick would add up to a single loud one: they rattle instead.
    const double delay = volume < alone ? m_dice() % VOLLEY : 0;
    const Mixer::Playback playback =
        m_output->play(sound, volume, position ? panning(*position) : 0, 0, -delay);
    if (playback) m_held.push_back({playback, sound.get(), volume, urgent});
}

// The more a sound is already heard, the softer one more: a column of tanks would drown all else.
double SoundEngine::amongItsLike(const Sound& sound, double volume) const {
    const double own = volume * volume;
    double together = own;
    for (const Effect& effect : m_held)
        if (effect.sound == &sound) together += effect.volume * effect.volume;
    return volume * (own / together);
}

// Of 20 effects one that is nearly over gives way to another; while none is, the new one isn't heard. An
// urgent one displaces its own kind first, else whatever has played longest.
bool SoundEngine::makeRoom(bool urgent) {
    if (m_held.size() < SoundConfig::TOTAL_USED_CHANNEL) return true;

    const auto furthest = [this](bool kind, double above) {
        auto victim = m_held.end();
        for (auto effect = m_held.begin(); effect != m_held.end(); ++effect) {
            const double share = m_output->position(effect->playback) / effect->sound->length();
            if (effect->urgent != kind || share <= above) continue;
            above = share;
            victim = effect;
        }
        return victim;
    };
    auto victim = furthest(urgent, urgent ? 0 : SoundConfig::CRITICAL_LOW_TIME);
    if (victim == m_held.end() && urgent) victim = furthest(false, 0);
    if (victim == m_held.end()) return false;
    m_output->stop(victim->playback);
    m_held.erase(victim);
    return true;
}

double SoundEngine::distanceVolume(Point position) const {
    const double x = std::trunc(position.x - (m_view.x + m_view.width * 0.5));
    const double y = std::trunc(position.y - (m_view.y + m_view.height * 0.5));
    const double beyond = std::trunc(std::sqrt(x * x + y * y)) - std::trunc(m_view.width * 0.5);
    if (beyond < 0) return 1;
    return std::max(1 - beyond / SoundConfig::MUTE_VOLUME_LENGTH, SoundConfig::MINIMUM_SOUND_VOLUME);
}

double SoundEngine::panning(Point position) const {
    const double fromCentre = std::trunc(position.x) - std::trunc(m_view.x + m_view.width * 0.5);
    const double beside = std::max(std::abs(fromCentre) - std::trunc(m_view.width * 0.5), 0.0);
    const double pan =
        std::min(beside / SoundConfig::MUTE_CHANNEL_LENGTH, SoundConfig::MINIMUM_CHANEL_SOUND_VOLUME);
    return std::copysign(pan, fromCentre);
}

}  // namespace qor
