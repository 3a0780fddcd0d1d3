"""Signs at towers: upgrade, critical hit, repair, gold mining, level badge and fire mode."""
import math

import numpy

from canvas import FLAT, ease_out, polar, smoothstep
from register import once, picture

GOLD = (1, 0.78, 0.22)
GREEN = (0.25, 1, 0.5)


def moved(points, x, y, size=1):
    return [(x + px * size, y + py * size) for px, py in points]


def outlined(c, points, x, y, size, colour, opacity, rim=(0.05, 0.05, 0.06)):
    """Draws a polygon with a dark outline, which is visible on any ground."""
    for dx, dy in ((-0.8, 0), (0.8, 0), (0, -0.8), (0, 0.8)):
        c.polygon(moved(points, x + dx, y + dy, size), rim, opacity=0.8 * opacity)
    c.polygon(moved(points, x, y, size), colour, opacity=opacity)


CHEVRON = ((-9, 3), (0, -5), (9, 3), (9, 7.5), (0, -0.5), (-9, 7.5))
TIMES = ((-2.4, -1.1), (-1.1, -2.4), (0, -1.3), (1.1, -2.4), (2.4, -1.1), (1.3, 0), (2.4, 1.1), (1.1, 2.4), (0, 1.3),
         (-1.1, 2.4), (-2.4, 1.1), (-1.3, 0))
TWO = ((-3, -5), (3, -5), (3, 1.1), (-0.8, 1.1), (-0.8, 2.9), (3, 2.9), (3, 5), (-3, 5), (-3, -1.1), (0.8, -1.1), (0.8, -2.9),
       (-3, -2.9))
CROSS = ((-1, -3), (1, -3), (1, -1), (3, -1), (3, 1), (1, 1), (1, 3), (-1, 3), (-1, 1), (-3, 1), (-3, -1), (-1, -1))


@once("Effect_Tower_Upgreat_Alert", 45, 85, 30, anchor=(22, 57))
def raised(c, t, frame):
    """The tower was upgraded: golden chevrons rise in a column of light."""
    random = numpy.random.default_rng(2)
    light = float(smoothstep(-0.06, 0.1, t) * (1 - smoothstep(0.6, 1, t)))
    foot = 15 * FLAT * numpy.sqrt(numpy.clip(1 - (c.x / 19)**2, 0, 1))
    tall = numpy.clip((c.y + 56) / 50, 0, 1) * numpy.clip((foot - c.y) / 4, 0, 1)
    c.add_light(numpy.clip(1 - numpy.abs(c.x) / 19, 0, 1)**0.7 * tall * 0.33 * light, GOLD)
    for i in range(14):
        start = random.uniform(0, 0.6)
        x, age = random.uniform(-17, 17), (t - start) / 0.4
        if 0 < age < 1:
            y = 12 - 58 * age
            c.streak((x, y + 6), (x, y), 1.5, (1, 0.93, 0.6), 0.3, opacity=0.9 * math.sin(math.pi * age))
    for i in range(3):
        age = t * 1.5 - 0.2 * i
        if 0 < age < 1:
            outlined(c, CHEVRON, 0, 6 - 48 * ease_out(age), 0.9 + 0.15 * age, (1, 0.85, 0.35), float(smoothstep(0, 0.12, age) * (1 - smoothstep(0.6, 1, age))))


@once("Effect_Tower_Upgreat_Aura", 65, 65, 30, anchor=(33.8, 29.9))
def raised_aura(c, t, frame):
    left = 1 - t
    for i in range(2):
        age = t * 1.4 - 0.25 * i
        if 0 < age < 1:
            c.ring(0, 0, 8 + 22 * ease_out(age), 2.6, GOLD, 1.1 * (1 - age))
    c.glow(0, 0, 28, GOLD, 0.55 * left, flat=FLAT, power=1.3)
    for i in range(8):
        angle = i * math.tau / 8 + 1.6 * t
        c.streak(polar(angle, 14, FLAT), polar(angle, 24, FLAT), 2.4, (1, 0.9, 0.5), 0.7 * left)


@once("Effect_Critical_Alert", 41, 43, 24, anchor=(20.9, 42.1))
def critical(c, t, frame):
    """A critical hit: a golden star with "x2" above the tower that fired."""
    shown = float(smoothstep(-0.06, 0.05, t) * (1 - smoothstep(0.65, 1, t)))
    size = (1.45 - 0.45 * ease_out(t * 5)) * (1 + 0.05 * math.sin(t * 40))
    middle = -24 - 3 * t
    c.glow(0, middle, 17.5, GOLD, 0.9 * shown, power=1.4)
    star = [((12.5 if i % 2 else 7) * math.sin(i * math.pi / 8), -(12.5 if i % 2 else 7) * math.cos(i * math.pi / 8)) for i in range(16)]
    outlined(c, star, 0, middle, size, GOLD, shown)
    c.polygon(moved(star, 0, middle, size * 0.78), (0.66, 0.33, 0.02), opacity=shown)
    outlined(c, TIMES, -4.6 * size, middle + 1.5, size, (1, 1, 0.92), shown)
    outlined(c, TWO, 2.6 * size, middle, size, (1, 1, 0.92), shown)


