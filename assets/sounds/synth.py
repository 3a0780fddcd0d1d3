"""Functions that create, filter and mix sounds. A sound is a numpy array with 44100 samples per second.

A frequency can be a number or an array with a value for each sample of the sound.
"""
import zlib

import numpy as np

RATE = 44100
random = np.random.default_rng()


def seed_random(name):
    """Seeds the random number generator with the sound's name, so that each run gives the same sound."""
    global random
    random = np.random.default_rng(zlib.crc32(name.encode()))


# Envelopes and other curves

def times(seconds):
    return np.arange(int(seconds * RATE)) / RATE


def glide(seconds, start, end, bend=1.0):
    """An exponential curve from `start` to `end`. With a bend below 1 it changes faster at the beginning."""
    return start * (end / start) ** (np.linspace(0, 1, int(seconds * RATE)) ** bend)


def decay(seconds, fall, attack=0.001):
    """Rises in `attack` seconds, then decays exponentially with the time constant `fall`, and ends at 0."""
    t = times(seconds)
    return np.minimum(t / attack, 1) * np.exp(-t / fall) * np.minimum((seconds - t) / (0.2 * seconds), 1)


def swell(seconds, peak=0.4, sharpness=2.0):
    """Rises from 0 to 1 and falls back to 0. `peak` is the time of the maximum as a fraction of the length."""
    x = np.linspace(0, 1, int(seconds * RATE))
    bow = np.where(x < peak, x / peak, (1 - x) / (1 - peak))
    return np.sin(bow * np.pi / 2) ** sharpness


def plateau(seconds, rise, fall):
    t = times(seconds)
    edge = np.clip(np.minimum(t / rise, (seconds - t) / fall), 0, 1)
    return np.sin(edge * np.pi / 2) ** 2


def wobble(seconds, rate, depth):
    """A tremolo: a volume that oscillates between 1 and 1 - depth, `rate` times per second."""
    phase = np.cumsum(np.broadcast_to(rate, int(seconds * RATE))) / RATE
    return 1 - depth * (0.5 + 0.5 * np.cos(2 * np.pi * phase + np.pi))


# Sources

def noise(seconds):
    return random.standard_normal(int(seconds * RATE)) * 0.3


def sine(pitch, seconds=None, detune=0.0):
    if seconds is not None:
        pitch = np.full(int(seconds * RATE), float(pitch))
    return np.sin(2 * np.pi * np.cumsum(pitch * 2 ** (detune / 12)) / RATE)


def saw(pitch, seconds=None, detune=0.0, odd=False):
    """A sawtooth wave or, with `odd`, a square wave. It has no harmonics above 14 kHz."""
    if seconds is not None:
        pitch = np.full(int(seconds * RATE), float(pitch))
    pitch = pitch * 2 ** (detune / 12)
    phase = 2 * np.pi * (np.cumsum(pitch) / RATE + random.random())
    out = np.zeros(len(pitch))
    for k in range(1, int(14000 / pitch.min()) + 1, 2 if odd else 1):
        out += np.sin(k * phase) / k * np.clip((14000 - k * pitch) / 2000, 0, 1)
    return out * 0.55


def fm(pitch, ratio, depth):
    """Frequency modulation: a sine whose phase is modulated by another sine with `ratio` times its frequency."""
    phase = 2 * np.pi * np.cumsum(pitch) / RATE
    return np.sin(phase + depth * np.sin(ratio * phase))


METAL = (1, 1.47, 2.09, 2.56, 3.39, 4.08, 4.97, 6.31, 7.73)
GLASS = (1, 2.32, 4.25, 6.63)


def struck(seconds, pitch, fall, ratios=METAL):
    """A struck piece of metal or glass: inharmonic partials, of which the high ones decay faster."""
    t = times(seconds)
    out = np.zeros(len(t))
    for ratio in ratios:
        part = pitch * ratio * random.uniform(0.98, 1.02)
        if part < 15000:
            out += (np.sin(2 * np.pi * (part * t + random.random())) * np.exp(-t / fall * ratio ** 0.7)
                    * random.uniform(0.5, 1) / ratio ** 0.5)
    return out * np.minimum(t / 0.0008, 1) * np.minimum((seconds - t) / (0.2 * seconds), 1) * 0.4


def grains(seconds, count, low, high, fall=0.012, ratios=None):
    """Debris: many short sounds, at first dense and loud. They are noise or, with `ratios`, struck objects."""
    out = np.zeros(int(seconds * RATE))
    for _ in range(count):
        at = min(random.exponential(0.35), 0.93) * seconds
        pitch = low * (high / low) ** random.random()
        if ratios:
            grain = struck(fall * 6, pitch, fall, ratios)
        else:
            grain = band(noise(fall * 6), pitch, 2) * decay(fall * 6, fall) * 3
        start = int(at * RATE)
        grain = grain[:len(out) - start] * random.uniform(0.2, 1) * (1 - at / seconds)
        out[start:start + len(grain)] += grain
    return out


