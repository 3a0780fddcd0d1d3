"""Sounds of the battlefield. SOUNDS: id -> (loudness in dB, function that makes the sound)."""
from synth import *

# Levels of loudness in dB. Important sounds are louder, so that they are heard among many others.
HUGE, BIG, MIDDLE, SMALL, FAINT, MURMUR = -17, -19, -21, -23.5, -27, -33


def blast(weight, seconds=1.0, bright=1.0, debris=12, wet=0.3):
    """An explosion: crack, boom, fire and debris. `weight` is its size, from 0 (a firecracker) to 1 (a base)."""
    crack = high(noise(0.04), 1200) * decay(0.04, 0.007) * 3
    top = 380 - 200 * weight
    boom = sine(glide(seconds, top, top * 0.28, 0.3)) * decay(seconds, 0.05 + 0.13 * weight, 0.002)
    fire = low(noise(seconds), glide(seconds, 8000 * bright, 480 - 180 * weight, 0.5))
    fire *= decay(seconds, 0.05 + 0.11 * weight)
    chest = band(noise(seconds), glide(seconds, 900 - 350 * weight, 260 - 80 * weight), 0.9)
    chest *= decay(seconds, 0.06 + 0.12 * weight, 0.004)
    roll = (low(noise(seconds), 210, 1) * decay(seconds, 0.12 + 0.2 * weight, 0.03)
            * wobble(seconds, glide(seconds, 24, 9), 0.6))
    body = drive(mix((0, 1.2 * bright, crack), (0.002, 0.55 + 0.25 * weight, boom), (0, 4, fire),
                     (0, 6, chest),
                     (0.01, 3 * weight, roll)), 1.8)
    rubble = grains(seconds * 0.9, debris, 700, 4200) if debris else times(0)
    return room(mix(body, (0.06, 0.7, rubble)), 0.24, wet, 2500 + 2000 * bright)


def wreck(seconds, pitch, count=7):
    """Falling metal parts."""
    sheet = struck(seconds, pitch, 0.12) * wobble(seconds, 17, 0.5)
    return mix((0.02, 1.6, sheet),
               (0.08, 2.2, grains(seconds * 0.85, count, pitch * 1.3, pitch * 5, 0.03, METAL)))


def rocket(seconds, weight):
    """A rocket launch: a short bang, then the engine flying past."""
    cough = sine(glide(0.16, 210 - 90 * weight, 60, 0.5)) * decay(0.16, 0.045)
    path = np.concatenate([glide(seconds * 0.3, 500, 2600 - 900 * weight, 0.6),
                           glide(seconds * 0.7 + 0.001, 2600 - 900 * weight, 420, 0.8)])[:int(seconds * RATE)]
    fire = band(noise(seconds), path, 1.7) * swell(seconds, 0.16, 1.3) * wobble(seconds, 46 - 14 * weight,
                                                                                0.35)
    hiss = high(noise(seconds), 4500) * swell(seconds, 0.1, 2.5)
    roar = low(noise(seconds), 260, 1) * swell(seconds, 0.2, 1.5)
    return room(drive(mix((0, 1.0, cough), (0.01, 4, fire), (0, 0.35, hiss), (0.01, 5 * weight, roar)), 1.5),
                0.2, 0.18)


def shot(weight, ring=0.0, seconds=0.4):
    """A gunshot. `ring` is how loud the barrel rings."""
    snap = high(noise(0.03), 1500) * decay(0.03, 0.006) * 4
    push = sine(glide(seconds, 560 - 260 * weight, 95 - 35 * weight, 0.3)) * decay(seconds,
                                                                                   0.02 + 0.05 * weight)
    air = low(noise(seconds), glide(seconds, 6500, 600 - 250 * weight, 0.5)) * decay(seconds,
                                                                                     0.02 + 0.05 * weight)
    chest = band(noise(seconds), 900 - 500 * weight, 0.9) * decay(seconds, 0.02 + 0.045 * weight)
    barrel = struck(seconds, 640 - 300 * weight, 0.05 + 0.05 * weight)
    return drive(mix((0, 1, snap), (0.001, 0.45 + 0.35 * weight, push), (0, 4, air), (0, 5, chest),
                     (0.004, ring, barrel)), 2.0)


