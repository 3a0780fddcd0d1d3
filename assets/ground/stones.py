"""Rocks, plates and small things, coloured for each palette from the same grey models."""
import functools

import numpy

from canvas import DENSITY, Canvas, image, smooth
from povray import BODY, SKIN
from solid import traced

CORNER = (-17.5, -17.5)  # of a cell, from its middle
ROCKS = ["Rock%d" % i for i in range(1, 6)]
# Frame and the point on the ground: the middle of a cell for rocks.
ROCK = (65, 62, 32.5, 36.5)
MESA = (63, 62, 31.5, 33)
SMALL = (44, 36, 22, 26)


@functools.cache
def model(macro, frame):
    grey = traced("nature", macro, *frame, BODY)[0]
    upward = traced("nature", macro, *frame, SKIN)[0]
    return grey, upward


OWN_COLOURS = ("Log", "Stump", "Bones", "Cactus", "Scrap", "Pylon")


def coloured(macro, frame, stone, cover=None, share=0.0):
    """A canvas with the model in a palette's colours; `share` of it is covered from above."""
    canvas = Canvas(*frame)
    grey, upward = model(macro, frame)
    if macro in OWN_COLOURS:
        canvas.cover(grey[..., 3], grey[..., :3])
        return canvas
    light = grey[..., :3].mean(2, keepdims=True) / 0.5
    colour = light * numpy.array(stone) / 255
    if cover:
        up = upward[..., 0]
        # Linear light is stored brightened: 1 is level, 0.5 already steep.
        lies = smooth(1 - share, 1 - share * 0.6, up)[..., None]
        colour = colour * (1 - lies) + 0.82 * light**0.7 * numpy.array(cover) / 255 * lies
    canvas.cover(grey[..., 3], numpy.clip(colour, 0, 1))
    return canvas


def mesa(stone, cover):
    """High ground with a paved top."""
    canvas = coloured("Mesa", MESA, stone, *cover)
    own = model("Pavement", MESA)[0]
    canvas.cover(own[..., 3], own[..., :3])
    return canvas


def tuft(seed, colour):
    """A fan of grass, larger than those of the ground."""
    canvas = Canvas(26, 22, 13, 17)
    random = numpy.random.default_rng(seed)
    for lean in sorted(random.uniform(-1, 1, 11), key=abs, reverse=True):
        long = random.uniform(6, 11) * (1 - 0.3 * abs(lean))
        base = lean * 2.5
        shade = numpy.array(colour) / 255 * (1 + 0.3 * lean) * random.uniform(0.8, 1.15)
        knee = (base + lean * 2.5, -long * 0.6)
        canvas.streak(knee, (base, 0), 1.7, shade * 0.62, 0, cover=1, taper=0.3)
        canvas.streak((base + lean * 6.5, -long), knee, 1.4, shade, 0, cover=1, taper=0.7)
    return canvas


def cut(canvas, corner):
    """The picture without its empty edges, and where `corner`, counted from the anchor, lies in it, in pixels of the battlefield."""
    picture = image(canvas.pixels())
    left, top, right, bottom = picture.getbbox()
    left, top, right, bottom = left // DENSITY, top // DENSITY, -(-right // DENSITY), -(-bottom // DENSITY)
    picture = picture.crop((left * DENSITY, top * DENSITY, right * DENSITY, bottom * DENSITY))
    return picture, (round(corner[0] - canvas.left) - left, round(corner[1] - canvas.top) - top)
