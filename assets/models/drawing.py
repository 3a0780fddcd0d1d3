"""Traces a model and turns the samples into the pixels of a sheet."""
import os
import subprocess
import tempfile

import numpy
from PIL import Image

from pictures import BODY, SHADOW, SKIN

HERE = os.path.dirname(os.path.abspath(__file__))
SHEETS = os.path.join(HERE, "..", "sheets")
DENSITY = 2  # pixels of a sheet across one of the battlefield
FINE = 3  # samples across a pixel of the sheet
SKIN_GREY = 64  # the tint turns this into clean player colours
SKIN_ALPHA = 0.9  # lets a little of the light on the metal through


def trace(model, thing, size, ground, look=BODY, count=1, turning=False, zoom=1, tilt=0.85, heading=0,
          panel=(0.5, 0.505, 0.51), fall=1):
    """Runs POV-Ray; answers one premultiplied picture for each frame."""
    with tempfile.TemporaryDirectory() as folder:
        scene = os.path.join(folder, "scene.pov")
        given = {"W": size[0], "H": size[1], "GX": ground[0], "GY": ground[1], "Zoom": zoom, "Tilt": tilt,
                 "Pass": look, "Fall": fall, "PanelColour": "<%g,%g,%g>" % panel, "Time": "clock",
                 "Frame": "frame_number", "Turn": "%g+%d*clock" % (heading, 360 if turning else 0)}
        with open(scene, "w") as out:
            out.write("#version 3.7;\n")
            out.writelines("#declare %s = %s;\n" % item for item in given.items())
            out.write('#include "stage.inc"\n#include "parts.inc"\n#include "%s.inc"\nShow(%s)\n' % (model, thing))
        run = subprocess.run(["povray", "+I" + scene, "+O" + os.path.join(folder, "f"), "+L" + HERE, "+UA", "-A", "-D",
                              "+W%d" % (size[0] * DENSITY * FINE), "+H%d" % (size[1] * DENSITY * FINE), "+WT1", "+FN8", "+KFI1",
                              "+KFF%d" % count, "+KC"], capture_output=True, text=True)
        if run.returncode:
            said = run.stdout + run.stderr
            raise RuntimeError("%s: %s" % (thing, said[max(0, said.find("Parse Error") - 60):][:400]))
        files = sorted(name for name in os.listdir(folder) if name.endswith(".png"))
        return [shrink(Image.open(os.path.join(folder, name))) for name in files]


def shrink(picture):
    """Averages the samples of each pixel, weighted by alpha."""
    samples = numpy.asarray(picture.convert("RGBA"), float) / 255
    samples[..., :3] *= samples[..., 3:]
    height, width = samples.shape[0] // FINE, samples.shape[1] // FINE
    return samples.reshape(height, FINE, width, FINE, 4).mean((1, 3))


def around(picture):
    """Mean of the four places that lie one pixel of the battlefield away."""
    d = DENSITY
    edge = numpy.pad(picture, ((d, d), (d, d), (0, 0)), "edge")
    return (edge[:-2 * d, d:-d] + edge[2 * d:, d:-d] + edge[d:-d, :-2 * d] + edge[d:-d, 2 * d:]) / 4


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


def image(pixels):
    pixels = numpy.where(pixels[..., 3:] < 1 / 255, 0, pixels)
    return Image.fromarray((numpy.clip(pixels, 0, 1) * 255 + 0.5).astype("uint8"), "RGBA")


def save(sheet, name):
    path = os.path.join(SHEETS, name)
    sheet.save(path)
    subprocess.run(["optipng", "-quiet", "-o2", path], check=True)
    print(name, flush=True)