def salvo(gap, *shots):
    return mix(*((i * gap, 1 - 0.08 * i, x) for i, x in enumerate(shots)))


def laser(seconds, top, bottom, hum=0.0):
    """A laser shot with falling pitch. With `hum`, a continuous beam follows."""
    fall = glide(min(seconds, 0.3), top, bottom, 0.45)
    length = len(fall) / RATE
    cry = mix((0, 0.6, saw(fall)), (0, 0.5, saw(fall, detune=0.14)), (0, 0.5, fm(fall * 0.5, 3.01, 2.5)))
    cry = low(cry, fall * 3.2 + 700, 1.6) * decay(length, 0.075, 0.002)
    spark = high(noise(length), 5000) * decay(length, 0.03)
    layers = [(0, 1, cry), (0, 0.7, spark)]
    if hum:
        line = np.full(int(seconds * RATE), bottom / 2)
        beam = mix(saw(line), saw(line, detune=0.17), (0, 0.5, saw(line, detune=12.05)))
        beam = band(beam, glide(seconds, 2200, 700), 0.8) * plateau(seconds, 0.07, 0.5) * wobble(seconds, 31,
                                                                                                 0.45)
        layers.append((0.02, hum, beam))
    return room(drive(mix(*layers), 1.4), 0.2, 0.2, 5000)


def frost(weight, seconds=0.45):
    """A shot of the slowing tower: a soft pulse."""
    fall = glide(seconds, 760 - 300 * weight, 170 - 70 * weight, 0.5)
    pulse = fm(fall, 1.5, glide(seconds, 2.2, 0.1)) * decay(seconds, 0.12 + 0.05 * weight, 0.012)
    breath = band(noise(seconds), glide(seconds, 5200, 1800), 1.4) * swell(seconds, 0.2, 2)
    shine = struck(seconds, 1870 - 500 * weight, 0.1, GLASS)
    return room(mix((0, 1, pulse), (0, 1.1, breath), (0.01, 0.22, shine)), 0.3, 0.3, 6000)


def ice(weight, seconds=0.8):
    """A hit of the slowing tower: splintering ice, and a motor that slows down."""
    splash = high(noise(0.25), 2600 - 900 * weight) * decay(0.25, 0.04 + 0.02 * weight)
    chips = grains(seconds * 0.7, 16 + int(12 * weight), 1900, 6500, 0.02, GLASS)
    fall = glide(seconds, 640 - 200 * weight, 105 - 30 * weight, 0.8)
    slower = mix(sine(fall), (0, 0.35, saw(fall * 2, odd=True)))
    slower = low(slower, 1500) * decay(seconds, 0.3) * wobble(seconds, glide(seconds, 34, 5), 0.95)
    thud = sine(glide(0.2, 200 - 80 * weight, 55, 0.4)) * decay(0.2, 0.06)
    return room(mix((0, 2.4, splash), (0.01, 2.2, chips), (0.03, 0.5, slower), (0, 0.3 + 0.5 * weight, thud)),
                0.3, 0.3, 6000)


def motor(seconds, start, end, load=1.0):
    """An electric motor with worn gears. `start` and `end` are frequencies."""
    pitch = glide(seconds, start, end, 0.6) * (1 + 0.012 * np.sin(2 * np.pi * 13 * times(seconds)))
    hum = mix((0, 0.6, saw(pitch, odd=True)), (0, 0.4, saw(pitch * 2.98)))
    teeth = band(noise(seconds), 2700, 2) * wobble(seconds, pitch / 4, 1) * 2
    return band(mix(hum, (0, load, teeth)), np.maximum(pitch * 5, 600), 0.7)


