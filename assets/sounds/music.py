"""Turns .notes files into music. music/README.md describes their format.

Notes and echoes that last beyond the end of a piece continue at its beginning, so that it loops seamlessly.
"""
import os
import re
import struct
import subprocess
import tempfile
import zlib

import numpy as np

import synth
from synth import RATE

SOUND_FONT = '/usr/share/sounds/sf2/FluidR3_GM.sf2'
TAIL = 7  # seconds after the last bar, in which notes and reverberation fade out


class Piece:
    def __init__(self, path):
        self.bar, self.tempo, self.loudness, self.once, self.even = 4.0, 100.0, -16.0, 0.0, 0.0
        self.voices, self.chords, self.sections, self.order = {}, {}, {}, []
        section = part = None
        for number, line in enumerate(open(path, encoding='utf-8'), 1):
            words = line.split()
            try:
                if not words or line[0] == '#':
                    continue
                if not line[0].isspace():
                    section = self.head(words, section)
                elif part and part[-1] == '|':  # this line continues the previous one
                    part += words
                else:
                    part = self.sections[section][words[0]] = words[1:]
            except (ValueError, KeyError, IndexError) as error:
                raise SystemExit(f'{path}:{number}: {error}')
        self.notes = {voice: [] for voice in self.voices}  # voice -> [(start in beats, length in beats, MIDI key, velocity)]
        self.length = 0.0
        for name in self.order:
            try:
                self.play(self.sections[name])
            except (ValueError, KeyError, IndexError) as error:
                raise SystemExit(f'{path}: section {name}: {error}')

    def head(self, words, section):
        what, *rest = words
        if what in ('tempo', 'loudness', 'once', 'even'):
            setattr(self, what, float(rest[0]))
        elif what == 'voice':
            self.voices[rest[0]] = dict(zip(rest[1::2], rest[2::2]))
        elif what == 'chord':
            self.chords[rest[0]] = [key(note) for note in rest[1:]]
        elif what == 'section':
            section = rest[0]
            self.sections[section] = {}
        elif what == 'order':
            self.order += rest
        else:
            raise ValueError(f'unknown word "{what}"')
        return section

    def play(self, section):
        harmony = [name.split('+') for name in section['harmony']]
        for part, words in section.items():
            if part == 'harmony':
                continue
            voice, change = re.fullmatch(r'(\w+)(?:\((-?[\d.]+)\))?', part).groups()
            options = self.voices[voice]
            velocity = 92 * 10 ** (float(change or 0) / 40)  # the sound font's volume grows with the square of the velocity
            if words[0] == 'grid':
                notes = self.grid(words[1:], len(harmony), options)
            elif words[0] == 'chords':
                notes = self.pattern(['*:' + words[1]] if words[1:] else [], harmony)
            elif words[0] == 'pattern':
                notes = self.pattern(words[1:], harmony)
            else:
                notes = self.melody(words, len(harmony))
            shift = 12 * int(options.get('octave', 0))
            self.notes[voice] += [(self.length + at, length, pitch + shift, min(velocity * accent, 127))
                                  for at, length, pitch, accent in notes]
        self.length += len(harmony) * self.bar

    def melody(self, words, bars):
        """Yields the notes of a melody such as `D5:1.5 E5 |`. Checks that bars end at the right beat."""
        at, length = 0.0, 1.0
        for word in words:
            if word == '|':
                if at % self.bar:
                    raise ValueError(f'a bar ends at beat {at % self.bar} of {self.bar}')
                continue
            name, _, given = word.partition(':')
            length = float(given or length)
            accent = 1.18 if name.endswith('!') else 1.0
            if name != '-':
                for note in name.rstrip('!').split('+'):
                    yield at, length, key(note), accent
            at += length
        if at != bars * self.bar:
            raise ValueError(f'{at} beats of melody in {bars * self.bar}')

    def pattern(self, words, harmony):
        """Yields the notes of `pattern` or, without words, of `chords`."""
        for bar, names in enumerate(harmony):
            share = self.bar / len(names)
            if not words:  # `chords`: the notes last as long as the chord
                for i, name in enumerate(names):
                    for pitch in self.chords[name][1:]:
                        yield bar * self.bar + i * share, share, pitch, 1.0
                continue
            at, length, step = 0.0, 1.0, 0
            while at < self.bar:
                name, _, given = words[step % len(words)].partition(':')
                length = float(given or length)
                chord = self.chords[names[int(at / share)]]
                accent = 1.18 if name.endswith('!') else 1.0
                name = name.rstrip('!')
                if name == '*':
                    for pitch in chord[1:]:
                        yield bar * self.bar + at, length, pitch, accent
                elif name != '-':
                    octave, tone = (0, 0) if name == '0' else divmod(int(name) - 1, len(chord) - 1)
                    pitch = chord[0] if name == '0' else chord[1 + tone] + 12 * octave
                    yield bar * self.bar + at, length, pitch, accent
                at, step = at + length, step + 1

    def grid(self, words, bars, options):
        """Yields the strokes of `grid`, which repeats until the end of the section."""
        strokes = ''.join(words)
        for i in range(int(bars * self.bar * 4)):
            force = strokes[i % len(strokes)]
            if force.isdigit():
                yield i / 4, 0.25, key(options.get('key', 'C3')), (int(force) / 9) ** 0.5


