"""Muzzle flashes, beams and projectiles. Pictures that the game rotates point up."""
import math

import numpy

from canvas import FIRE, FLAT, FROST, PLASMA, ease_out, polar, ramp, smoothstep
from register import once, picture

CYAN = (0.25, 0.85, 1)
VIOLET = (0.62, 0.35, 1)


def bolt(c, random, a, b, width, colour, strength, bend=0.3, glow=0.5):
    """Draws lightning from a to b, which becomes thinner towards b."""
    points = [a, b]
    while len(points) < 9:
        finer = [points[0]]
        for p, q in zip(points, points[1:]):
            dx, dy = q[0] - p[0], q[1] - p[1]
            aside = random.uniform(-bend, bend)
            finer += [((p[0] + q[0]) / 2 - dy * aside, (p[1] + q[1]) / 2 + dx * aside), q]
        points = finer
    for i, (p, q) in enumerate(zip(points, points[1:])):
        thin = 1 - 0.6 * i / len(points)
        c.streak(p, q, width * 3 * thin, colour, glow * strength, taper=0)
        c.streak(p, q, width * thin, (0.95, 0.95, 1), strength, opacity=0.7 * strength, taper=0)


# The continuous laser. Frames 1 to 7 switch it on, frames 8 to 27 loop while it fires, the others switch it off.

def burning(frame, last):
    """Returns the beam's strength in a frame, and the position in the loop as an angle."""
    strength = smoothstep(0, 7, frame) if frame < 8 else 1 - smoothstep(27, last + 0.5, frame) if frame > 27 else 1
    return float(strength), (frame - 8) / 20 * math.tau


def flicker(turn):
    return 0.86 + 0.09 * math.sin(turn * 5) + 0.05 * math.sin(turn * 9 + 1)


@picture("FreeShot_LaserStart", 21, 21, 33)
def laser_start(c, t, frame):
    strength, turn = burning(frame, 33)
    beat = strength * flicker(turn)
    c.glow(0, 0, 10.4, CYAN, 1.1 * beat, power=1.6)
    for i in range(6):
        angle = turn / 6 + i * math.tau / 6
        distance = (6.5 + 2.5 * math.sin(turn * 4 + i * 2.4)) * beat
        c.streak(polar(angle, distance), (0, 0), 2.6, (0.5, 0.95, 1), 0.3 * beat, opacity=0.8 * beat)
    c.disc(0, 0, 3.4 * beat, (0.93, 1, 1), strength, soft=1.6)


@picture("FreeShot_LaserMain", 11, 57, 33, anchor=(5.5, 57))
def laser_main(c, t, frame):
    """The same from end to end, because the game stretches it to the distance of the target."""
    strength, turn = burning(frame, 33)
    beat = strength * flicker(turn)
    off = numpy.abs(c.x) + 0 * c.y
    c.add_light(numpy.clip(1 - off / 5.4, 0, 1)**1.9 * 0.8 * beat, (0.1, 0.62, 1))
    c.paint(numpy.clip((2.3 * beat - off) * 1.4 + 0.5, 0, 1) * 0.85 * strength, (0.3, 0.86, 1))
    c.paint(numpy.clip((1.15 * beat - off) * 2 + 0.5, 0, 1) * strength, (0.96, 1, 1))


@picture("FreeShot_LaserEnd", 23, 14, 44)
def laser_end(c, t, frame):
    strength, turn = burning(frame, 34)
    beat = strength * flicker(turn)
    molten = strength if frame < 28 else float(1 - smoothstep(27, 44, frame))
    c.puff(0, 1, 5.8, 0.34 * molten, 0.6 * molten, 3, (0.2, 0.16, 0.14), flat=0.55)
    c.glow(0, 0, 11, CYAN, 0.95 * beat, flat=0.6, power=1.5)
    for i in range(7):
        age = (turn / math.tau * 2 + i * 0.377) % 1  # each spark flies twice per loop
        angle = -math.pi * (0.12 + 0.76 * ((i * 0.618) % 1))
        distance, back = 10 * ease_out(age), 10 * ease_out(age - 0.2)
        def place(out, when):
            return math.cos(angle) * out * 1.1, math.sin(angle) * out * 0.6 + 4 * when * when
        if strength > 0.05 and frame < 33:
            c.streak(place(back, age - 0.2), place(distance, age), 1.4, ramp(FIRE, numpy.array(1 - 0.5 * age)), 0.3,
                     opacity=(1 - age) * strength)
    c.disc(0, 0, 3.6 * beat, (0.94, 1, 1), strength, flat=0.7, soft=1.6)