def servo(start, top, end):
    pitch = np.concatenate([glide(0.09, start, top, 0.5), glide(0.14, top, top * 1.02),
                            glide(0.09, top, end)])
    seconds = len(pitch) / RATE
    whine = mix((0, 0.7, saw(pitch, odd=True)), (0, 0.35, saw(pitch * 3.02)))
    grit = band(noise(seconds), pitch * 8, 2) * wobble(seconds, pitch / 5, 1)
    stop = struck(0.09, 830, 0.014)
    return mix((0, 1, band(mix(whine, (0, 1.5, grit)), pitch * 4.5, 0.9) * plateau(seconds, 0.03, 0.05)),
               (0.265, 0.5, stop))


def clank(pitch, weight=0.6, seconds=0.35):
    hit = low(noise(0.04), 3500) * decay(0.04, 0.008) * 2
    thud = sine(glide(0.15, 200 - 70 * weight, 62, 0.4)) * decay(0.15, 0.04)
    return mix((0, 0.8, struck(seconds, pitch, 0.07)), (0, 0.7, hit), (0, 1.4 * weight, thud))


def steam(seconds, pitch=5200):
    return band(noise(seconds), glide(seconds, pitch, pitch * 0.55), 0.9) * swell(seconds, 0.12, 1.6) * 1.6


def power_up(seconds, low_note, high_note):
    rise = glide(seconds, low_note, high_note, 0.5)
    voices = mix((0, 0.5, saw(rise)), (0, 0.5, saw(rise, detune=0.12)), (0, 0.35, saw(rise * 1.5)))
    return low(voices, glide(seconds, 300, 2600, 0.7), 1.1) * swell(seconds, 0.55, 1.5)


def assembling(pitch, seconds=0.95):
    hammer = mix(*((at, gain, clank(pitch * ratio, 0.45, 0.3)) for at, gain, ratio in
                   ((0.05, 0.8, 1), (0.3, 0.6, 1.33), (0.46, 0.7, 1.12), (0.72, 1, 0.84))))
    start = motor(seconds, pitch / 9, pitch / 3.4) * plateau(seconds, 0.15, 0.25)
    return room(drive(mix((0, 0.75, start), (0, 0.9, hammer), (0.55, 0.35, steam(0.35))), 1.3), 0.2, 0.2)


def building_up():
    """A tower is complete: the last part snaps in, and the power goes on."""
    return room(mix((0, 1.2, clank(290, 1)), (0.07, 0.5, steam(0.25)),
                    (0.12, 0.75, power_up(0.75, 73.4, 146.8)),
                    (0.62, 0.14, struck(0.4, 1174.7, 0.12, GLASS))), 0.22, 0.22)


def improving():
    """A tower is upgraded: parts snap in, and a tone rises."""
    parts = mix((0, 0.8, clank(420, 0.6)), (0.16, 0.6, clank(560, 0.3)), (0.3, 0.6, clank(630, 0.3)))
    return room(mix(parts, (0.1, 0.85, power_up(0.85, 146.8, 440)),
                    (0.66, 0.16, struck(0.4, 1760, 0.1, GLASS))), 0.22, 0.25)


def dive(seconds, start, end):
    """An aircraft that dives."""
    pitch = glide(seconds, start, end, 1.4)
    return mix((0, 0.5, sine(pitch)), (0, 1.4, band(noise(seconds), pitch * 1.5, 3))) * swell(seconds, 0.75,
                                                                                              1)


def discharge(seconds):
    buzz = saw(glide(seconds, 130, 90)) * wobble(seconds, 27, 1)
    sparks = grains(seconds, 26, 2500, 9000, 0.006) * 2
    return mix((0, 0.5, high(buzz, 900) * decay(seconds, 0.2)), sparks)


def power_down(seconds, start, end):
    fall = glide(seconds, start, end, 0.7)
    return low(mix((0, 0.6, saw(fall)), (0, 0.6, saw(fall, detune=0.2))), fall * 5, 1.2) * decay(seconds,
                                                                                                 0.35, 0.02)


