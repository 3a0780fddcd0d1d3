"""Renders a model with POV-Ray and converts the samples to the pixels of a picture file."""
import os
import subprocess
import sys

import numpy

sys.path.append(os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "effects"))

import povray  # noqa: E402
from canvas import DENSITY, neighbour_mean, image  # noqa: E402, F401 (imported by other scripts)
from povray import ASSETS, BODY, SHADOW, SKIN  # noqa: E402

SHEETS = os.path.join(ASSETS, "sheets")
SUPERSAMPLING = 3  # samples per pixel of the file, in each direction
SKIN_GREY = 64  # the game adds the player's colour to this grey
SKIN_ALPHA = 0.9  # below 1, so that the shading of the metal below stays visible


def trace(model, macro, size, ground, *arguments, **options):
    """One premultiplied picture for each frame. `how` and `more` are what povray.trace takes."""
    return [povray.downsample(frame, SUPERSAMPLING) for frame in povray.trace(model, macro, size, ground, DENSITY * SUPERSAMPLING, *arguments, **options)]


def sharpened(picture):
    return numpy.clip(picture[..., :3] + 0.35 * (picture[..., :3] - neighbour_mean(picture)[..., :3]), 0, picture[..., 3:])


def finish(picture, render_pass):
    """Converts a premultiplied frame to the pixels of the picture file, depending on the render pass."""
    alpha = picture[..., 3:]
    if render_pass == SHADOW:
        return numpy.concatenate((alpha * 0,) * 3 + (alpha,), 2)
    if render_pass == SKIN:
        panel = picture[..., :1]
        return numpy.concatenate((panel * 0 + SKIN_GREY / 255,) * 3 + (panel * SKIN_ALPHA,), 2)
    rim = numpy.clip(neighbour_mean(alpha) * 1.3 - alpha, 0, 1) * 0.6  # a thin dark outline, which is visible on any ground
    full = alpha + rim * (1 - alpha)
    return numpy.concatenate((sharpened(picture) / numpy.maximum(full, 1e-6), full), 2)


def save(sheet, name):
    path = os.path.join(SHEETS, name)
    sheet.save(path)
    subprocess.run(["optipng", "-quiet", "-o2", path], check=True)
    print(name, flush=True)
