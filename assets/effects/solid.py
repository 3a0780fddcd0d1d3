"""Solid things: small 3D models on the same stage as the units, with their shadows."""
import functools
import os
import subprocess
import tempfile

import numpy
from PIL import Image, ImageFilter

from canvas import DENSITY

ASSETS = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..")
BODY, SKIN, SHADOW = 0, 1, 2


@functools.cache
def traced(model, thing, width, height, x, y, look=BODY, count=1, turning=False, fine=3 * DENSITY, panel=(0.5, 0.505, 0.51)):
    """The frames of a model with `fine` samples across a pixel of the battlefield, straight alpha. Its ground point lies at x, y."""
    given = {"W": width, "H": height, "GX": x, "GY": y, "Zoom": 1, "Tilt": 0.85, "Pass": look, "Fall": 1, "Time": "clock",
             "Frame": "frame_number", "Turn": "360*clock" if turning else 0, "PanelColour": "<%g,%g,%g>" % panel}
    with tempfile.TemporaryDirectory() as folder:
        scene = os.path.join(folder, "scene.pov")
        with open(scene, "w") as out:
            out.write("#version 3.7;\n")
            out.writelines("#declare %s = %s;\n" % item for item in given.items())
            out.write('#include "stage.inc"\n#include "parts.inc"\n#include "%s.inc"\nShow(%s())\n' % (model, thing))
        run = subprocess.run(["povray", "+I" + scene, "+O" + os.path.join(folder, "f"), "+UA", "-A", "-D", "+WT1", "+FN8", "+KC",
                              "+W%d" % (width * fine), "+H%d" % (height * fine), "+KFI1", "+KFF%d" % count]
                             + ["+L" + os.path.join(ASSETS, place) for place in ("models", "effects", "ground")],
                             capture_output=True, text=True)
        if run.returncode:
            said = run.stdout + run.stderr
            raise RuntimeError("%s: %s" % (thing, said[max(0, said.find("Parse Error") - 60):][:400]))
        files = sorted(name for name in os.listdir(folder) if name.endswith(".png"))
        return [numpy.asarray(Image.open(os.path.join(folder, name)).convert("RGBA"), float) / 255 for name in files]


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