def key(name):
    note = re.fullmatch(r'([A-G])([#b]?)(\d)', name)
    if not note:
        raise ValueError(f'"{name}" is not a note')
    letter, sign, octave = note.groups()
    return 'C D EF G A B'.index(letter) + {'#': 1, 'b': -1, '': 0}[sign] + 12 * (int(octave) + 1)


# Voices. Each returns a stereo sound: an array with a row for the left and one for the right channel.

def through_sound_font(notes, program, beat, samples):
    """Plays notes with fluidsynth, by writing a MIDI file. `beat` and `samples` are lengths in samples."""
    drums = program == 'drums'
    channel = 9 if drums else 0
    events = []
    for at, length, pitch, velocity in notes:
        events.append((round(at * 960), 1, bytes([0x90 | channel, pitch, int(velocity)])))
        events.append((round((at + length) * 960) - 8, 0, bytes([0x80 | channel, pitch, 0])))
    events.sort(key=lambda event: event[:2])
    track = b'\x00\xff\x51\x03' + round(beat / RATE * 1e6).to_bytes(3, 'big')
    track += b'\x00' + bytes([0xc0 | channel, 0 if drums else int(program)])
    now = 0
    for at, _, message in events + [(round(samples / beat * 960), 0, b'\xff\x2f\x00')]:
        wait, now = max(at - now, 0), max(at, now)
        track += bytes([0x80 | wait >> 21 & 127, 0x80 | wait >> 14 & 127, 0x80 | wait >> 7 & 127,
                        wait & 127]) + message
    with tempfile.TemporaryDirectory() as folder:
        song, sound = os.path.join(folder, 'song.mid'), os.path.join(folder, 'sound.raw')
        with open(song, 'wb') as file:
            file.write(b'MThd' + struct.pack('>IHHH', 6, 0, 1, 960) + b'MTrk' + struct.pack('>I',
                                                                                            len(track)) + track)
        subprocess.run(['fluidsynth', '-niq', '-R0', '-C0', '-g0.5', f'-r{RATE}', '-osynth.polyphony=512',
                        '-Traw', '-Ofloat', '-F' + sound, SOUND_FONT, song], check=True,
                       stdout=subprocess.DEVNULL)
        return np.fromfile(sound, '<f4').reshape(-1, 2).T.astype(float)


