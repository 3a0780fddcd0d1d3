"""Solid things: small 3D models on the same stage as the units, with their shadows."""
import functools

import numpy
from PIL import Image, ImageFilter

import povray
from canvas import DENSITY
from povray import BODY, SHADOW


@functools.cache
def traced(model, thing, width, height, x, y, look=BODY, count=1, turning=False, fine=3 * DENSITY, panel=(0.5, 0.505, 0.51)):
    """The frames of a model whose ground point lies at x, y."""
    return povray.trace(model, thing + "()", (width, height), (x, y), fine, look, count, turning, panel=panel)


def blurred(alpha, radius):
    grey = Image.fromarray((alpha * 255).astype("uint8"))
    return numpy.asarray(grey.filter(ImageFilter.GaussianBlur(radius)), float) / 255


def stand(c, model, thing, frame=1, count=1, shade=0.5, soft=1.0, turning=False, **more):
    """Puts a model with its ground point on the canvas's anchor. `shade` is how dark its shadow is, maybe for each pixel."""
    size = c.alpha.shape[1] // c.fine, c.alpha.shape[0] // c.fine, -c.left, -c.top
    if numpy.any(shade):
        dark = traced(model, thing, *size, SHADOW, count, turning, c.fine, **more)[frame - 1]
        c.cover(blurred(dark[..., 3], soft * c.fine) * shade, (0, 0, 0))
    body = traced(model, thing, *size, BODY, count, turning, c.fine, **more)[frame - 1]
    c.cover(body[..., 3], body[..., :3])
