"""The canvas on which effects are painted. Opaque shapes cover what is below them; light is added to it."""
import math

import numpy
from PIL import Image, ImageDraw

DENSITY = 2  # pixels of a picture file per pixel of the battlefield, in each direction
FLAT = 0.85  # height divided by width of a circle on the ground, because the camera is tilted
SUN = (0.62, -0.5)  # the direction to the sun on the screen


def cloud(size, seed, slope=1.7):
    """Returns a seamless square of random noise from -1 to 1. A larger slope makes it smoother."""
    random = numpy.random.default_rng(seed)
    fy = numpy.fft.fftfreq(size)[:, None] * size
    fx = numpy.fft.fftfreq(size)[None, :] * size
    distance = numpy.hypot(fx, fy)
    distance[0, 0] = 1e9
    waves = numpy.fft.fft2(random.standard_normal((size, size))) / distance**slope
    field = numpy.fft.ifft2(waves).real
    return numpy.clip(field / field.std() / 2.2, -1, 1)


CLOUD = cloud(512, 7)

FIRE = ((0.0, (0.16, 0.05, 0.03)), (0.2, (0.45, 0.09, 0.02)), (0.42, (0.93, 0.3, 0.03)), (0.62, (1, 0.6, 0.1)),
        (0.82, (1, 0.88, 0.4)), (1.0, (1, 1, 0.9)))
FROST = ((0.0, (0.12, 0.06, 0.3)), (0.3, (0.33, 0.14, 0.78)), (0.6, (0.62, 0.42, 1)), (0.82, (0.84, 0.75, 1)), (1.0, (1, 0.98, 1)))
PLASMA = ((0.0, (0.2, 0.02, 0.08)), (0.25, (0.6, 0.05, 0.1)), (0.5, (1, 0.28, 0.12)), (0.72, (1, 0.68, 0.35)), (1.0, (1, 1, 0.95)))


def ramp(palette, value):
    """Interpolates a colour gradient, a list of (position, colour)."""
    places = [place for place, _ in palette]
    return numpy.stack([numpy.interp(value, places, [c[i] for _, c in palette]) for i in range(3)], -1)


def smoothstep(low, high, value):
    share = numpy.clip((value - low) / (high - low), 0, 1)
    return share * share * (3 - 2 * share)


def ease_out(t):
    """Easing function that starts fast and slows down."""
    t = min(max(t, 0), 1)
    return 1 - (1 - t)**3


def polar(angle, far, flat=1):
    """Converts polar coordinates to x and y. With flat=FLAT, the point lies on the tilted ground."""
    return math.cos(angle) * far, math.sin(angle) * far * flat


def neighbour_mean(picture):
    """Returns for each pixel the mean of its four neighbours at a distance of one battlefield pixel, to sharpen pictures."""
    d = DENSITY
    edge = numpy.pad(picture, ((d, d), (d, d), (0, 0)), "edge")
    return (edge[:-2 * d, d:-d] + edge[2 * d:, d:-d] + edge[d:-d, :-2 * d] + edge[d:-d, 2 * d:]) / 4


