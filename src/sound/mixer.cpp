#include "sound/mixer.h"

#include <algorithm>
#include <cmath>

namespace qor {

Mixer::Playback Mixer::play(std::shared_ptr<const Sound> sound, double volume, double pan, int loops,
                            double startMilliseconds) {
    Voice* free = nullptr;
    for (Voice& voice : m_voices) {
        if (voice.state.load(std::memory_order_acquire) != idle) continue;
        voice.sound.reset();
        if (!free) free = &voice;
    }
    const int64_t start = static_cast<int64_t>(startMilliseconds * Sound::RATE / 1000);
    if (!free || start >= sound->frames()) return 0;

    free->id = ++m_started * MAX_PLAYBACKS + static_cast<uint32_t>(free - m_voices.data());
    free->sound = std::move(sound);
    free->loops = loops;
    free->position = start;
    free->setVolume(volume, pan);
    free->currentLeft = free->left;
    free->currentRight = free->right;
    free->state.store(sounding, std::memory_order_release);
    return free->id;
}

void Mixer::change(Playback playback, double volume, double pan) {
    if (Voice* voice = find(playback)) voice->setVolume(volume, pan);
}

void Mixer::stop(Playback playback) {
    State expected = sounding;
    if (Voice* voice = find(playback)) voice->state.compare_exchange_strong(expected, stopping);
}

bool Mixer::isPlaying(Playback playback) const { return find(playback) != nullptr; }

double Mixer::position(Playback playback) const {
    const Voice* voice = find(playback);
    return voice ? voice->position * 1000.0 / Sound::RATE : 0;
}

const Mixer::Voice* Mixer::find(Playback playback) const {
    const Voice& voice = m_voices[playback % MAX_PLAYBACKS];
    return playback && voice.id == playback && voice.state == sounding ? &voice : nullptr;
}

void Mixer::Voice::setVolume(double volume, double pan) {
    left = static_cast<float>(volume * std::min(1.0, 1 - pan));
    right = static_cast<float>(volume * std::min(1.0, 1 + pan));
}

void Mixer::Voice::addTo(Chunk& mix) {
    const State now = state.load(std::memory_order_acquire);
    if (now == idle) return;

    // A change between silence and full volume takes 12 ms, to avoid a clicking noise.
    const auto approach = [now](float current, float wanted) {
        return std::clamp(now == stopping ? 0 : wanted, current - 0.125f, current + 0.125f);
    };
    const float nextLeft = approach(currentLeft, left), nextRight = approach(currentRight, right);
    constexpr float scale = 1 / 32768.0f;
    const float stepLeft = (nextLeft - currentLeft) * scale / CHUNK;
    const float stepRight = (nextRight - currentRight) * scale / CHUNK;
    float gainLeft = currentLeft * scale, gainRight = currentRight * scale;
    currentLeft = nextLeft;
    currentRight = nextRight;

    const int channels = sound->channels();
    const int64_t frames = sound->frames();
    int64_t at = position.load(std::memory_order_relaxed);
    bool ended = now == stopping && nextLeft == 0 && nextRight == 0;
    float* out = mix.data();
    if (at < 0) {  // the sound starts later
        const int64_t wait = std::min<int64_t>(CHUNK, -at);
        out += 2 * wait;
        at += wait;
        gainLeft += stepLeft * static_cast<float>(wait);
        gainRight += stepRight * static_cast<float>(wait);
    }
    while (out != mix.data() + mix.size()) {
        if (at == frames) {
            if (loops == 0) {
                ended = true;
                break;
            }
            --loops;
            at = 0;
        }
        const std::span<const int16_t> samples = sound->next(at, (mix.data() + mix.size() - out) / 2);
        if (samples.empty()) break;  // the next samples aren't decoded yet; try again with the next chunk
        for (size_t i = 0; i < samples.size(); i += channels) {
            *out++ += samples[i] * gainLeft;
            *out++ += samples[i + channels - 1] * gainRight;
            gainLeft += stepLeft;
            gainRight += stepRight;
        }
        at += static_cast<int64_t>(samples.size()) / channels;
    }
    position.store(at, std::memory_order_relaxed);
    if (ended) state.store(idle, std::memory_order_release);
}

void Mixer::mixNext() {
    m_ready = m_next;
    m_next.fill(0);
    for (Voice& voice : m_voices) voice.addTo(m_next);

    float peak = 0;
    for (const float sample : m_next) peak = std::max(peak, std::abs(sample));
    constexpr float maxPeak = 0.98f, recovery = 0.005f;  // recovery from half to full volume takes 150 ms
    const float maxGain = peak > maxPeak ? maxPeak / peak : 1;
    const float next = std::min({maxGain, m_maxGain, m_gain + recovery});
    for (int i = 0; i < 2 * CHUNK; ++i)
        m_ready[i] *= m_gain + (next - m_gain) * static_cast<float>(i / 2) / CHUNK;
    m_gain = next;
    m_maxGain = maxGain;
    m_rendered = 0;
}

void Mixer::render(float* out, int frames) {
    for (float* const end = out + 2 * frames; out != end;) {
        if (m_rendered == 2 * CHUNK) mixNext();
        const int64_t run = std::min<int64_t>(2 * CHUNK - m_rendered, end - out);
        out = std::copy_n(&m_ready[m_rendered], run, out);
        m_rendered += static_cast<int>(run);
    }
}

}  // namespace qor