def wave(pitch, seconds, harmonics, phase, steep=1):
    """A sawtooth wave from a wave table, which is fast enough for long chords."""
    circle = 2 * np.pi * np.arange(4096) / 4096
    table = sum(np.sin(k * circle) / k ** steep for k in range(1, max(2, int(harmonics / pitch))))
    return table[((synth.times(seconds) * pitch + phase) * 4096).astype(int) % 4096]


def analog(pitch, seconds, force):
    """A wide synthesizer sound that becomes brighter and darker again."""
    long = seconds + 1.6
    open_ = 0.1 + 0.5 * force * synth.swell(long, 0.45, 1)
    sides = []
    for side in (-1, 1):
        voices = [(pitch * 2 ** (side * cents / 1200), synth.random.random()) for cents in (1.5, 5, -8)]
        sides.append(sum(wave(f, long, 1500, phase, 2) + open_ * wave(f, long, 2600, phase)
                         for f, phase in voices))
    return np.stack(sides) * synth.plateau(long, 1.1, 1.6)


def pulse(pitch, seconds, force):
    """A short low synthesizer tone for the rhythm of the battle music."""
    long = seconds + 0.12
    opening = 130 + 2300 * force ** 2 * synth.decay(long, 0.07)
    saw = wave(pitch, long, 5000, 0) + wave(pitch * 1.006, long, 5000, 0.3) + 0.2 * wave(pitch / 2, long,
                                                                                         5000, 0)
    sound = synth.drive(synth.low(saw, opening, 1.4) * synth.decay(long, 0.22, 0.004), 1.2)
    return np.stack([sound, sound])


def deep(pitch, seconds, force):
    """A very low bass."""
    long = seconds + 0.3
    sound = synth.drive(synth.sine(pitch, long), 1.5) * synth.plateau(long, 0.05, 0.3)
    return np.stack([sound, sound])


def kick(pitch, seconds, force):
    sound = (synth.sine(synth.glide(0.4, 170, 46, 0.25)) * synth.decay(0.4, 0.11)
             + synth.low(synth.noise(0.4), 3000) * synth.decay(0.4, 0.007))
    return np.stack([sound, sound])


def tick(pitch, seconds, force):
    """A short hiss, like a closed hi-hat."""
    return np.stack([synth.high(synth.noise(0.12), 6500) * synth.decay(0.12,
                                                                       0.01 + 0.025 * force) for _ in 'lr'])


def anvil(pitch, seconds, force):
    """Scrap metal struck in a large hall."""
    return np.stack([synth.struck(0.7, 310, 0.1) + synth.high(synth.noise(0.7), 1800) * synth.decay(0.7, 0.03)
                     for _ in 'lr'])


OWN = {'analog': analog, 'pulse': pulse, 'deep': deep, 'kick': kick, 'tick': tick, 'anvil': anvil}


def through_own_voice(notes, voice, beat, samples):
    out, made = np.zeros((2, samples)), {}
    for at, length, pitch, velocity in notes:
        force = round(velocity / 127, 1)
        note = (length, pitch, force)
        if note not in made:
            made[note] = OWN[voice](440 * 2 ** ((pitch - 69) / 12), length * beat / RATE, force)
        start = int(at * beat)
        sound = made[note][:, :samples - start]
        out[:, start:start + sound.shape[1]] += sound * (velocity / 127) ** 2
    return out


# Mixing. Filters, echo and reverberation wrap around the end of a looping piece.