# A single laser pulse.

@once("Effect_Laser_Tower_Fire", 26, 38, 8, anchor=(13, 26.6))
def pulse_fire(c, t, frame):
    left = 1 - t
    c.glow(0, 0, 11, CYAN, 1.2 * left, power=1.5)
    c.ring(0, -2 - 6 * t, 3 + 6 * t, 1.8, (0.4, 0.9, 1), 0.9 * left, flat=0.55)
    for side, distance in ((-0.5, 12), (0, 25), (0.5, 12)):
        c.streak((math.sin(side) * distance * (0.6 + 0.4 * t), -math.cos(side) * distance * (0.6 + 0.4 * t)), (0, 0), 5.5 * left,
                 (0.55, 0.95, 1), 0.3 * left, opacity=left)
    c.disc(0, 0, 4.2 * left, (0.95, 1, 1), min(1, 2 * left), soft=1.6)


@once("FreeShot_Laser_tin_main", 6, 38, 8, anchor=(3, 38))
def pulse_main(c, t, frame):
    left = (1 - t)**1.3
    off = numpy.abs(c.x) + 0 * c.y
    c.add_light(numpy.clip(1 - off / 3, 0, 1)**1.5 * left, (0.12, 0.7, 1))
    c.paint(numpy.clip((1.1 * left + 0.2 - off) * 2 + 0.5, 0, 1) * left, (0.92, 1, 1))


def pulse_hit(c, t, seed, size):
    random = numpy.random.default_rng(seed)
    left = 1 - t
    c.glow(0, 0, size, CYAN, 1.2 * left, power=1.5)
    c.ring(0, 0, size * (0.25 + 0.55 * ease_out(t)), size * 0.16, (0.45, 0.92, 1), 0.9 * left)
    for i in range(6):
        angle, speed = (i + random.uniform(0, 0.9)) * math.tau / 6, random.uniform(0.6, 1)
        head, tail = size * speed * ease_out(t + 0.25), size * speed * ease_out(t - 0.1)
        c.streak(polar(angle, tail), polar(angle, head), 1.5, (0.75, 0.98, 1), 0.3 * left, opacity=left)
    c.disc(0, 0, size * 0.34 * left, (0.96, 1, 1), min(1, 2 * left), soft=1.4)


once("Effect_Laser_Tower_Hit_1", 21, 21, 8)(lambda c, t, frame: pulse_hit(c, t, 1, 10))
once("Effect_Laser_Tower_Hit_2", 14, 14, 8)(lambda c, t, frame: pulse_hit(c, t, 2, 7))
once("Effect_Laser_Tower_Hit_3", 16, 16, 8)(lambda c, t, frame: pulse_hit(c, t, 3, 8))


# Rockets and shells.

def launch(c, t, seed, palette):
    """Paints the fire and smoke of a rocket launch, up to 28 pixels long."""
    random = numpy.random.default_rng(seed)
    for i in range(9):
        distance, side = random.uniform(0, 1), random.uniform(-1, 1)
        c.puff(side * 3.2 * (0.3 + distance), -2.5 - 21 * distance * ease_out(t * 1.2 + 0.25), 2.2 + 1.8 * t + distance, 1.2 - 1.5 * t - 0.65 * distance,
               0.95 * (1 - smoothstep(0.4, 1, t)), seed + i, (0.55, 0.52, 0.5), palette)
    if t < 0.4:
        bright = 1 - t / 0.4
        c.streak((0, -26), (0, -2), 7 * bright, palette[-2][1], 0.4 * bright, opacity=bright)
        c.disc(0, -4, 3.4, (1, 1, 0.95), bright, soft=2)


