"""Traces parts of the console. What was traced is kept in build/console for as long as its sources stay the same."""
import hashlib
import os
import sys

import numpy
from PIL import Image

HERE = os.path.dirname(os.path.abspath(__file__))
sys.path.append(os.path.join(HERE, "..", "effects"))
import povray
from canvas import DENSITY, around
from povray import ASSETS

WORK = os.path.join(ASSETS, "..", "build", "console")
FINE = 3  # samples across a pixel of the picture
KEYS, PANEL, BOARDS = ("console.inc", "keys.inc"), ("console.inc", "panel.inc"), ("console.inc", "boards.inc")
DECK = ("console.inc", "panel.inc", "deck.inc")
os.makedirs(WORK, exist_ok=True)


def scene(thing, width, height, zoom=1, tilt=1, ground=(0, 0), more="", files=BOARDS, turn=0, panel="<0.022,0.058,0.46>", look=0, stage=True):
    text = "#version 3.7;\n#declare W=%d; #declare H=%d; #declare GX=%g; #declare GY=%g; #declare Zoom=%g; #declare Tilt=%g;\n" % (
        round(width * zoom), round(height * zoom), ground[0] * zoom, ground[1] * zoom, zoom, tilt)
    text += "#declare Pass=%d; #declare Fall=1; #declare Frame=1; #declare Time=0; #declare Turn=%g; #declare PanelColour=%s;\n" % (look, turn, panel)
    text += '#include "stage.inc"\n#include "parts.inc"\n#include "hull.inc"\n' if stage else "global_settings { assumed_gamma 1.0 }\n"
    for file in files:
        with open(os.path.join(HERE, file)) as part:
            text += part.read()
    return text + more + "\n" + ("Show(%s)" if stage else "object { %s }") % thing + "\n"


def traced(thing, width, height, zoom=1, fine=FINE, **how):
    """A part that covers width by height of the layout. `how` is what scene() takes."""
    text = scene(thing, width, height, zoom, **how)
    w, h = round(width * zoom) * DENSITY, round(height * zoom) * DENSITY
    kept = os.path.join(WORK, hashlib.md5((text + str(fine)).encode()).hexdigest()[:16] + ".png")
    if not os.path.exists(kept):
        small = povray.shrink(povray.run(text, w * fine, h * fine)[0], fine)
        rgb = numpy.clip(small[..., :3] + 0.3 * (small - around(small))[..., :3], 0, small[..., 3:]) / numpy.maximum(small[..., 3:], 1e-6)
        done = "%s.%d.png" % (kept, os.getpid())  # others may trace the same
        Image.fromarray((numpy.concatenate((rgb, small[..., 3:]), 2) * 255 + 0.5).astype("uint8"), "RGBA").save(done)
        os.replace(done, kept)
    return Image.open(kept).convert("RGBA")