def critical():
    """A critical hit: a short hiss, then iron."""
    breath = band(noise(0.07), glide(0.07, 900, 5000), 1.2) * np.linspace(0, 1, int(0.07 * RATE)) ** 2
    iron = drive(mix((0, 1, clank(370, 1, 0.5)), (0, 1, shot(0.7, 0)), (0, 1.6, struck(0.5, 740, 0.12))), 2.2)
    return room(mix((0, 1.2, breath), (0.065, 1, iron)), 0.25, 0.25)


def heal():
    """A repair: four soft rising notes."""
    notes = [(i * 0.085, 0.55 + 0.1 * i, fm(np.full(int(0.5 * RATE), f), 2,
                                            0.7 * decay(0.5, 0.1)) * decay(0.5, 0.14, 0.012))
             for i, f in enumerate((293.7, 440, 587.3, 880))]
    return room(mix(*notes, (0.05, 0.25, band(noise(0.4), glide(0.4, 2500, 6500), 3) * swell(0.4))), 0.35,
                0.35, 5000)


def radar():
    ping = fm(glide(0.75, 1180, 1165), 1, 0.4) * decay(0.75, 0.13, 0.004)
    return room(mix(ping, (0.24, 0.22, ping[:int(0.45 * RATE)] * plateau(0.45, 0.001, 0.2))), 0.2, 0.4, 2500)


def reactor():
    """The hum of a base's reactor. It fades in and out, so that repetitions overlap smoothly."""
    seconds = 3.35
    t = times(seconds)
    core = mix((0, 0.4, sine(55.0, seconds)), (0, 0.5, sine(110.3, seconds)), (0, 0.3, sine(164.6, seconds)),
               (0, 0.14, sine(220.9, seconds)),
               (0, 0.9, low(saw(55.0, seconds, 0.1), 900 + 160 * np.sin(2 * np.pi * t / seconds))))
    air = band(noise(seconds), 320, 0.8) * wobble(seconds, 3.6, 0.4)
    return mix((0, 1, core * (1 + 0.1 * np.sin(2 * np.pi * 4.8 * t))), (0, 0.8, air)) * plateau(seconds, 0.7,
                                                                                                0.7)


def base_cranes():
    """Sounds of a base: a crane moves and puts its load down."""
    return room(mix((0.1, 0.8, motor(1.5, 60, 92) * plateau(1.5, 0.4, 0.4)), (1.7, 0.8, clank(240, 0.9)),
                    (1.95, 0.35, clank(350, 0.3)), (2.2, 0.5, steam(0.7, 3800)),
                    (2.9, 0.6, motor(1.2, 88, 58) * plateau(1.2, 0.2, 0.7))), 0.5, 0.5, 1800)


def base_workshop():
    """Sounds of a base: a press and a welder."""
    press = mix(*((i * 0.78, 0.9, mix(clank(205, 1), (0.2, 0.5, steam(0.25, 3000)))) for i in range(5)))
    welder = mix(*((at, 0.5, discharge(0.35)) for at in (0.9, 1.4, 2.75)))
    return room(mix(press, welder, (0, 0.4, motor(3.9, 52, 54) * plateau(3.9, 0.6, 0.9))), 0.5, 0.5, 1800)


def mining(seconds, wet=0.4):
    """A mine: a drill, and ore that falls into a cart."""
    bite = wobble(seconds, 11.5, 0.75)
    drill = mix((0, 0.8, motor(seconds, 74, 82)), (0, 2.2, low(noise(seconds), 700, 1))) * bite
    ore = grains(seconds * 0.6, int(14 * seconds), 450, 2300, 0.02)
    return room(mix((0, 1, drill * plateau(seconds, 0.15 * seconds, 0.25 * seconds)),
                    (seconds * 0.35, 1.2, ore)), 0.4, wet, 2200)


def distant_battle():
    far = mix(*((at, gain, blast(weight, 0.7, 0.3, 0)) for at, gain,
                weight in ((0, 0.8, 0.9), (0.17, 0.5, 0.4), (0.3, 0.4, 0.5))))
    return low(far, 420)[:int(1.15 * RATE)] * plateau(1.15, 0.02, 0.5)