class Canvas:
    """One frame of a picture. Positions are in pixels of the battlefield, relative to the anchor; y grows downwards."""

    def __init__(self, width, height, x, y, supersampling=3):
        self.supersampling = supersampling = supersampling * DENSITY  # samples per pixel of the battlefield, in each direction
        self.left, self.top = -x, -y
        self.x = ((numpy.arange(width * supersampling) + 0.5) / supersampling - x)[None, :]
        self.y = ((numpy.arange(height * supersampling) + 0.5) / supersampling - y)[:, None]
        self.colour = numpy.zeros((height * supersampling, width * supersampling, 3))
        self.alpha = numpy.zeros((height * supersampling, width * supersampling, 1))

    def samples_around(self, x, y, radius):
        """Returns the slices of the samples within `radius` of a point, and their distances from it in x and y."""
        def cut(centre, start, length):
            low = int((centre - radius - start) * self.supersampling)
            high = int((centre + radius - start) * self.supersampling) + 2
            return slice(min(max(low, 0), length), min(max(high, 0), length))
        rows = cut(y, self.top, self.y.shape[0])
        columns = cut(x, self.left, self.x.shape[1])
        return (rows, columns), self.x[:, columns] - x, self.y[rows] - y

    def at(self, x, y):
        """Returns the row and column of the sample at a point, clamped to the canvas."""
        row, column = int((y - self.top) * self.supersampling), int((x - self.left) * self.supersampling)
        return min(max(row, 0), self.alpha.shape[0] - 1), min(max(column, 0), self.alpha.shape[1] - 1)

    def move(self, x, y):
        """Moves the origin of all later positions to the left by x and up by y."""
        self.x, self.y, self.left, self.top = self.x + x, self.y + y, self.left + x, self.top + y

    def paint(self, alpha, colour, where=(slice(None), slice(None))):
        """Draws an opaque colour over the canvas."""
        alpha = numpy.clip(alpha, 0, 1)[..., None]
        self.colour[where] = self.colour[where] * (1 - alpha) + numpy.asarray(colour) * alpha
        self.alpha[where] = self.alpha[where] * (1 - alpha) + alpha

    def add_light(self, strength, colour, where=(slice(None), slice(None))):
        """Adds a colour to the canvas without covering what is there."""
        self.colour[where] += numpy.clip(strength, 0, None)[..., None] * numpy.asarray(colour)

    # Shapes

    def puff(self, x, y, radius, heat, density, seed, smoke=(0.3, 0.28, 0.27), palette=FIRE, rough=0.75, edge=0.3, flat=1):
        """Draws a ball of fire and smoke. Heat 1 is white-hot, below 0 only smoke is left."""
        if radius <= 0.3 or density <= 0:
            return
        where, dx, dy = self.samples_around(x, y, radius * (1 + rough)**0.5)
        dx, dy = dx / radius, dy / radius / flat
        def noise(shift):
            u = ((dx + shift * SUN[0]) * 58 + seed * 131).astype(int) % 512
            v = ((dy + shift * SUN[1]) * 58 + seed * 71).astype(int) % 512
            return CLOUD[v, u]
        billow = noise(0)
        body = 1 - dx * dx - dy * dy + billow * rough
        alpha = smoothstep(0, edge, body) * density
        light = 0.78 + 0.42 * (dx * SUN[0] + dy * SUN[1]) + 0.9 * (billow - noise(0.16))
        burning = heat + 0.28 * (body - 0.75) + 0.22 * billow
        glow = smoothstep(-0.02, 0.22, burning)[..., None]
        grey = numpy.asarray(smoke) * numpy.clip(light, 0.25, 1.6)[..., None]
        self.paint(alpha, grey * (1 - glow) + ramp(palette, burning) * glow, where)

    def glow(self, x, y, radius, colour, strength=1, flat=1, power=2):
        """Adds a soft round light."""
        where, dx, dy = self.samples_around(x, y, radius)
        near = numpy.clip(1 - numpy.hypot(dx, dy / flat) / radius, 0, 1)
        self.add_light(near**power * strength, colour, where)

    def disc(self, x, y, radius, colour, alpha=1, flat=1, soft=0.4):
        where, dx, dy = self.samples_around(x, y, radius + soft / 2)
        inside = radius - numpy.hypot(dx, dy / flat)
        self.paint(numpy.clip(inside / soft + 0.5, 0, 1) * alpha, colour, where)

    def ring(self, x, y, radius, width, colour, strength=1, flat=FLAT, opacity=0):
        """Draws a ring of light, and with `opacity` an opaque ring below it."""
        where, dx, dy = self.samples_around(x, y, radius + width * 2)
        off = numpy.abs(numpy.hypot(dx, dy / flat) - radius) / width
        shape = numpy.clip(1 - off, 0, 1)**1.3
        if opacity:
            self.paint(shape * opacity, colour, where)
        if strength:
            self.add_light(shape * strength, colour, where)

    def streak(self, a, b, width, colour, strength=1, opacity=0, taper=1):
        """Draws a line that becomes wider from its tail `a` to its head `b`."""
        ax, ay = a
        bx, by = b
        middle = ((ax + bx) / 2, (ay + by) / 2)
        length = max(numpy.hypot(bx - ax, by - ay), 1e-6)
        where, dx, dy = self.samples_around(*middle, length / 2 + width + 1)
        dx, dy = dx + middle[0] - ax, dy + middle[1] - ay
        along = numpy.clip((dx * (bx - ax) + dy * (by - ay)) / length**2, 0, 1)
        off = numpy.hypot(dx - along * (bx - ax), dy - along * (by - ay))
        half = width / 2 * (1 - taper + taper * along)
        shape = numpy.clip((half - off) * 2 + 0.5, 0, 1) * numpy.clip(half * 4, 0, 1)
        if opacity:
            self.paint(shape * opacity, colour, where)
        if strength:
            self.add_light(shape * strength * (1 - taper * (1 - along)), colour, where)

    def polygon(self, points, colour, strength=0, opacity=1):
        mask = Image.new("L", (self.alpha.shape[1], self.alpha.shape[0]))
        ImageDraw.Draw(mask).polygon([((x - self.left) * self.supersampling - 0.5, (y - self.top) * self.supersampling - 0.5) for x, y in points], 255)
        shape = numpy.asarray(mask, float) / 255
        if opacity:
            self.paint(shape * opacity, colour)
        if strength:
            self.add_light(shape * strength, colour)

    def box(self, left, top, right, bottom, colour, opacity=1):
        """Draws a rectangle. Its edges may lie between pixels."""
        def inside(places, low, high):
            return numpy.clip((places - low) * self.supersampling + 0.5, 0, 1) * numpy.clip((high - places) * self.supersampling + 0.5, 0, 1)
        self.paint(inside(self.x, left, right) * inside(self.y, top, bottom) * opacity, colour)

    def pixels(self, sharpen=0.3):
        """Returns the finished frame as RGBA values that aren't premultiplied. Where there is only light, its brightness
        becomes the alpha."""
        supersampling = self.supersampling // DENSITY
        height, width = self.alpha.shape[0] // supersampling, self.alpha.shape[1] // supersampling
        whole = numpy.concatenate((numpy.clip(self.colour, 0, 1.3), self.alpha), 2)
        small = whole.reshape(height, supersampling, width, supersampling, 4).mean((1, 3))
        small = numpy.clip(small + sharpen * (small - neighbour_mean(small)), 0, 1)
        colour = small[..., :3]
        alpha = numpy.maximum(small[..., 3:], colour.max(2, keepdims=True))
        return numpy.concatenate((colour / numpy.maximum(alpha, 1e-6), alpha), 2)


def image(pixels, min_alpha=2):
    """Converts a frame to an image. Pixels with an alpha below min_alpha, of 255, become fully transparent."""
    pixels = numpy.where(pixels[..., 3:] < min_alpha / 255, 0, pixels)
    return Image.fromarray((numpy.clip(pixels, 0, 1) * 255 + 0.5).astype("uint8"), "RGBA")