once("Effect_Rocket_Launch_2", 14, 29, 10, anchor=(7, 29))(lambda c, t, frame: launch(c, t, 9, FIRE))
once("Effect_Rocket_Launch_3", 14, 29, 10, anchor=(7, 29))(lambda c, t, frame: launch(c, t, 21, PLASMA))


@once("Effect_RocketSmokeSmall_1", 17, 17, 14)
def muzzle(c, t, frame):
    random = numpy.random.default_rng(6)
    for i in range(7):
        angle, distance = random.uniform(0, math.tau), random.uniform(0.2, 1)
        out = 4.5 * distance * ease_out(t * 1.4 + 0.1)
        c.puff(math.cos(angle) * out, math.sin(angle) * out * FLAT - 2.5 * t, 2.3 + 1.4 * ease_out(t), 0.9 - 3.2 * t,
               0.8 * (1 - smoothstep(0.3, 1, t)), i, (0.58, 0.56, 0.54))
    if t < 0.25:
        bright = 1 - t / 0.25
        c.glow(0, 0, 8.4, (1, 0.75, 0.3), bright)
        c.disc(0, 0, 2.8, (1, 1, 0.9), bright, soft=1.5)


def missile(c, length, half, nose, flame):
    """Draws a rocket that points up, with its middle at the anchor."""
    top, tail = -length / 2, length / 2
    c.streak((0, tail + 5.5), (0, tail - 1), half * 2.2, flame[0], 0.6, opacity=0.8)
    c.streak((0, tail + 3), (0, tail - 1), half * 1.2, flame[1], 0.5, opacity=1)
    c.streak((0, tail - 0.6), (0, top + half), half * 2 + 1, (0.07, 0.07, 0.09), 0, opacity=0.9, taper=0)
    c.streak((-half - 0.2, tail - 0.8), (half + 0.2, tail - 0.8), 1.3, (0.2, 0.2, 0.23), 0, opacity=1, taper=0)
    c.streak((0, tail - 1), (0, top + half), half * 2, (0.72, 0.73, 0.76), 0, opacity=1, taper=0)
    c.streak((half * 0.4, tail - 1), (half * 0.4, top + half), half * 0.8, (0.97, 0.97, 1), 0, opacity=0.9, taper=0)
    c.disc(0, top + half, half, nose, soft=0.5)
    c.streak((-half, top + half * 2.6), (half, top + half * 2.6), 0.8, nose, 0, opacity=1, taper=0)


@picture("FlyShot_SmallShot_1", 7, 18, anchor=(2.8, 12.6))
def rocket_shot(c, t, frame):
    # The game attaches this rocket at its tail.
    c.move(0, 4)
    missile(c, 8, 1.35, (0.95, 0.2, 0.1), ((1, 0.5, 0.08), (1, 0.95, 0.6)))


@picture("FlyShot_SmallShot_3", 7, 18)
def heavy_shot(c, t, frame):
    missile(c, 9.5, 1.7, (0.25, 0.27, 0.32), ((1, 0.22, 0.12), (1, 0.85, 0.7)))


@picture("FlyShot_SmallShot_2", 6, 6)
def air_shot(c, t, frame):
    c.glow(0, 0, 3.4, (1, 0.85, 0.4), 1.2, power=1)
    c.disc(0, 0, 1.5, (1, 1, 0.92), soft=0.8)


@picture("FlyShot_Rocket_1", 3, 6)
def shell(c, t, frame):
    c.streak((0, 3), (0, -1.6), 2.4, (1, 0.55, 0.12), 0.2, opacity=1)
    c.disc(0, -1.4, 1.1, (1, 0.95, 0.7), soft=0.6)


# The shots of the slowing tower.

def discharge(c, t, seed, reach, arcs=5):
    random = numpy.random.default_rng(seed)
    left = 1 - t
    c.glow(0, 0, reach * 0.9, VIOLET, 0.8 * left, power=1.6)
    c.ring(0, 2, reach * (0.2 + 0.75 * ease_out(t)), 2.2, (0.7, 0.55, 1), 0.7 * left)
    for i in range(arcs):
        angle = (i + random.uniform(0, 0.7)) * math.tau / arcs + t * 0.5
        distance = reach * random.uniform(0.7, 1) * min(1, 0.5 + t)
        live = random.uniform(0.5, 1)
        wild = numpy.random.default_rng(seed * 100 + i * 20 + int(t * 6))
        if t < live:
            bolt(c, wild, (0, 0), polar(angle, distance), 1.3, VIOLET, (1 - t / live)**0.5)
    c.disc(0, 0, reach * 0.26 * left, (0.97, 0.93, 1), min(1, 2 * left), soft=2)


