"""The background of the menus: a planet with a base above it."""
import numpy
from PIL import Image

from brush import blank, bloom, blurred, cut, to_pixels, put
from tracing import DENSITY, traced


def around(place, more=0):
    """Returns the slice of a pixel of the layout and of `more` pixels on both sides of it."""
    return slice((int(place) - more) * DENSITY, (int(place) + more + 1) * DENSITY)


def planet():
    """The planet has a radius of 440 pixels. Its centre lies at 812, 668."""
    w, h, cx, cy, r = 1280, 960, 812, 668, 440
    disc = traced("Planet(%d) translate <%d,%d,0>" % (r, cx - w / 2, h / 2 - cy), w, h, supersampling=2, files=("planet.inc",), stage=False)
    y, x = (numpy.mgrid[0:h * DENSITY, 0:w * DENSITY] + 0.5) / DENSITY
    dx, dy = (x - cx) / r, (y - cy) / r
    far = numpy.hypot(dx, dy)
    light = numpy.clip((dx * 0.766 - dy * 0.643) / numpy.maximum(far, 1e-6) * 0.5 + 0.62, 0, 1) ** 2.2
    sky = numpy.zeros((*x.shape, 3)) + (0.012, 0.017, 0.03)
    random = numpy.random.RandomState(7)
    for scale, colour in ((260, (0.03, 0.045, 0.09)), (120, (0.035, 0.03, 0.05))):
        cloud = Image.fromarray((random.rand(h // scale + 3, w // scale + 3) * 255).astype("uint8")).resize(to_pixels(w, h), Image.BICUBIC)
        sky += (numpy.asarray(cloud, float)[..., None] / 255) ** 2 * colour
    for i in range(900):
        sx, sy, bright = random.randint(1, w - 1), random.randint(1, h - 1), random.rand() ** 5
        if 190 < sx < 640 and 80 < sy < 240:  # no stars behind the logo
            continue
        sky[around(sy), around(sx)] += bright * numpy.array((0.8, 0.9, 1)) + 0.08
        if bright > 0.55:
            sky[around(sy), around(sx, 1)] += bright * 0.2
            sky[around(sy, 1), around(sx)] += bright * 0.2
    body = numpy.asarray(disc, float) / 255
    high = numpy.sqrt(numpy.clip(1 - far * far, 0, 1))
    noon = (dx * 0.74 - dy * 0.62 + high * 0.18) / 0.982
    dusk = numpy.clip(noon / 0.42, 0, 1)
    dusk = (dusk * dusk * (3 - 2 * dusk))[..., None]
    body[..., :3] = body[..., :3] * dusk + (0.006, 0.009, 0.016) * (1 - dusk)
    picture = sky * (1 - body[..., 3:]) + body[..., :3] * body[..., 3:]
    lamps = numpy.zeros(sky.shape)
    for i in range(46):  # bases on the night side
        u, v = random.uniform(-0.95, 0.6), random.uniform(-0.75, 0.95)
        if u * u + v * v > 0.86 or 0.74 * u - 0.62 * v + 0.18 * (1 - u * u - v * v) ** 0.5 > -0.04:
            continue
        colour = ((1, 0.62, 0.28), (1, 0.62, 0.28), (0.25, 0.75, 1))[i % 3]
        for k in range(random.randint(8, 40)):
            px, py = cx + u * r + random.normal(0, 11), cy + v * r + random.normal(0, 7)
            if 0 < px < w - 1 and 0 < py < h - 1:
                lamps[around(py), around(px)] += numpy.array(colour) * random.uniform(0.15, 0.8)
    glow = numpy.stack([numpy.asarray(blurred(Image.fromarray((numpy.clip(lamps[..., i], 0, 1) * 255).astype("uint8")), 5), float) / 255 for i in range(3)], -1)
    picture += numpy.clip(lamps, 0, 1) * 0.8 + glow * 2.2
    outer = numpy.exp(-numpy.clip(far - 1, 0, 9) * 26) * (far >= 1) + numpy.exp(-numpy.clip(1 - far, 0, 9) * 13) * (far < 1)
    air = outer[..., None] * light[..., None] * (0.3, 0.62, 1.0)
    halo = numpy.exp(-numpy.clip(far - 1, 0, 9) * 6)[..., None] * (far >= 1)[..., None] * light[..., None] * (0.05, 0.11, 0.2)
    picture = 1 - (1 - numpy.clip(picture, 0, 1)) * (1 - numpy.clip(air * 0.85 + halo, 0, 1))
    picture = Image.fromarray((picture * 255).astype("uint8")).convert("RGBA")
    fort = bloom(traced("Orbit()", 900, 540, supersampling=2, files=("station.inc",)), 5, 1)
    day = numpy.asarray(fort, float)
    day[..., :3] *= numpy.linspace(0.72, 1.16, fort.width)[None, :, None] * (1.02, 1, 0.97)  # its left side is darker, towards the night side of the planet
    return put(picture, Image.fromarray(numpy.clip(day, 0, 255).astype("uint8"), "RGBA"), 340, 200)


def foot():
    """Darkens the bottom of the menus behind small texts."""
    art = blank(1280, 94, (3, 5, 10, 255))
    down = numpy.clip(numpy.arange(art.height) / art.height / 0.8, 0, 1)
    art.putalpha(Image.fromarray((down ** 1.5 * 225).astype("uint8")[:, None].repeat(art.width, 1)))
    return art


def patrol():
    """Aircraft that fill a gap between the buttons in the tallest layout."""
    return cut(bloom(traced("Patrol()", 900, 540, files=("station.inc",))), 344, 107, 330, 108)


PICTURES = {
    "planet": planet,
    "planet_blurred": lambda: blurred(planet(), 7),
    "menu_foot": foot,
    "patrol": patrol,
}
