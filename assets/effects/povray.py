"""Runs the ray tracer POV-Ray, which renders all 3D models: units, buildings, rocks and the console."""
import os
import subprocess
import tempfile

import numpy
from PIL import Image

ASSETS = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..")
# Render passes: the model itself, only the areas in the player's colour, or its shadow.
BODY, SKIN, SHADOW = 0, 1, 2


def run(scene, width, height, count=1):
    """Renders a scene in POV-Ray's language. Returns its frames as arrays of RGBA values from 0 to 1, not premultiplied."""
    with tempfile.TemporaryDirectory() as folder:
        with open(folder + "/scene.pov", "w") as out:
            out.write(scene)
        done = subprocess.run(["povray", "+I" + folder + "/scene.pov", "+O" + folder + "/f", "+UA", "-A", "-D", "+WT1", "+FN8", "+KC",
                               "+W%d" % width, "+H%d" % height, "+KFI1", "+KFF%d" % count]
                              + ["+L" + os.path.join(ASSETS, place) for place in ("models", "effects", "ground")],
                              capture_output=True, text=True)
        if done.returncode:
            output = done.stdout + done.stderr
            raise RuntimeError("%s: %s" % (scene.splitlines()[-1], output[max(0, output.find("Parse Error") - 60):][:400]))
        files = sorted(name for name in os.listdir(folder) if name.endswith(".png"))
        return [numpy.asarray(Image.open(os.path.join(folder, name)).convert("RGBA"), float) / 255 for name in files]


def trace(model, macro, size, ground, supersampling, render_pass=BODY, count=1, turning=False, zoom=1, tilt=0.85, heading=0,
          panel=(0.5, 0.505, 0.51), shadow_length=1):
    """Renders the frames of a model. `macro` calls the model's macro. `size` is in pixels of the battlefield, each of which
    gets supersampling x supersampling samples. `ground` is the model's ground point in the frame."""
    declarations = {"W": size[0], "H": size[1], "GX": ground[0], "GY": ground[1], "Zoom": zoom, "Tilt": tilt, "Pass": render_pass, "Fall": shadow_length,
             "PanelColour": "<%g,%g,%g>" % panel, "Time": "clock", "Frame": "frame_number",
             "Turn": "%g+%d*clock" % (heading, 360 if turning else 0)}
    scene = "#version 3.7;\n" + "".join("#declare %s = %s;\n" % item for item in declarations.items())
    scene += '#include "stage.inc"\n#include "parts.inc"\n#include "%s.inc"\nShow(%s)\n' % (model, macro)
    return run(scene, size[0] * supersampling, size[1] * supersampling, count)


def downsample(samples, supersampling):
    """Averages the samples of each pixel, weighted by alpha. Returns premultiplied colours. Overwrites `samples`."""
    samples[..., :3] *= samples[..., 3:]
    height, width = samples.shape[0] // supersampling, samples.shape[1] // supersampling
    return samples.reshape(height, supersampling, width, supersampling, 4).mean((1, 3))
