"""Explosions, hits and scorch marks."""
import math

import numpy

from canvas import CLOUD, FIRE, FLAT, PLASMA, ease_out, polar, ramp, smoothstep
from register import once, picture


def blast(c, t, seed, size, puffs=14, sparks=10, ring=1.0, palette=FIRE, smoke=(0.3, 0.28, 0.27), cool=1.55, chunks=0,
          rise=0.35, tongues=6):
    """Paints an explosion on the ground: a flash, flames, a fireball that turns to smoke and rises, sparks, scrap and dust.
    `size` is its radius in pixels of the battlefield, `chunks` the number of pieces of scrap."""
    random = numpy.random.default_rng(seed)
    hot = palette[-2][1]
    if ring and t < 0.6:
        wide = size * (0.4 + 0.72 * ease_out(t * 1.8))
        for i in range(22):  # dust that spreads over the ground
            angle = (i + random.uniform(-0.4, 0.4)) * math.tau / 22
            distance = wide * random.uniform(0.85, 1.08)
            c.puff(math.cos(angle) * distance, size * 0.12 + math.sin(angle) * distance * FLAT, size * random.uniform(0.09, 0.17),
                   -1, 0.6 * ring * (1 - t / 0.6), seed + i, (0.62, 0.56, 0.48))
        c.ring(0, size * 0.1, wide * 0.96, size * 0.06, hot, 0.8 * ring * max(0, 1 - t / 0.3)**2)
    for i in range(tongues):
        angle, reach = (i + random.uniform(-0.35, 0.35)) * math.tau / tongues, random.uniform(0.75, 1.1)
        age = t / 0.5
        for step in range(4):
            out = ease_out(age) * size * reach * (0.35 + 0.2 * step)
            heat = 1.15 - 0.1 * step - 0.95 * age
            c.puff(math.cos(angle) * out, math.sin(angle) * out * FLAT - 0.2 * rise * size * age,
                   size * (0.25 - 0.05 * step) * (1 - 0.4 * age), heat, 1 - smoothstep(0.5, 1, age), seed + 9 * i + step, smoke, palette)
    order = [(random.uniform(0, math.tau), random.uniform(0.1, 1), random.uniform(0.7, 1.3), random.uniform(0, 0.12),
              random.uniform(0.7, 1)) for _ in range(puffs)]
    for i, (angle, distance, large, delay, hold) in enumerate(sorted(order, key=lambda p: -p[1])):
        age = (t - delay) / hold
        if not 0 <= age < 1:
            continue
        out = ease_out(age * 1.4) * size * 0.6 * distance
        x, y = math.cos(angle) * out, math.sin(angle) * out * FLAT - rise * size * age * (0.6 + 0.4 * distance)
        radius = size * 0.32 * large * (0.45 + 0.75 * ease_out(age * 1.6)) * (1 - 0.35 * smoothstep(0.6, 1, age))
        c.puff(x, y, radius, 1.3 - cool * age - 0.45 * distance, 1 - smoothstep(0.5, 1, age), seed * 17 + i, smoke, palette)
    for i in range(chunks):
        scrap(c, t, random, size)
    for i in range(sparks):
        angle, speed, last = random.uniform(0, math.tau), random.uniform(0.7, 1.2), random.uniform(0.35, 0.8)
        if t >= last:
            continue
        def place(when):
            gone = ease_out(when * 1.1) * size * speed
            return math.cos(angle) * gone, math.sin(angle) * gone * FLAT - size * (0.9 * when - 1.5 * when * when)
        fade = 1 - t / last
        c.streak(place(max(t - 0.13, 0)), place(t), 1.6, ramp(palette, numpy.array(0.6 + 0.35 * fade)), 0.4, opacity=min(1, 2 * fade))
    if t < 0.22:
        bright = 1 - t / 0.22
        c.glow(0, 0, size * 1.15, hot, 1.2 * bright)
        c.disc(0, 0, size * (0.42 + 0.5 * t), (1, 1, 0.94), bright, soft=size * 0.2)
        for i in range(8):  # rays
            angle = (i + random.uniform(0.1, 0.9)) * math.tau / 8
            distance = size * random.uniform(0.7, 1.15)
            c.streak(polar(angle, distance, FLAT), (0, 0), size * 0.22, (1, 0.97, 0.8), 0.3 * bright, opacity=bright)