once("Effect_Slow_Lunch_1", 35, 40, 12, anchor=(14.7, 19.6))(lambda c, t, frame: discharge(c, t, 1, 15))
once("Effect_Slow_Lunch_2", 40, 36, 12, anchor=(20, 20.9))(lambda c, t, frame: discharge(c, t, 2, 16, 6))
once("Effect_Slow_Lunch_3", 35, 35, 12)(lambda c, t, frame: discharge(c, t, 3, 16, 4))


def orb(c, t, size):
    beat = 1 + 0.12 * math.sin(t * math.tau)
    c.glow(0, 0, size, VIOLET, 1.1, power=1.3)
    c.disc(0, 0, size * 0.52 * beat, (0.5, 0.25, 0.95), soft=1)
    for i in range(3):
        angle = t * math.tau + i * math.tau / 3
        distance = size * 0.6
        c.streak(polar(angle - 0.8, distance), polar(angle, distance), size * 0.22, (0.9, 0.8, 1), 0.3, opacity=0.9)
    c.disc(size * 0.08, -size * 0.08, size * 0.28 * beat, (0.98, 0.95, 1), soft=0.8)


picture("Effect_Slow_FlyShot", 11, 11, 12)(lambda c, t, frame: orb(c, t, 5.4))
picture("Effect_Slow_FlyShot_Big", 18, 18, 12)(lambda c, t, frame: orb(c, t, 8.8))


def frost(c, t, seed, size, crystals):
    """Paints an explosion of ice: mist spreads over the ground, ice crystals grow and melt."""
    random = numpy.random.default_rng(seed)
    left = 1 - t
    c.ring(0, 0, size * (0.3 + 0.66 * ease_out(t * 1.3)), size * 0.12, (0.75, 0.6, 1), 1.1 * left**1.5)
    for i in range(crystals * 2):
        angle, distance = random.uniform(0, math.tau), random.uniform(0.2, 1)
        out = size * 0.72 * distance * ease_out(t * 1.5 + 0.1)
        c.puff(math.cos(angle) * out, math.sin(angle) * out * FLAT, size * 0.23 * (0.7 + 0.5 * ease_out(t)), 0.95 - 1.1 * t - 0.35 * distance,
               0.6 * (1 - smoothstep(0.35, 1, t)), seed + i, (0.55, 0.48, 0.75), FROST)
    for i in range(crystals):
        angle, distance = (i + random.uniform(0, 0.8)) * math.tau / crystals, random.uniform(0.35, 0.8)
        high = size * random.uniform(0.3, 0.55) * float(smoothstep(0, 0.22, t) * (1 - smoothstep(0.5, 0.95, t)))
        x, y = math.cos(angle) * distance * size, math.sin(angle) * distance * size * FLAT + 1
        lean = math.cos(angle) * high * 0.45
        if high > 0.5:
            c.streak((x + lean, y - high), (x, y), 3, (0.42, 0.24, 0.85), 0, opacity=1)
            c.streak((x + lean + 0.4, y - high + 0.5), (x + 0.4, y), 1.5, (0.92, 0.86, 1), 0.2, opacity=0.95)
    if t < 0.3:
        bright = 1 - t / 0.3
        c.glow(0, 0, size, VIOLET, 1.3 * bright)
        c.disc(0, 0, size * 0.36, (0.98, 0.95, 1), bright, flat=FLAT, soft=size * 0.15)


once("Effect_Slow_Explostion", 31, 27, 16)(lambda c, t, frame: frost(c, t, 5, 14, 6))
once("Effect_Slow_Explostion_Big", 60, 52, 20)(lambda c, t, frame: frost(c, t, 9, 28, 12))
