"""Objects on the maps: harvest plants, the walls between the sides, and dust."""
import math

from canvas import FLAT
from register import picture
from solid import place_model

GOLD = (1, 0.8, 0.3)


def glint(c, x, y, bright):
    """Draws a small star of light."""
    if bright > 0.02:
        for dx, dy in ((5, 0), (-5, 0), (0, 5), (0, -5)):
            c.streak((x + dx * bright, y + dy * bright), (x, y), 1.6, (1, 0.97, 0.8), 0.3 * bright, opacity=bright)
        c.glow(x, y, 5, GOLD, 0.8 * bright)


@picture("Effect_Economic_Resorces", 51, 51, 24, anchor=(27, 20.4))
def vein(c, t, frame):
    c.glow(0, 2, 21, (0.9, 0.45, 0.05), 0.28 + 0.1 * math.cos(t * math.tau), flat=FLAT, power=1.2)
    place_model(c, "economy", "Vein", shade=0.55)
    for i, (x, y) in enumerate(((1, -11), (-7, -5), (9, -6), (5, 4), (-8, 5))):
        age = (t * 1 + i * 0.41) % 1
        glint(c, x, y, math.sin(math.pi * age / 0.3) if age < 0.3 else 0)


@picture("Effect_Economic_place", 35, 35, 24)
def place(c, t, frame):
    place_model(c, "economy", "Place", shade=0.5)
    c.glow(0, 0, 13, (1, 0.6, 0.1), 0.35 - 0.3 * math.cos(t * math.tau), flat=FLAT, power=1.1)


picture("Effect_Map_Separator", 234, 560, anchor=(117, 0))(lambda c, t, frame: place_model(c, "borders", "Middle", shade=0.45, soft=1.5))
picture("Effect_Map_Separator_Left", 116, 560, anchor=(14, 0))(lambda c, t, frame: place_model(c, "borders", "LeftEdge", shade=0.45, soft=1.5))
picture("Effect_Map_Separator_Right", 116, 560, anchor=(103, 0))(lambda c, t, frame: place_model(c, "borders", "RightEdge", shade=0.45, soft=1.5))


@picture("Effect_MapSeparator_Dioda", 17, 17, 80)
def border_lamp(c, t, frame):
    """Glows faintly and flashes twice in each loop."""
    flash = math.exp(-((t - 0.15) / 0.06)**2) + 0.6 * math.exp(-((t - 0.35) / 0.06)**2)
    c.glow(0, 0, 8.4, (1, 0.25, 0.08), 0.25 + flash, power=1.4)
    c.disc(0, 0, 2.2 + 0.6 * flash, (1, 0.35 + 0.6 * flash, 0.15 + 0.7 * flash), soft=1)


# Dust particles in the air: size in pixels, and the variants of each size.
SPECKS = {1: ("01", "02", "03"), 2: ("02", "03"), 3: ("01", "02", "04", "05", "06"), 4: ("01", "02", "04", "05", "06")}


def speck(size, kind):
    @picture("lev_%dpx%s" % (size, kind), size, size)
    def mote(c, t, frame):
        bright = 0.3 + 0.09 * int(kind)
        colour = (1, 0.97 - 0.03 * int(kind), 0.86 - 0.05 * int(kind))
        c.disc(0.1 * size * (int(kind) % 2), 0, size * 0.42, colour, bright / size**0.4, flat=0.7 + 0.1 * (int(kind) % 4), soft=size * 0.6)


for size, kinds in SPECKS.items():
    for kind in kinds:
        speck(size, kind)