def scrap(c, t, random, size):
    """Paints a piece of metal that spins through the air with a trail of smoke."""
    angle, speed, last = random.uniform(0, math.tau), random.uniform(0.5, 1), random.uniform(0.6, 0.95)
    spin, half, spare = random.uniform(8, 22), size * random.uniform(0.02, 0.05) + 0.6, random.uniform(0.5, 1)
    if t >= last:
        return
    def place(when):
        gone = ease_out(when * 0.9) * size * speed
        return math.cos(angle) * gone, math.sin(angle) * gone * FLAT - size * (1.6 * when - 2 * when * when)
    for back in range(1, 5):
        c.puff(*place(max(t - 0.035 * back, 0)), 0.8 + 0.25 * back, 0.25 - 0.2 * back - t, 0.5 * (1 - t / last), back, (0.25, 0.24, 0.24))
    x, y = place(t)
    turn = angle + t * spin
    dx, dy = polar(turn, half)
    thick = 1.2 + 1.2 * spare * abs(math.cos(turn * 1.7))
    c.streak((x - dx, y - dy), (x + dx, y + dy), thick + 0.8, (0.08, 0.08, 0.1), 0, opacity=1, taper=0.3)
    c.streak((x - dx, y - dy - 0.3), (x + dx, y + dy - 0.3), thick * 0.5, (0.55, 0.57, 0.6), 0, opacity=1, taper=0.3)


once("Effect_Explostion_2", 50, 50, 20)(lambda c, t, frame: blast(c, t, 3, 20, puffs=16, sparks=12, chunks=6))
once("Effect_Explostion_3", 43, 43, 18)(lambda c, t, frame: blast(c, t, 11, 17, puffs=13, sparks=12))
once("Effect_Explostion_4", 43, 43, 18)(lambda c, t, frame: blast(c, t, 23, 17, puffs=15, sparks=16, palette=PLASMA, smoke=(0.24, 0.2, 0.21), ring=1.4))
once("Effect_Explostion_5_small", 31, 31, 14)(lambda c, t, frame: blast(c, t, 31, 12, puffs=10, sparks=8, ring=0.7))
once("Effect_Explostion_6_small", 31, 31, 14)(lambda c, t, frame: blast(c, t, 43, 11, puffs=8, sparks=5, chunks=8, ring=0.5))
once("Effect_heavy_level1_explostion", 125, 111, 24)(lambda c, t, frame: blast(c, t, 52, 47, puffs=34, sparks=26, chunks=14, ring=1.2, cool=1.45))
once("Effect_Air_Level_2_Explostion", 33, 33, 14)(lambda c, t, frame: blast(c, t, 61, 12.5, puffs=8, sparks=14, ring=1.2, cool=1.8, smoke=(0.5, 0.46, 0.4)))
once("Effect_Light_Level_2_Explostion", 25, 25, 12)(lambda c, t, frame: blast(c, t, 71, 9.5, puffs=7, sparks=8, ring=0.6, cool=1.7, smoke=(0.42, 0.38, 0.34)))


def hit(c, t, seed, size, sparks, smoke):
    """Paints the hit of a small projectile: sparks and a little smoke."""
    random = numpy.random.default_rng(seed)
    for i in range(5):
        angle, distance = random.uniform(0, math.tau), random.uniform(0.1, 0.5)
        c.puff(math.cos(angle) * distance * size * ease_out(t + 0.2), math.sin(angle) * distance * size * ease_out(t + 0.2) - 0.4 * size * t,
               size * random.uniform(0.2, 0.34) * (0.6 + 0.6 * t), 0.75 - 2.2 * t, smoke * (1 - smoothstep(0.45, 1, t)), seed + i, (0.4, 0.38, 0.36))
    for i in range(sparks):
        angle, speed = (i + random.uniform(0, 0.9)) * math.tau / sparks, random.uniform(0.5, 1.05)
        last = random.uniform(0.45, 0.85)
        if t >= last:
            continue
        head, tail = ease_out(t * 1.5 + 0.2) * size * speed, ease_out(t * 1.5 - 0.1) * size * speed
        drop = size * 0.9 * t * t
        fade = 1 - t / last
        c.streak((math.cos(angle) * tail, math.sin(angle) * tail + drop), (math.cos(angle) * head, math.sin(angle) * head + drop),
                 1.5, ramp(FIRE, numpy.array(0.55 + 0.45 * fade)), 0.3, opacity=min(1, 2 * fade))
    if t < 0.3:
        bright = 1 - t / 0.3
        c.glow(0, 0, size * 0.9, (1, 0.8, 0.35), bright)
        c.disc(0, 0, size * 0.3 * (0.6 + 0.4 * bright), (1, 1, 0.94), bright, soft=1.2)


