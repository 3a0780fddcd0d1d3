"""Rocks, plates and small objects on the ground. The same grey models are coloured for each palette."""
import functools

import numpy

from canvas import DENSITY, Canvas, image, smoothstep
from povray import BODY, SKIN
from solid import render_model

CORNER = (-17.5, -17.5)  # the top left corner of a cell, relative to its centre
ROCKS = ["Rock%d" % i for i in range(1, 6)]
# Frames: width, height, x and y of the ground point. For rocks and plates that is the centre of a cell.
ROCK = (65, 62, 32.5, 36.5)
MESA = (63, 62, 31.5, 33)
SMALL = (44, 36, 22, 26)


@functools.cache
def model(macro, frame):
    grey = render_model("nature", macro, *frame, BODY)[0]
    upward = render_model("nature", macro, *frame, SKIN)[0]
    return grey, upward


OWN_COLOURS = ("Log", "Stump", "Bones", "Cactus", "Scrap", "Pylon")


def coloured(macro, frame, stone, cover=None, share=0.0):
    """Returns a canvas with a model in a palette's colours. `cover` is the colour of the grass, sand or snow on it, `share` how
    much of the surface it covers."""
    canvas = Canvas(*frame)
    grey, upward = model(macro, frame)
    if macro in OWN_COLOURS:
        canvas.paint(grey[..., 3], grey[..., :3])
        return canvas
    light = grey[..., :3].mean(2, keepdims=True) / 0.5
    colour = light * numpy.array(stone) / 255
    if cover:
        up = upward[..., 0]
        # `up` tells how far the surface faces up: 1 is horizontal, 0.5 already steep.
        covered = smoothstep(1 - share, 1 - share * 0.6, up)[..., None]
        colour = colour * (1 - covered) + 0.82 * light**0.7 * numpy.array(cover) / 255 * covered
    canvas.paint(grey[..., 3], numpy.clip(colour, 0, 1))
    return canvas


def plate(stone, cover):
    """A plate: raised ground with a paved top."""
    canvas = coloured("Mesa", MESA, stone, *cover)
    pavement = model("Pavement", MESA)[0]
    canvas.paint(pavement[..., 3], pavement[..., :3])
    return canvas


def tuft(seed, colour):
    """A tuft of grass, larger than those in the textures."""
    canvas = Canvas(26, 22, 13, 17)
    random = numpy.random.default_rng(seed)
    for lean in sorted(random.uniform(-1, 1, 11), key=abs, reverse=True):
        long = random.uniform(6, 11) * (1 - 0.3 * abs(lean))
        base = lean * 2.5
        shade = numpy.array(colour) / 255 * (1 + 0.3 * lean) * random.uniform(0.8, 1.15)
        knee = (base + lean * 2.5, -long * 0.6)
        canvas.streak(knee, (base, 0), 1.7, shade * 0.62, 0, opacity=1, taper=0.3)
        canvas.streak((base + lean * 6.5, -long), knee, 1.4, shade, 0, opacity=1, taper=0.7)
    return canvas


def cropped(canvas, corner):
    """Cuts off the transparent edges. Returns the picture and the position of `corner` in it, in pixels of the battlefield."""
    picture = image(canvas.pixels())
    left, top, right, bottom = picture.getbbox()
    left, top, right, bottom = left // DENSITY, top // DENSITY, -(-right // DENSITY), -(-bottom // DENSITY)
    picture = picture.crop((left * DENSITY, top * DENSITY, right * DENSITY, bottom * DENSITY))
    return picture, (round(corner[0] - canvas.left) - left, round(corner[1] - canvas.top) - top)