# Second-order filters. `q` is the resonance.

def fast_fft_size(size):
    """Returns a slightly greater length for which the Fourier transform is fast."""
    step = 1 << max(0, size.bit_length() - 7)
    return -(-size // step) * step


def response(kind, w, q):
    below = 1 - w * w + 1j * w / q
    return {'low': 1, 'high': -w * w, 'band': 1j * w / q}[kind] / below


def _filter(kind, x, cutoff, q):
    if np.ndim(cutoff) == 0:
        size = fast_fft_size(len(x) + RATE // 4)
        f = np.fft.rfftfreq(size, 1 / RATE)
        return np.fft.irfft(np.fft.rfft(x, size) * response(kind, f / cutoff, q), size)[:len(x)]
    # The cutoff frequency changes: filter short overlapping pieces, each with its own cutoff frequency.
    hop, width, size = 128, 512, 4096
    count = len(x) // hop + width // hop
    padded = np.concatenate([np.zeros(width - hop), x, np.zeros(2 * width)])
    pieces = np.stack([padded[i * hop:i * hop + width] for i in range(count)])
    pieces = pieces * np.hanning(width + 1)[:-1] / 2
    at = np.clip(np.arange(count) * hop - width // 2 + hop, 0, len(x) - 1)
    f = np.fft.rfftfreq(size, 1 / RATE)
    shaped = np.fft.irfft(np.fft.rfft(pieces, size) * response(kind, f / cutoff[at][:, None], q), size)
    out = np.zeros(count * hop + size)
    for i, piece in enumerate(shaped):
        out[i * hop:i * hop + size] += piece
    return out[width - hop:width - hop + len(x)]


def low(x, cutoff, q=0.7): return _filter('low', x, cutoff, q)
def high(x, cutoff, q=0.7): return _filter('high', x, cutoff, q)
def band(x, centre, q=1.5): return _filter('band', x, centre, q)


# Effects and volume

def drive(x, amount):
    """Distorts and compresses the sound like an overdriven amplifier."""
    return np.tanh(x * amount) / np.tanh(amount)


def mix(*layers):
    """Adds sounds. A layer is a sound or (start in seconds, gain, sound)."""
    layers = [layer if isinstance(layer, tuple) else (0, 1, layer) for layer in layers]
    out = np.zeros(max(int(at * RATE) + len(x) for at, _, x in layers))
    for at, gain, x in layers:
        start = int(at * RATE)
        out[start:start + len(x)] += gain * x
    return out


def room(x, seconds=0.25, wet=0.25, tone=3500):
    """Adds the reverberation of a small room, which makes the sound longer."""
    tail = low(random.standard_normal(int(seconds * RATE)) * decay(seconds, seconds / 5, 0.004), tone)
    tail /= np.sqrt(np.sum(tail ** 2))
    length = len(x) + len(tail)
    size = fast_fft_size(length)
    echo = np.fft.irfft(np.fft.rfft(x, size) * np.fft.rfft(tail, size), size)[:length]
    return np.concatenate([x, np.zeros(len(tail))]) + wet * echo


def ear_weighting(f):
    """Returns how sensitive the ear is to frequencies: a little more to high and less to very low ones."""
    s = 1j * f / 1682
    shelf = (1.585 * s * s + 1.259 * 1.414 * s + 1) / (s * s + 1.414 * s + 1)
    return shelf * response('high', f / 38, 0.5)


def loudness(x):
    """Returns the loudness of the loudest 0.2 seconds in dB. 0 dB is full scale."""
    size = fast_fft_size(len(x) + RATE)
    perceived_loudness = np.fft.irfft(np.fft.rfft(x, size) * ear_weighting(np.fft.rfftfreq(size, 1 / RATE)), size)
    window = RATE // 5
    energy = np.concatenate([[0], np.cumsum(perceived_loudness ** 2)])
    return 10 * np.log10(np.max(energy[window:] - energy[:-window]) / window + 1e-12)


PEAK = 0.6


def level(x, wanted):
    """Brings a sound to the loudness `wanted`, in dB. Peaks above PEAK are limited softly."""
    x = high(x, 30)
    x = x / np.max(np.abs(x))
    too_quiet, too_loud = 0.0001, 1000.0
    for _ in range(40):
        gain = np.sqrt(too_quiet * too_loud)
        if loudness(PEAK * np.tanh(x * gain / PEAK)) < wanted:
            too_quiet = gain
        else:
            too_loud = gain
    x = PEAK * np.tanh(x * gain / PEAK)
    last = np.flatnonzero(np.abs(x) > 0.0006)[-1]  # cuts off the silence at the end
    x = x[:last + 1]
    fade = min(len(x), RATE // 100)
    x[-fade:] *= np.linspace(1, 0, fade)
    return x
