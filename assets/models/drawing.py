"""Traces a model and turns the samples into the pixels of a sheet."""
import os
import subprocess
import sys

import numpy

sys.path.append(os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "effects"))

import povray  # noqa: E402
from canvas import DENSITY, around, image  # noqa: E402, F401 (for those who draw)
from povray import ASSETS, BODY, SHADOW, SKIN  # noqa: E402

SHEETS = os.path.join(ASSETS, "sheets")
FINE = 3  # samples across a pixel of the sheet
SKIN_GREY = 64  # the tint turns this into clean player colours
SKIN_ALPHA = 0.9  # lets a little of the light on the metal through


def trace(model, thing, size, ground, *how, **more):
    """One premultiplied picture for each frame. `how` and `more` are what povray.trace takes."""
    return [povray.shrink(frame, FINE) for frame in povray.trace(model, thing, size, ground, DENSITY * FINE, *how, **more)]


def crisp(picture):
    return numpy.clip(picture[..., :3] + 0.35 * (picture[..., :3] - around(picture)[..., :3]), 0, picture[..., 3:])


def finish(picture, look):
    """From premultiplied samples to the pixels of a sheet."""
    alpha = picture[..., 3:]
    if look == SHADOW:
        return numpy.concatenate((alpha * 0,) * 3 + (alpha,), 2)
    if look == SKIN:
        panel = picture[..., :1]
        return numpy.concatenate((panel * 0 + SKIN_GREY / 255,) * 3 + (panel * SKIN_ALPHA,), 2)
    rim = numpy.clip(around(alpha) * 1.3 - alpha, 0, 1) * 0.6  # a thin dark rim parts it from any ground
    full = alpha + rim * (1 - alpha)
    return numpy.concatenate((crisp(picture) / numpy.maximum(full, 1e-6), full), 2)


def save(sheet, name):
    path = os.path.join(SHEETS, name)
    sheet.save(path)
    subprocess.run(["optipng", "-quiet", "-o2", path], check=True)
    print(name, flush=True)
