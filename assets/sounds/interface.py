"""Sounds of panels, menus and the lobby. Their tones belong to D minor, like the music.

SOUNDS: id -> (loudness in dB, function that makes the sound).
"""
from synth import *

from battle import clank, motor, power_up, steam

CALL, ANSWER, TOUCH, WHISPER = -21, -24, -27, -33

D3, F3, A3, C4, D4, F4, G4, A4, C5, D5, E5, F5, A5, D6, A6 = (
    146.8, 174.6, 220.0, 261.6, 293.7, 349.2, 392.0, 440.0, 523.3, 587.3, 659.3, 698.5, 880.0, 1174.7, 1760.0)


def tap(pitch, fall=0.012, edge=0.5):
    """A fingertip that taps on a hard panel."""
    seconds = fall * 8
    body = sine(glide(seconds, pitch * 1.5, pitch, 0.2)) * decay(seconds, fall)
    return mix(body, (0, edge, band(noise(0.02), pitch * 4, 0.8) * decay(0.02, 0.003) * 3))


def taps(*pitches):
    return mix(*((i * 0.065, 0.7, tap(pitch, 0.016)) for i, pitch in enumerate(pitches)))


def key(pitch, fall=0.09, edge=0.8):
    """A soft bell, the typical sound of the panels."""
    seconds = fall * 6
    return fm(np.full(int(seconds * RATE), pitch), 2, edge * decay(seconds, fall * 0.4)) * decay(seconds,
                                                                                                 fall, 0.003)


def keys(gap, *pitches, fall=0.09):
    return mix(*((i * gap, 0.8, key(pitch, fall)) for i, pitch in enumerate(pitches)))


def buzz(pitch, seconds=0.13):
    voices = mix(saw(pitch, seconds, odd=True), saw(pitch * 1.06, seconds, odd=True))
    return low(voices, 1400) * plateau(seconds, 0.006, 0.03)


def horn(pitch, seconds, bright=1.0):
    """A signal horn of three voices, whose tone becomes brighter at first."""
    line = np.full(int(seconds * RATE), pitch) * (1 - 0.02 * decay(seconds, 0.03))
    voices = mix(saw(line), saw(line, detune=0.1), saw(line, detune=-0.09))
    opening = pitch * (1.5 + 5 * bright * np.minimum(times(seconds) / 0.06, 1) * decay(seconds, seconds,
                                                                                       0.001))
    return low(voices, opening, 0.9) * plateau(seconds, 0.02, seconds * 0.45) * 0.5


def drum(pitch=90, fall=0.09):
    seconds = fall * 5
    return mix(sine(glide(seconds, pitch * 2, pitch * 0.7, 0.3)) * decay(seconds, fall),
               (0, 0.8, low(noise(0.05), 2500) * decay(0.05, 0.01)))


def slide(seconds, start, end):
    """A panel that slides on rails."""
    return (band(noise(seconds), glide(seconds, start, end), 1.6) * swell(seconds, 0.55) * 2
            + 0.25 * motor(seconds, start / 9, end / 9) * swell(seconds, 0.5))


def call(notes, drums=0.0, bright=1.0):
    """A horn signal. `notes` are (start in seconds, length in seconds, frequency)."""
    layers = [(at, 0.8, horn(pitch, length, bright)) for at, length, pitch in notes]
    if drums:
        layers += [(at, drums, drum()) for at, _, _ in notes]
    return room(drive(mix(*layers), 1.3), 0.3, 0.3, 4000)


def siren():
    pitch = 430 + 150 * np.sin(2 * np.pi * 1.6 * times(0.95) - 1.2)
    return room(low(saw(pitch) * plateau(0.95, 0.08, 0.2), 1800), 0.25, 0.3, 3000)


def panel(*layers):
    return room(mix(*layers), 0.15, 0.15, 5000)


