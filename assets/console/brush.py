"""Functions that draw on rendered parts: signs, text, gauges and light. Positions and sizes are in pixels of the layout."""
import functools
import io
import os
import subprocess

import numpy
from PIL import Image, ImageDraw, ImageFilter, ImageFont

from tracing import ASSETS, DENSITY, HERE, BUTTONS, traced

CYAN, GREEN, YELLOW, RED, ICE = "#4fe0ff", "#57b64e", "#ffd75a", "#fc6355", "#8dd2fb"
COIN = "#f08a10", "#ffc860", "#a85400"  # front, lit side and shaded side
WHITE = "#e8eefc"
TITLE, READ, PLAIN = "Orbitron-Bold.ttf", "DejaVuSans-Bold.ttf", "DejaVuSans.ttf"
READY, HOVERED, PRESSED, SELECTED, LOCKED = range(5)  # states of a button


def to_pixels(*lengths):
    """Converts pixels of the layout to pixels of the picture."""
    return tuple(round(length * DENSITY) for length in lengths)


def blank(w, h, colour=(0, 0, 0, 0)):
    return Image.new("RGBA", to_pixels(w, h), colour)


def cut(picture, x, y, w, h):
    return picture.crop(to_pixels(x, y, x + w, y + h))


def put(picture, part, x=0, y=0):
    picture.alpha_composite(part, to_pixels(round(x), round(y)))
    return picture


def centred(picture, part):
    """Returns the x and y at which `part` lies in the centre of the picture."""
    return (picture.width - part.width) // 2 // DENSITY, (picture.height - part.height) // 2 // DENSITY


def blurred(picture, radius):
    return picture.filter(ImageFilter.GaussianBlur(radius * DENSITY))


def dilated(mask, strength):
    return mask.filter(ImageFilter.MaxFilter(2 * round(strength * DENSITY) + 1))


def fill(picture, x, y, w, h, colour):
    """Fills a rectangle. Replaces the old pixels, including their alpha."""
    left, top, right, bottom = to_pixels(x, y, x + w, y + h)
    ImageDraw.Draw(picture).rectangle((left, top, right - 1, bottom - 1), colour)


def outline(picture, x, y, w, h, colour, thick=1):
    left, top, right, bottom = to_pixels(x, y, x + w, y + h)
    ImageDraw.Draw(picture).rectangle((left, top, right - 1, bottom - 1), None, colour, thick * DENSITY)


def write(picture, x, y, words, colour, font, size, anchor="ls", spacing=0):
    """Writes text. `anchor` as in PIL: x, y is the left end of the baseline ("ls"), its middle ("ms") or the centre ("mm")."""
    letter = ImageFont.truetype(os.path.join(ASSETS, "fonts", font), size * DENSITY)
    for part in words if spacing else (words,):
        ImageDraw.Draw(picture).text(to_pixels(x, y), part, colour, letter, anchor)
        x += letter.getlength(part) / DENSITY + spacing


@functools.cache
def sign(name, size, colour=WHITE, light=None, dark=None):
    """Draws signs/NAME.svg in any size. The colours "C", "L" and "D" in the file are replaced by `colour`, `light` and `dark`."""
    with open(os.path.join(HERE, "signs", name + ".svg")) as file:
        svg = file.read()
    svg = svg.replace('"C"', '"%s"' % colour).replace('"L"', '"%s"' % (light or colour)).replace('"D"', '"%s"' % (dark or colour))
    run = subprocess.run(["rsvg-convert", "-w", str(size * DENSITY), "-h", str(size * DENSITY)], input=svg.encode(), capture_output=True, check=True)
    return Image.open(io.BytesIO(run.stdout)).convert("RGBA")


