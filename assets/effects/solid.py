"""Solid things: small 3D models on the same stage as the units, with their shadows."""
import functools
import os
import sys
import tempfile
from importlib.machinery import SourceFileLoader
from importlib.util import module_from_spec, spec_from_loader

import numpy
from PIL import Image, ImageFilter

HERE = os.path.dirname(os.path.abspath(__file__))
MODELS = os.path.join(HERE, "..", "models")
BODY, SKIN, SHADOW = 0, 1, 2


@functools.cache
def stage():
    """The renderer of the units' models."""
    sys.path.append(MODELS)
    loader = SourceFileLoader("models_render", os.path.join(MODELS, "render"))
    module = module_from_spec(spec_from_loader(loader.name, loader))
    loader.exec_module(module)
    return module


@functools.cache
def traced(model, macro, width, height, x, y, look=BODY, count=1, turning=False, fine=5, **more):
    """The frames of a model, `fine` times too large, straight alpha."""
    with tempfile.TemporaryDirectory() as folder:
        return stage().trace(folder, "../effects/" + model, macro, width, height, x, y, look, count, turning, fine=fine, **more)


def blurred(alpha, radius):
    grey = Image.fromarray((alpha * 255).astype("uint8"))
    return numpy.asarray(grey.filter(ImageFilter.GaussianBlur(radius)), float) / 255


def stand(c, model, macro, frame=1, count=1, shade=0.5, soft=1.0, turning=False, **more):
    """Puts a model with its ground point on the canvas's anchor."""
    size = c.alpha.shape[1] // c.fine, c.alpha.shape[0] // c.fine, -c.left, -c.top
    if shade:
        dark = traced(model, macro, *size, SHADOW, count, turning, c.fine, **more)[frame - 1]
        c.cover(blurred(dark[..., 3], soft * c.fine) * shade, (0, 0, 0))
    body = traced(model, macro, *size, BODY, count, turning, c.fine, **more)[frame - 1]
    c.cover(body[..., 3], body[..., :3])
