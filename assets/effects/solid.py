"""Puts 3D models with their shadows on a canvas. They have the same light and camera as the units."""
import functools

import numpy
from PIL import Image, ImageFilter

import povray
from canvas import DENSITY
from povray import BODY, SHADOW


@functools.cache
def render_model(model, macro, width, height, x, y, render_pass=BODY, count=1, turning=False, supersampling=3 * DENSITY, panel=(0.5, 0.505, 0.51)):
    """Returns the frames of a model whose ground point lies at x, y."""
    return povray.trace(model, macro + "()", (width, height), (x, y), supersampling, render_pass, count, turning, panel=panel)


def blurred(alpha, radius):
    grey = Image.fromarray((alpha * 255).astype("uint8"))
    return numpy.asarray(grey.filter(ImageFilter.GaussianBlur(radius)), float) / 255


def place_model(c, model, macro, frame=1, count=1, shade=0.5, soft=1.0, turning=False, **more):
    """Draws a model with its ground point at the canvas's anchor. `shade` is the opacity of its shadow: a number, or an array
    with a value for each sample. `soft` is the shadow's blur."""
    size = c.alpha.shape[1] // c.supersampling, c.alpha.shape[0] // c.supersampling, -c.left, -c.top
    if numpy.any(shade):
        dark = render_model(model, macro, *size, SHADOW, count, turning, c.supersampling, **more)[frame - 1]
        c.paint(blurred(dark[..., 3], soft * c.supersampling) * shade, (0, 0, 0))
    body = render_model(model, macro, *size, BODY, count, turning, c.supersampling, **more)[frame - 1]
    c.paint(body[..., 3], body[..., :3])