def perceived_loudness(sound, shape=None):
    """Returns the loudness in dB without silent passages. `shape` is a filter that is applied first."""
    block = 1 << 14
    f = np.fft.rfftfreq(block, 1 / RATE)
    weight = np.abs(synth.ear_weighting(f) * (shape(f) if shape else 1)) ** 2
    blocks = sound[:, :sound.shape[1] // block * block].reshape(2, -1, block)
    power = np.sum(np.abs(np.fft.rfft(blocks)) ** 2 * weight, axis=(0, 2)) * 2 / block ** 2
    return 10 * np.log10(np.mean(power[power > np.max(power) * 0.01]) + 1e-12)


def hall(size):
    seconds = 3.2
    t = synth.times(seconds)
    sides = []
    for _ in 'lr':
        early = synth.high(synth.low(synth.random.standard_normal(len(t)), 6500), 180) * np.exp(-t / 0.32)
        late = synth.high(synth.low(synth.random.standard_normal(len(t)), 2400), 180) * np.exp(-t / 0.62)
        tail = np.concatenate([np.zeros(int(0.022 * RATE)), (early + 1.4 * late) * np.minimum(t / 0.03, 1)])
        sides.append(np.fft.rfft(tail / np.sqrt(np.sum(tail ** 2)), size))
    return np.stack(sides)


def perform(notes, options, seed, beat, samples):
    """Plays the notes of a voice with small random errors of time and loudness, like a musician."""
    loose = np.random.default_rng(zlib.crc32(seed.encode()))
    played = [(max(0, at + loose.normal(0, float(options.get('loose', 0.012)))), length, pitch,
               np.clip(velocity * loose.normal(1, 0.05), 1, 127)) for at, length, pitch,
              velocity in sorted(notes)]
    play = through_own_voice if options['sound'] in OWN else through_sound_font
    sound = play(played, options['sound'], beat, samples)[:, :samples]
    return np.pad(sound, ((0, 0), (0, samples - sound.shape[1])))


def render(path):
    piece = Piece(path)
    beat = round(60 / piece.tempo * RATE)
    length = int(piece.length * beat)
    whole = synth.fast_fft_size(length + TAIL * RATE)
    size = whole if piece.once else length
    f = np.fft.rfftfreq(size, 1 / RATE)
    dry, wet = np.zeros((2, len(f)), complex), np.zeros((2, len(f)), complex)
    for name, notes in piece.notes.items():
        options = piece.voices[name]

        def number(what, default=0.0):
            return float(options.get(what, default))

        def shape(at):
            return (synth.response('high', at / number('above', 35), 0.7)
                    * synth.response('low', at / number('below', 15000), 0.7))

        sound = perform(notes, options, name, beat, whole)
        if not piece.once:
            sound[:, :whole - length] += sound[:, length:]
            sound = sound[:, :length]
        gain = 10 ** ((number('level') - 20 - perceived_loudness(sound, shape)) / 20)
        spectrum = np.fft.rfft(sound) * (shape(f) * gain)
        if number('echo'):  # alternates between left and right, every 0.75 beats
            step = number('echo') * np.exp(-2j * np.pi * f * 0.75 * beat / RATE)
            spectrum = (spectrum + step * spectrum[::-1]) / (1 - step * step)
        spectrum *= np.array([[min(1, 1 - number('pan'))], [min(1, 1 + number('pan'))]])
        dry += spectrum
        wet += spectrum * number('hall', 0.3)
    synth.seed_random('hall')
    air = 1 + 0.8 * synth.response('high', f / 3500, 0.7)
    mixed = np.fft.irfft((dry + wet * hall(size)) * air, size)
    if piece.once:
        mixed = np.mean(mixed, axis=0)[:int(piece.once * RATE)] * synth.plateau(piece.once, 0.001,
                                                                                piece.once / 2)
        return synth.level(mixed, piece.loudness)[None]
    # Make quiet passages louder, so that they are heard in a battle.
    power = np.fft.irfft(np.fft.rfft(np.sum(mixed ** 2, axis=0)) * np.exp(-2 * (2 * np.pi * f) ** 2), size)
    mixed *= np.maximum(power, np.max(power) / 1000) ** (-piece.even / 2)
    for _ in range(3):
        mixed *= 10 ** ((piece.loudness - perceived_loudness(mixed)) / 20)
        mixed = 0.85 * np.tanh(mixed / 0.85)
    return mixed


def pieces(folder):
    return sorted(name[:-6] for name in os.listdir(folder) if name.endswith('.notes'))