def put_with_shadow(picture, art, x, y):
    """Puts a sign on a button, with a small shadow to the lower left."""
    dark = Image.new("RGBA", art.size, (2, 5, 22, 255))
    dark.putalpha(art.getchannel("A").point(lambda a: a * 7 // 10))
    put(picture, dark, x - 1, y + 2)
    return put(picture, art, x, y)


def bloom(picture, radius=3, strength=0.8):
    """Adds a glow around bright cyan areas."""
    rgb = numpy.asarray(picture.convert("RGB"), float) / 255
    hot = numpy.clip(rgb[..., 2:] - rgb[..., :1] - 0.42, 0, 1) * (rgb[..., 1:2] > 0.55) * 2 * rgb
    spill = numpy.asarray(Image.fromarray((numpy.clip(hot, 0, 1) * 255).astype("uint8")).filter(ImageFilter.GaussianBlur(radius * DENSITY)), float) / 255
    lit = Image.fromarray((255 * (1 - (1 - rgb) * (1 - numpy.clip(spill * strength, 0, 1)))).astype("uint8")).convert("RGBA")
    lit.putalpha(picture.getchannel("A"))
    return lit


def gauge(w, h, share, colour, cells):
    """Draws a row of cells. A `share` of them, from 0 to 1, is lit."""
    bar = blank(w, h)
    r, g, b = bytes.fromhex(colour[1:])
    for i in range(cells):
        left, right = round(i * w / cells), round((i + 1) * w / cells) - 1
        lit = (i + 0.5) / cells < share
        for y in numpy.arange(0, h, 1 / DENSITY):
            k = (1.15 - 0.55 * y / max(1, h - 1)) if lit else 0.16
            fill(bar, left, y, right - left, 1 / DENSITY, (min(255, int(r * k)), min(255, int(g * k)), min(255, int(b * k)), 255))
    return bar


def glow_from_below(picture, box, colour, strength=0.26):
    """Adds a faint coloured glow at the bottom of a glass area. For the most important numbers."""
    x, y, w, h = box
    light = blank(w, h, colour)
    light.putalpha(Image.fromarray(numpy.repeat((numpy.linspace(0, 1, light.height) ** 2 * 255 * strength).astype("uint8")[:, None], light.width, 1)))
    put(picture, light, x, y)
    fill(picture, x + 1, y + h - 1, w - 2, 1, colour)


def greyed(picture):
    """Returns a darker grey copy, for buttons that can't be used."""
    grey = picture.convert("L").convert("RGBA")
    grey.putalpha(picture.getchannel("A"))
    dark = Image.new("RGBA", picture.size, (14, 16, 21, 0))
    dark.putalpha(picture.getchannel("A"))
    return Image.blend(grey, dark, 0.4)


def put_with_soft_shadow(picture, art, x, y, radius=6, dark=0.7, dx=-4, dy=5):
    around = 3 * radius * DENSITY
    shadow = Image.new("RGBA", (art.width + 2 * around, art.height + 2 * around))
    alpha = Image.new("L", shadow.size)
    alpha.paste(art.getchannel("A"), (around, around))
    shadow.putalpha(blurred(alpha, radius).point(lambda a: int(a * dark)))
    x0, y0 = to_pixels(x - 3 * radius + dx, y - 3 * radius + dy)
    picture.alpha_composite(shadow, (max(0, x0), max(0, y0)), (max(0, -x0), max(0, -y0)))
    return put(picture, art, x, y)


def button(w, h, state=READY, kind="Hall_", zoom=1, along=0):
    """Renders a button without a sign. A different `along` changes the pattern of scratches."""
    macro = "object { %s(%d,0,%d,%d,%d) translate -%d*x }" % (kind, along, w, h, state, along)
    return bloom(traced(macro, w, h, zoom, files=BUTTONS), 3 * zoom)


def model_picture(model, macro, size, zoom, height, heading, panel="<0.3,0.31,0.33>", tilt=0.66, render_pass=0, files=("console.inc", "figures.inc")):
    """Renders a model from assets/models without a background."""
    ground = size[1] / 2 + height * (1 - tilt * tilt) ** 0.5 * zoom
    return traced(macro, size[0] / zoom, size[1] / zoom, zoom, tilt=tilt, ground=(size[0] / 2 / zoom, ground / zoom),
                  more='#include "%s.inc"\n' % model, files=files, turn=heading, panel=panel, render_pass=render_pass)


def put_model(picture, model, macro, box, zoom, height, heading, **more):
    """Puts a model with its shadow on a button. `box` is x, y, width, height."""
    x, y, w, h = box
    shadow = blurred(model_picture(model, macro, (w, h), zoom, height, heading, render_pass=2, **more).getchannel("A"), 1.2)
    dark = blank(w, h, (2, 4, 14, 255))
    dark.putalpha(shadow.point(lambda a: a * 6 // 10))
    put(picture, dark, x, y)
    return put(picture, model_picture(model, macro, (w, h), zoom, height, heading, **more), x, y)


def steel_letters(words, size, spacing, edge=5, metal=None):
    """Writes text in bevelled steel letters."""
    zoom = 2 * DENSITY
    letter = ImageFont.truetype(os.path.join(ASSETS, "fonts", TITLE), size * zoom)
    width = round(sum(letter.getlength(c) for c in words) + spacing * zoom * (len(words) - 1)) + 12 * zoom
    height = round(size * zoom * 1.1)
    mask, x = Image.new("L", (width, height)), 6 * zoom
    for c in words:
        ImageDraw.Draw(mask).text((x, height / 2), c, 255, letter, "lm")
        x += letter.getlength(c) + spacing * zoom
    rise, inner = numpy.zeros((height, width)), mask
    for _ in range(edge * zoom):
        inner = inner.filter(ImageFilter.MinFilter(3))
        rise += numpy.asarray(inner, float) / 255
    dy, dx = numpy.gradient(rise)
    length = numpy.sqrt(dx * dx + dy * dy + 1)
    light = numpy.clip((-dx * 0.5 + dy * 0.45 + 0.8) / length, 0, 2) / 0.8  # light from the upper right
    down = numpy.linspace(0, 1, height)[:, None] + numpy.zeros((1, width))
    box = mask.getbbox()
    down = numpy.clip((down * height - box[1]) / (box[3] - box[1]), 0, 1)
    colour = numpy.stack([numpy.interp(down, (0, 0.47, 0.5, 0.56, 1), values) for values in metal or
                          ((0.95, 0.62, 0.2, 0.32, 0.86), (0.97, 0.7, 0.24, 0.33, 0.72), (1, 0.82, 0.34, 0.38, 0.6))], -1)
    rgb = numpy.clip(colour * light[..., None], 0, 1)
    art = Image.fromarray((numpy.concatenate((rgb, numpy.asarray(mask, float)[..., None] / 255), 2) * 255).astype("uint8"), "RGBA")
    rim = Image.new("RGBA", art.size, (6, 9, 16, 255))
    rim.putalpha(mask.filter(ImageFilter.MaxFilter(2 * zoom + 1)))
    rim.alpha_composite(art)
    return rim.resize(to_pixels(width // zoom, height // zoom), Image.LANCZOS)


def board(w, h, *wells, cut=8, armour=(), speakers=(), fittings=""):
    """Renders a steel board. `wells` are areas of dark glass and `armour` are blue areas with fins, both as x, y, width,
    height. `speakers` are x, y, radius. `fittings` are more parts in POV-Ray's language."""
    holes = " ".join(["Hollow(%d, %d, %d, %d, 0, 5, 1.6)" % box for box in (*wells, *armour)] + ["SpeakerHole(%d, %d, %d)" % place for place in speakers])
    parts = " ".join(["Glass(%d, %d, %d, %d, -4.9, Night)" % box for box in wells] + ["Fins(%d, %d, %d, %d, 26)" % box for box in armour] +
                     ["Speaker(%d, %d, %d)" % place for place in speakers])
    more = "#declare Holes = union { %s };\n#declare Fittings = union { %s %s };\n" % (holes, parts, fittings)
    return bloom(traced("Board_(%d,%d,%d)" % (w, h, cut), w, h, supersampling=2, more=more))