def alarm_and_creaks():
    creak = band(saw(glide(0.6, 47, 31)), glide(0.6, 700, 1300), 5) * wobble(0.6, glide(0.6, 31, 13),
                                                                             0.9) * swell(0.6, 0.6)
    cry = low(saw(466.2, 0.3, odd=True), 1500) * plateau(0.3, 0.01, 0.12)
    calls = mix(cry, (0.42, 1, cry))
    return room(mix((0, 0.5, calls), (0.15, 2.2, creak), (0.25, 0.8, wreck(0.6, 190, 4))), 0.25, 0.35, 2500)


def aftershock():
    return sine(glide(0.9, 75, 32, 0.5)) * decay(0.9, 0.35, 0.02)


def falling_tower(pitch, weight=0.65, *more):
    return mix(blast(weight, 0.95), (0.05, 1, wreck(0.9, pitch)), *more)


def fallen_mine(*more):
    rocks = grains(0.9, 34, 260, 1900, 0.026)
    return mix(blast(0.55, 0.85, 0.6, 0), (0.07, 1.6, rocks), (0.05, 0.35, wreck(0.8, 260, 4)), *more)


SOUNDS = {
    'Fire1_RocketTowerLevel1': (SMALL, lambda: rocket(0.5, 0.25)),
    'Fire1_RocketTowerLevel1_explosion': (MIDDLE, lambda: blast(0.3, 0.55, 1.0, 6)),
    'Fire2_RocketTowerLevel1': (MIDDLE, lambda: rocket(0.75, 0.8)),
    'Fire2_RocketTowerLevel1_explosion': (BIG, lambda: blast(0.6, 0.8, 0.9, 12)),
    'Fire1_ParezSlow': (SMALL, lambda: frost(0.1)),
    'Fire1_ParezSlow_explosion': (SMALL, lambda: ice(0.1, 0.7)),
    'Fire2_ParezSlow': (MIDDLE, lambda: frost(0.9, 0.6)),
    'Fire2_ParezSlow_explosion': (MIDDLE, lambda: ice(0.9, 0.9)),
    'Fire1_AntiAirTowerLevel1': (SMALL, lambda: room(salvo(0.07, shot(0.2, 0.5, 0.2), shot(0.24, 0.5, 0.25)),
                                                     0.2, 0.2)),
    'Fire2_AntiAirTowerLevel1': (MIDDLE, lambda: room(salvo(0.1, shot(0.5, 0.6, 0.3), shot(0.55, 0.6, 0.4)),
                                                      0.25, 0.25)),
    'Fire1_LaserTowerLevel1': (SMALL, lambda: laser(0.25, 2900, 330)),
    'Fire2_LaserTowerLevel1': (MIDDLE, lambda: laser(0.85, 2100, 220, 0.7)),
    'Fire1_Tank': (SMALL + 1, lambda: room(shot(0.85, 0.3, 0.55), 0.3, 0.3)),
    'Fire1_Tank_explosion': (SMALL + 1, lambda: blast(0.45, 0.65, 0.8, 14)),
    'Fire1_Buggy': (SMALL, lambda: room(mix(shot(0.15, 0.2, 0.2), (0.015, 0.5, rocket(0.28, 0.1))), 0.18,
                                        0.15)),
    'Fire1_Buggy_explosion': (SMALL, lambda: blast(0.12, 0.4, 1.2, 5)),
    'Fire1_Raptor': (SMALL, lambda: room(salvo(0.052, *(shot(0.1 + 0.03 * i, 0.15, 0.16) for i in range(4))),
                                         0.25, 0.2)),
    'Fire1_Raptor_explosion': (SMALL, lambda: mix(blast(0.15, 0.4, 1.4, 3), (0, 0.5, steam(0.45, 4200)))),

    'Destroy_RocketTowerLevel1': (BIG, lambda: falling_tower(230)),
    'Destroy_Parez': (BIG, lambda: fallen_mine()),
    'Destroy_Parez_Slow': (BIG, lambda: fallen_mine((0.06, 0.8, discharge(0.8)))),
    'Destroy_Parez_Critical': (BIG, lambda: fallen_mine((0.05, 0.5, grains(0.8, 12, 1200, 3800, 0.05, GLASS)),
                                                        (0, 0.5, high(noise(0.3), 3000) * decay(0.3, 0.05)))),
    'Destroy_AntiAirTowerLevel1': (BIG, lambda: falling_tower(
        310, 0.6, *((0.18 + at, 0.4, shot(0.1, 0.1, 0.12)) for at in (0, 0.06, 0.16, 0.21, 0.33, 0.46,
                                                                      0.52)))),
    'Destroy_LaserTowerLevel1': (BIG, lambda: falling_tower(270, 0.6, (0.05, 0.8, power_down(1.0, 900, 70)))),
    'Destroy_Tank': (BIG, lambda: mix(blast(0.7, 0.95, 0.9, 16), (0.04, 0.5, wreck(0.8, 180, 6)))),
    'Destroy_Zabak': (MIDDLE, lambda: mix(blast(0.25, 0.5, 1.1, 8), (0.03, 0.35, wreck(0.4, 520, 5)))),
    'Destroy_Zabak_selfDestroy': (BIG, lambda: mix((0, 1.2, shot(0.5, 0)), blast(0.45, 0.6, 1.5, 6))),
    'Destroy_Buggy': (MIDDLE, lambda: mix(blast(0.4, 0.65, 1.0, 10), (0.05, 0.45, wreck(0.6, 390, 6)))),
    'Destroy_Fractor': (HUGE, lambda: mix(blast(0.9, 0.95, 0.8, 22), (0.14, 0.6, blast(0.5, 0.7, 0.7, 0)),
                                          (0.05, 0.5, wreck(0.9, 140, 8)))),
    'Destroy_Fractor_selfDestroy': (HUGE + 1, lambda: mix((0, 1, shot(1, 0, 0.5)),
                                                          blast(1.0, 0.95, 1.1, 26, 0.4),
                                                          (0.07, 0.8, aftershock()))),
    'Destroy_Kamikadze': (MIDDLE, lambda: mix(blast(0.35, 0.6, 1.2, 8), (0.1, 0.4, dive(0.7, 1500, 380)))),
    'Destroy_Kamikadze_selfDestroy': (BIG, lambda: mix((0, 0.45, dive(0.26, 700, 1900)),
                                                       (0.22, 1, blast(0.6, 0.75, 1.2, 10)))),
    'Destroy_Raptor': (BIG, lambda: mix(blast(0.55, 0.8, 1.2, 12), (0.04, 0.8, rocket(0.7, 0.3)),
                                        (0.08, 0.3, wreck(0.6, 450, 5)))),
    'Building_boom': (HUGE, lambda: falling_tower(170, 0.95)),

    'Built_TowerDefault': (SMALL, lambda: assembling(430)),
    'Built_TowerDefault_parez': (SMALL, lambda: mix(assembling(330),
                                                    (0.1, 0.5, grains(0.8, 20, 400, 1700, 0.02)))),
    'Built_TowerDefault_neutral': (SMALL, lambda: assembling(520, 0.85)),
    'Postavenie_veze': (SMALL, building_up),
    'Vylepsenie_veze': (SMALL, improving),

    'Critikal': (BIG, critical),
    'Heal': (FAINT, heal),
    'Laser_1': (SMALL, lambda: laser(0.3, 2400, 280)),
    'Otocka_1': (MURMUR + 2, lambda: servo(120, 215, 130)),
    'Otocka_2': (MURMUR + 2, lambda: servo(150, 260, 118)),

    'Radar': (MURMUR, radar),
    'Reaktor': (MURMUR, reactor),
    'Zakladna_1': (MURMUR + 2, base_cranes),
    'Zakladna_2': (MURMUR + 2, base_workshop),
    'Tazba_surovin': (MURMUR + 2, lambda: mining(4.5)),
    'Parez_tazenie': (MURMUR + 3, lambda: mining(0.85, 0.25)),
    'Poskodene_zakladna_1': (MIDDLE, alarm_and_creaks),
    'Bojovy_podmaz': (FAINT, distant_battle),
}
