"""Renders parts of the console with POV-Ray. Caches them in build/console until their source changes."""
import hashlib
import os
import sys

import numpy
from PIL import Image

HERE = os.path.dirname(os.path.abspath(__file__))
sys.path.append(os.path.join(HERE, "..", "effects"))
import povray
from canvas import DENSITY, neighbour_mean
from povray import ASSETS

WORK = os.path.join(ASSETS, "..", "build", "console")
SUPERSAMPLING = 3  # samples per pixel of the picture, in each direction
BUTTONS, PANEL, BOARDS = ("console.inc", "buttons.inc"), ("console.inc", "panel.inc"), ("console.inc", "boards.inc")
DECK = ("console.inc", "panel.inc", "deck.inc")
os.makedirs(WORK, exist_ok=True)


def scene(macro, width, height, zoom=1, tilt=1, ground=(0, 0), more="", files=BOARDS, turn=0, panel="<0.022,0.058,0.46>", render_pass=0, stage=True):
    text = "#version 3.7;\n#declare W=%d; #declare H=%d; #declare GX=%g; #declare GY=%g; #declare Zoom=%g; #declare Tilt=%g;\n" % (
        round(width * zoom), round(height * zoom), ground[0] * zoom, ground[1] * zoom, zoom, tilt)
    text += "#declare Pass=%d; #declare Fall=1; #declare Frame=1; #declare Time=0; #declare Turn=%g; #declare PanelColour=%s;\n" % (render_pass, turn, panel)
    text += '#include "stage.inc"\n#include "parts.inc"\n#include "hull.inc"\n' if stage else "global_settings { assumed_gamma 1.0 }\n"
    for file in files:
        with open(os.path.join(HERE, file)) as part:
            text += part.read()
    return text + more + "\n" + ("Show(%s)" if stage else "object { %s }") % macro + "\n"


def traced(macro, width, height, zoom=1, supersampling=SUPERSAMPLING, **how):
    """Renders a part, or returns it from the cache. Width and height are in pixels of the layout. `how`: options of scene()."""
    text = scene(macro, width, height, zoom, **how)
    w, h = round(width * zoom) * DENSITY, round(height * zoom) * DENSITY
    cached = os.path.join(WORK, hashlib.md5((text + str(supersampling)).encode()).hexdigest()[:16] + ".png")
    if not os.path.exists(cached):
        small = povray.downsample(povray.run(text, w * supersampling, h * supersampling)[0], supersampling)
        rgb = numpy.clip(small[..., :3] + 0.3 * (small - neighbour_mean(small))[..., :3], 0, small[..., 3:]) / numpy.maximum(small[..., 3:], 1e-6)
        temporary = "%s.%d.png" % (cached, os.getpid())  # other processes may render the same part
        Image.fromarray((numpy.concatenate((rgb, small[..., 3:]), 2) * 255 + 0.5).astype("uint8"), "RGBA").save(temporary)
        os.replace(temporary, cached)
    return Image.open(cached).convert("RGBA")