once("Effect_Hit_2", 35, 35, 12)(lambda c, t, frame: hit(c, t, 5, 15, 13, 0.8))
once("Effect_HitFlag_1", 24, 24, 10)(lambda c, t, frame: hit(c, t, 16, 10, 7, 0.75))
once("Effect_HitFlag_2", 25, 25, 10)(lambda c, t, frame: hit(c, t, 29, 10.5, 5, 0.9))


@once("EffectHitFlagBig_1", 57, 57, 16)
def flak(c, t, frame):
    """A shell explodes in the air: splinters in all directions and a thin cloud, through which the target stays visible."""
    random = numpy.random.default_rng(8)
    for i in range(16):
        angle, distance, large = random.uniform(0, math.tau), random.uniform(0, 1), random.uniform(0.7, 1.2)
        out = ease_out(t * 2) * 13 * distance
        c.puff(math.cos(angle) * out, math.sin(angle) * out - 3 * t, 7 * large * (0.5 + 0.6 * ease_out(t * 2)), 1.05 - 2.6 * t - 0.5 * distance,
               0.85 * (1 - smoothstep(0.25, 0.85, t)), 40 + i, (0.36, 0.34, 0.33))
    for i in range(18):
        angle, speed, last = (i + random.uniform(0, 0.8)) * math.tau / 18, random.uniform(0.65, 1), random.uniform(0.4, 0.75)
        if t < last:
            head, tail = ease_out(t * 1.3 + 0.1) * 27 * speed, ease_out(t * 1.3 - 0.14) * 27 * speed
            fade = 1 - t / last
            c.streak(polar(angle, tail), polar(angle, head), 1.5, ramp(FIRE, numpy.array(0.5 + 0.5 * fade)), 0.3, opacity=min(1, 2 * fade))
    if t < 0.25:
        bright = 1 - t / 0.25
        c.glow(0, 0, 26, (1, 0.75, 0.3), 1.1 * bright)
        c.disc(0, 0, 8, (1, 1, 0.92), bright, soft=4)


@picture("DestroyPlace_2", 33, 33, 6)
def scorched(c, t, frame):
    """Scorch marks. Many may overlap, so they are faint, and each frame is different."""
    random = numpy.random.default_rng(4 + frame)
    burnt = (0.14, 0.105, 0.08)
    distance = numpy.hypot(c.x, c.y / FLAT) / 14
    soil = CLOUD[(c.y * 7 + 83 * frame).astype(int) % 512, (c.x * 7 + 131 * frame).astype(int) % 512]
    grain = CLOUD[(c.y * 43 + 83 * frame).astype(int) % 512, (c.x * 43).astype(int) % 512]
    c.paint(smoothstep(0, 0.9, 1 - distance + 0.5 * soil * (1 - distance)) * (0.38 + 0.3 * grain), burnt)
    for i in range(9):  # earth that was thrown outwards
        angle = (i + random.uniform(0, 0.9)) * math.tau / 9
        reach, near = random.uniform(9, 15.5), random.uniform(3, 6)
        c.streak(polar(angle, reach, FLAT), polar(angle, near, FLAT), random.uniform(1.2, 3), burnt, 0, opacity=random.uniform(0.1, 0.28))
    c.paint(smoothstep(0, 0.35, 0.42 - distance + 0.16 * soil) * 0.35, (0.08, 0.06, 0.05))