SOUNDS = {
    'DefaultSound': (ANSWER, lambda: mix(*((i * 0.11, 1, saw(f, 0.09, odd=True) * plateau(0.09, 0.004, 0.01))
                                           for i, f in enumerate((1244.5, 880.0, 1244.5))))),

    'MainMenu_RollOver_bigButton': (WHISPER, lambda: tap(1500, 0.005, 0.4)),
    'MainMenu_Click_bigButton': (ANSWER, lambda: panel(tap(330, 0.022), (0.004, 0.5, clank(620, 0.6, 0.2)),
                                                       (0.012, 0.35, key(D5, 0.05)))),
    'MainMenu_Click_Selected_graphics_details': (TOUCH, lambda: panel(tap(900, 0.008),
                                                                      (0.05, 0.8, tap(1250, 0.008)))),
    'MainMenu_SoundVolume': (TOUCH, lambda: panel(key(A5, 0.05))),
    'Click_NoSkillPoints': (ANSWER, lambda: panel(buzz(116.5), (0.16, 1, buzz(110.0, 0.18)))),
    'Click_BuyUpgrade': (ANSWER, lambda: panel(tap(420, 0.015), (0.03, 0.8, keys(0.07, D5, A5, D6)))),
    'Player_LevelUp': (CALL, lambda: call(((0, 0.16, D4), (0.13, 0.16, F4), (0.26, 0.6, A4),
                                           (0.26, 0.6, D4)))),
    'Level_up_hraca': (CALL, lambda: mix(call(((0, 0.14, A3), (0.11, 0.14, D4), (0.22, 0.14, F4),
                                               (0.33, 0.6, A4), (0.33, 0.6, D4)), 0.4),
                                         (0.36, 0.2, keys(0.05, D6, A6, fall=0.12)))),

    'Gui_attack': (ANSWER + 1, lambda: call(((0, 0.15, A3), (0.13, 0.36, D4)), 0.5)),
    'Gui_attack_2': (CALL, lambda: call(((0, 0.14, A3), (0.12, 0.14, D4), (0.24, 0.5, A4), (0.24, 0.5, D4),
                                         (0.24, 0.5, D3)), 0.7, 1.3)),
    'Low_attack': (ANSWER, lambda: call(((0, 0.2, F3), (0.17, 0.35, D3)), 0.0, 0.5)),
    'Gui_sirena': (CALL, siren),

    'Gui_do_slotu': (ANSWER, lambda: panel(taps(A5, D5, A4, F4),
                                           (0.26, 1, clank(360, 0.8, 0.25)))),
    'Gui_zo_slotu': (ANSWER, lambda: panel((0, 0.8, clank(440, 0.5, 0.2)),
                                           (0.06, 1, taps(F4, A4, D5, A5)))),
    'Gui_chat': (TOUCH - 1, lambda: panel(keys(0.055, F5, C5, fall=0.045))),
    'Gui_portal': (ANSWER, lambda: panel((0, 0.7, power_up(0.4, 110, 330)), (0.12, 0.5, key(A4, 0.1)))),
    'Gui_portal_2': (TOUCH + 1, lambda: panel(tap(520, 0.014), (0.005, 0.6, power_up(0.22, 220, 587)))),
    'Gui_prijem_surovin': (WHISPER - 4, lambda: mix(tap(2349, 0.006, 0.2),
                                                    (0.028, 0.7, key(3520, 0.012, 0.3)))),
    'Gui_stavanie_jednotiek': (TOUCH, lambda: panel(tap(300, 0.018),
                                                    (0.03, 0.5, motor(0.16, 90, 190) * swell(0.16, 0.4)),
                                                    (0.13, 0.6, clank(700, 0.2, 0.12)))),
    'Gui_triple_button': (TOUCH, lambda: panel(tap(480, 0.012), (0.01, 0.8, slide(0.2, 700, 2100)),
                                               (0.19, 0.5, tap(700, 0.012)))),
    'Gui_upgrade_center': (ANSWER,
                           lambda: room(mix(tap(260, 0.025), (0.01, 0.9, slide(0.42, 380, 1700)),
                                            (0.38, 0.9, clank(330, 0.8, 0.25)),
                                            (0.36, 0.3, keys(0.05, D4, A4, fall=0.12))), 0.25, 0.25, 4000)),
    'Gui_upgrade_maly': (TOUCH, lambda: panel(keys(0.06, A4, D5, fall=0.06))),
    'Upgrade': (ANSWER, lambda: panel((0, 0.6, clank(480, 0.5, 0.2)),
                                      (0.05, 0.8, keys(0.075, D4, A4, D5, A5)))),
    'Mode_switch': (TOUCH - 1, lambda: panel(tap(760, 0.009), (0.045, 1, clank(920, 0.25, 0.1)))),
    'Zakaz': (ANSWER, lambda: panel(buzz(138.6, 0.22), (0, 0.4, tap(180, 0.03)))),

    'PLAYER_ENTERED_LOBBY': (ANSWER, lambda: panel(keys(0.13, D5, A5, fall=0.13))),
    'PLAYER_LEAVED_LOBBY': (ANSWER, lambda: panel(keys(0.13, A4, D4, fall=0.13))),
}
