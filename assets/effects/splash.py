"""The start picture. Layouts cut it: on tall screens rows 150 to 629, 170 to 541 and 708 to 767 stand below each other, on
wide ones black lies beside it. So the sides and what lies around the scene fade to black, and the foot stands alone."""
import math
import os

import numpy
from PIL import Image, ImageDraw, ImageFilter, ImageFont

from canvas import DENSITY, smooth
from explosions import blast
from register import picture
from solid import traced

FONTS = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "fonts")
WIDTH, HEIGHT = 1024, 768
FINE = 2 * DENSITY  # samples across a pixel of the layout
UP = 50  # how far the traced scene is moved


def lettering(text, font, size, middle, spacing):
    """How much of each sample the letters cover."""
    mask = Image.new("L", (WIDTH * FINE, HEIGHT * FINE))
    face = ImageFont.truetype(os.path.join(FONTS, font), size * FINE)
    widths = [face.getlength(letter) for letter in text]
    x = WIDTH * FINE / 2 - (sum(widths) + spacing * FINE * (len(text) - 1)) / 2
    for letter, width in zip(text, widths):
        ImageDraw.Draw(mask).text((x, middle * FINE), letter, 255, face, "lm")
        x += width + spacing * FINE
    return mask


def share(mask):
    return numpy.asarray(mask, float) / 255


def fight(c):
    """Beams, rockets and blasts over the traced scene."""
    def at(x, y):
        return x, y - UP
    # Smoke on the horizon
    for seed, (x, y) in enumerate((at(905, 400), at(775, 384), at(262, 380))):
        for i in range(13):
            own = i / 13
            c.puff(x - 90 * own**1.4, y - 130 * own, 7 + 26 * own, 0.5 - 4 * own, 0.55 * (1 - own), seed * 20 + i, (0.16, 0.11, 0.1))
    # Tracers at the aircraft, and shells that burst around it
    for i in range(7):
        t = i / 7 + 0.05
        a, b = at(432, 424), at(812, 306)
        x, y = a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t + 6 * math.sin(i * 2)
        c.streak((x, y), (x + 30, y - 9.3), 3, (1, 0.75, 0.3), 1)
    for seed, (x, y, size) in enumerate(((742, 262, 13), (700, 330, 10), (905, 240, 11))):
        c.move(-x, -(y - UP))
        blast(c, 0.32 + 0.1 * seed, 80 + seed, size, ring=0, sparks=12)
        c.move(x, y - UP)
    # Rockets with their trails
    for seed, (a, b, high) in enumerate(((at(86, 452), at(600, 236), 60), (at(60, 470), at(275, 262), 60))):
        def place(t):
            return a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t - high * math.sin(t * math.pi * 0.8)
        for i in range(220):
            t = i / 220
            c.puff(*place(t), 11 - 8 * t, -1, 0.05 + 0.2 * t, i, (0.6, 0.46, 0.4), edge=0.9)
        c.streak(place(0.93), place(1), 9, (1, 0.8, 0.4), 0.6, cover=0.9)
        c.glow(*place(1), 26, (1, 0.6, 0.2), 1)
    # The laser
    a, b = at(184, 458), at(690, 512)
    c.streak(a, b, 22, (0.04, 0.35, 0.6), 0.55, taper=0)
    c.streak(a, b, 10, (0.1, 0.65, 0.95), 0.9, taper=0)
    c.streak(a, b, 4, (0.95, 1, 1), 1, cover=1, taper=0)
    c.glow(*a, 70, (0.15, 0.7, 1), 1)
    c.move(-b[0], -b[1])
    blast(c, 0.16, 52, 66, puffs=34, sparks=40, chunks=16)
    c.glow(0, 0, 230, (1, 0.45, 0.12), 0.5)
    c.move(*b)
    # Guns
    for x, y, way in (*((*at(548, 562), 1),), (*at(620, 495), -1), (*at(698, 562), -1), (*at(826, 518), -1)):
        c.glow(x, y, 44, (1, 0.6, 0.2), 0.9)
        for slant in (-0.5, 0, 0.5):
            c.streak((x + way * 34 * math.cos(slant), y + 34 * math.sin(slant)), (x, y), 9, (1, 0.85, 0.45), 0.6, cover=0.9)


@picture("Qor_BetaSprite_SplashScreenAsset", WIDTH, HEIGHT, anchor=(0, 0), fine=2)
def splash(c, t, frame):
    scene = traced("splash", "Battle", WIDTH, HEIGHT, 0, 0, fine=FINE)[0][..., :3]
    scene = numpy.roll(scene, -UP * FINE, 0)
    contrast = scene**1.45 * 1.25  # late light: deep shadows, warm sky
    c.colour[:] = contrast * (1.04, 0.98, 0.98)
    c.alpha[:] = 1
    fight(c)
    around = smooth(110, 260, c.y) * (1 - smooth(560, 665, c.y)) * smooth(0, 190, c.x) * smooth(WIDTH, WIDTH - 190, c.x)
    c.colour *= around[..., None]

    title = lettering("QOR", "Orbitron-Bold.ttf", 150, 232, 34)
    rim = title.filter(ImageFilter.MaxFilter(4 * FINE + 1))
    c.cover(share(rim.filter(ImageFilter.GaussianBlur(16 * FINE))) * 0.75, (0.01, 0.01, 0.02))
    c.shine(share(title.filter(ImageFilter.GaussianBlur(9 * FINE))) * 0.35, (1, 0.45, 0.12))
    c.cover(share(rim), (0.05, 0.035, 0.03))
    down = numpy.clip((c.y - 178) / 108, 0, 1) + 0 * c.x
    metal = numpy.stack([numpy.interp(down, (0, 0.46, 0.5, 0.54, 1), values) for values in
                         ((0.98, 0.72, 0.3, 0.42, 0.95), (0.98, 0.78, 0.34, 0.4, 0.78), (1, 0.86, 0.42, 0.42, 0.6))], -1)
    c.cover(share(title), metal)
    c.cover(share(lettering("BUILD    DEFEND    ATTACK", "Orbitron-Bold.ttf", 17, 322, 5)), (1, 0.95, 0.88))
    c.cover(share(lettering("Loading...", "Orbitron-Regular.ttf", 14, 740, 3)), (0.5, 0.58, 0.64))
    c.cover(numpy.clip(1 - numpy.abs(c.y - 712), 0, 1) * smooth(380, 60, numpy.abs(c.x - WIDTH / 2)) * 0.7, (0.85, 0.5, 0.2))
