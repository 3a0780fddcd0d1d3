"""Runs POV-Ray, for whatever is modelled: units, buildings, rocks, the console."""
import os
import subprocess
import tempfile

import numpy
from PIL import Image

ASSETS = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..")
BODY, SKIN, SHADOW = 0, 1, 2  # what is to be seen of a model


def run(scene, width, height, count=1):
    """The frames of a scene, so many samples wide and high, with straight alpha."""
    with tempfile.TemporaryDirectory() as folder:
        with open(folder + "/scene.pov", "w") as out:
            out.write(scene)
        done = subprocess.run(["povray", "+I" + folder + "/scene.pov", "+O" + folder + "/f", "+UA", "-A", "-D", "+WT1", "+FN8", "+KC",
                               "+W%d" % width, "+H%d" % height, "+KFI1", "+KFF%d" % count]
                              + ["+L" + os.path.join(ASSETS, place) for place in ("models", "effects", "ground")],
                              capture_output=True, text=True)
        if done.returncode:
            said = done.stdout + done.stderr
            raise RuntimeError("%s: %s" % (scene.splitlines()[-1], said[max(0, said.find("Parse Error") - 60):][:400]))
        files = sorted(name for name in os.listdir(folder) if name.endswith(".png"))
        return [numpy.asarray(Image.open(os.path.join(folder, name)).convert("RGBA"), float) / 255 for name in files]


def trace(model, thing, size, ground, fine, look=BODY, count=1, turning=False, zoom=1, tilt=0.85, heading=0,
          panel=(0.5, 0.505, 0.51), fall=1):
    """The frames of a model with `fine` samples across a pixel of the battlefield."""
    given = {"W": size[0], "H": size[1], "GX": ground[0], "GY": ground[1], "Zoom": zoom, "Tilt": tilt, "Pass": look, "Fall": fall,
             "PanelColour": "<%g,%g,%g>" % panel, "Time": "clock", "Frame": "frame_number",
             "Turn": "%g+%d*clock" % (heading, 360 if turning else 0)}
    scene = "#version 3.7;\n" + "".join("#declare %s = %s;\n" % item for item in given.items())
    scene += '#include "stage.inc"\n#include "parts.inc"\n#include "%s.inc"\nShow(%s)\n' % (model, thing)
    return run(scene, size[0] * fine, size[1] * fine, count)


def shrink(samples, fine):
    """Averages the samples of each pixel, weighted by alpha. It uses them up, and answers premultiplied colours."""
    samples[..., :3] *= samples[..., 3:]
    height, width = samples.shape[0] // fine, samples.shape[1] // fine
    return samples.reshape(height, fine, width, fine, 4).mean((1, 3))