@once("Effect_Critical_Aura", 44, 44, 24, anchor=(20.7, 20.7))
def critical_aura(c, t, frame):
    left = 1 - t
    c.glow(0, 0, 20, GOLD, 0.7 * left, flat=FLAT, power=1.3)
    c.ring(0, 0, 5 + 14 * ease_out(t * 1.4), 2.4, (1, 0.9, 0.5), 1.2 * left)
    c.ring(0, 0, 17, 1.3, GOLD, 0.9 * left)


@once("Effect_Tower_Heal", 50, 67, 24, anchor=(25.5, 52.9))
def healed(c, t, frame):
    random = numpy.random.default_rng(12)
    light = float(smoothstep(0, 0.15, t) * (1 - smoothstep(0.55, 1, t)))
    c.ring(0, 0, 5 + 9.5 * ease_out(t * 1.3), 2, GREEN, 0.9 * (1 - t))
    c.glow(0, -8, 21, GREEN, 0.45 * light, power=1.2)
    for i in range(9):
        x, start, size = (i * 7 % 9 - 4) * 4.3, i * 0.045, random.uniform(0.8, 1.25)
        age = (t - start) / 0.6
        if 0 < age < 1:
            outlined(c, CROSS, x, 6 - 42 * ease_out(age) * size**0.5, size, (0.55, 1, 0.65), float(smoothstep(0, 0.1, age) * (1 - smoothstep(0.6, 1, age))),
                     (0.02, 0.3, 0.12))


@picture("Effect_Clamidy_Mining", 35, 37, 30, anchor=(17.9, 33.3))
def mining(c, t, frame):
    """Gold sparks that rise from a mine, in a loop."""
    random = numpy.random.default_rng(21)
    for i in range(11):
        x, sway, phase, high = random.uniform(-9, 9), random.uniform(1, 3), random.uniform(0, 1), random.uniform(14, 25)
        age = (t + phase) % 1
        def place(when):
            return x * (1 - 0.3 * when) + sway * math.sin(when * 6 + i), -5 - high * when
        bright = math.sin(math.pi * age)**0.7
        if i % 3:
            c.streak(place(max(age - 0.1, 0)), place(age), 1.5, (1, 0.85, 0.35), 0.25 * bright, opacity=bright)
        else:  # a nugget that rotates
            px, py = place(age)
            wide = 0.5 + 1.3 * abs(math.cos(age * 9 + i))
            c.polygon(((px - wide - 0.6, py), (px, py - 2.7), (px + wide + 0.6, py), (px, py + 2.7)), (0.35, 0.2, 0.02), opacity=bright)
            c.polygon(((px - wide, py), (px, py - 2), (px + wide, py), (px, py + 2)), (1, 0.8, 0.2), opacity=bright)
            c.polygon(((px, py - 2), (px + wide, py), (px, py)), (1, 0.98, 0.75), opacity=bright)


@picture("Animation_Update_Tower_Level_Up", 13, 13, 3)
def badge(c, t, frame):
    """One to three stripes for the tower's level."""
    top = -1.5 - 1.6 * (frame - 1)
    for grow, colour in ((1.1, (0.05, 0.05, 0.06)), (0, (1, 0.83, 0.25))):
        for i in range(frame):
            y, wide = top + 3.2 * i, 4 + grow
            c.polygon(((-wide, y + 2.2 - grow / 2), (0, y - 1.2 - grow), (wide, y + 2.2 - grow / 2), (wide, y + 3.8 + grow),
                       (0, y + 0.6 + grow), (-wide, y + 3.8 + grow)), colour)


@picture("Tower_Mode_2", 12, 12)
def second_mode(c, t, frame):
    """Marks a tower that uses its second fire mode."""
    c.disc(0, 0, 5.9, (0.03, 0.05, 0.08), 0.95, soft=0.6)
    c.disc(0, 0, 4.8, (0.05, 0.42, 0.62), soft=0.5)
    c.polygon(((0.9, -4.2), (-2.9, 0.7), (-0.3, 0.7), (-1.1, 4.2), (2.9, -0.9), (0.3, -0.9)), (0.93, 1, 1))
