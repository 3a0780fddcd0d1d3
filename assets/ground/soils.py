"""Paints seamless textures of the ground: earth, grass, stones, cracks, ripples, puddles."""
import numpy
from PIL import Image

from canvas import DENSITY, SUN, cloud, smoothstep


class Soil:
    """A seamless texture. `things` are (method, arguments ...), for example ("tufts", 25, 5, colours). Whatever crosses an edge
    continues at the opposite one. Parameters called `every` are the area in square pixels for each stone, tuft or speck."""

    def __init__(self, size, seed, colours, relief, *things):
        self.size, self.area = size * DENSITY, size * size
        self.random = numpy.random.default_rng(seed)
        self.relief = relief
        # Noise without large shapes, which would make the repetition visible.
        self.height = 0.75 * cloud(self.size, seed, 1.25) + 0.25 * cloud(self.size, seed + 1, 0.9)
        tone = 0.5 * cloud(self.size, seed + 3, 1.5) + 0.5 * cloud(self.size, seed + 2, 1.0)
        self.colour = numpy.stack([numpy.interp(tone, (-0.7, 0, 0.7), [c[i] / 255 for c in colours]) for i in range(3)], -1)
        for thing, *how in things:
            getattr(self, thing)(*how)

    def pixels_around(self, x, y, radius):
        """Returns the pixels within `radius` of a point, continued at the opposite edges, and their distances in x and y."""
        reach = numpy.arange(-int(radius) - 1, int(radius) + 2)
        rows, columns = (int(y) + reach) % self.size, (int(x) + reach) % self.size
        return numpy.ix_(rows, columns), (reach - x % 1)[None, :], (reach - y % 1)[:, None]

    def paint(self, where, alpha, colour):
        alpha = numpy.clip(alpha, 0, 1)[..., None]
        self.colour[where] = self.colour[where] * (1 - alpha) + numpy.asarray(colour) * alpha

    def places(self, every):
        return self.random.uniform(0, self.size, (self.area // every, 2))

    def stones(self, every, sizes, colours, opacity=1):
        """Draws pebbles, half sunk into the ground."""
        for x, y in self.places(every):
            radius = self.random.uniform(*sizes) * DENSITY * self.random.uniform(0.5, 1)
            flat, turn = self.random.uniform(0.6, 0.9), self.random.uniform(0, 6.3)
            colour = numpy.array(colours[self.random.integers(len(colours))]) / 255 * self.random.uniform(0.85, 1.15)
            where, dx, dy = self.pixels_around(x, y, radius * 1.9)
            bumps = 1 + 0.16 * numpy.sin(3 * numpy.arctan2(dy, dx) + turn) + 0.08 * numpy.sin(5 * numpy.arctan2(dy, dx) + 2 * turn)
            distance = numpy.hypot(dx, dy / flat) / radius / bumps
            shadow = numpy.hypot(dx + 0.45 * radius, (dy - 0.4 * radius) / flat) / radius
            self.paint(where, smoothstep(1.15, 0.7, shadow) * 0.45 * opacity, (0.03, 0.03, 0.04))
            light = 0.85 + 0.55 * (dx * SUN[0] + dy * SUN[1]) / radius
            self.paint(where, smoothstep(1.05, 0.9, distance) * opacity, colour * numpy.clip(light, 0.35, 1.5)[..., None])

    def tufts(self, every, length, colours, blades=5, opacity=0.85):
        """Draws small tufts of grass from back to front."""
        places = self.places(every)
        count = len(places)
        places = places[numpy.argsort(places[:, 1])]
        long = length * DENSITY * self.random.uniform(0.55, 1.2, count)
        colour = numpy.array(colours)[self.random.integers(len(colours), size=count)] / 255
        lean = self.random.uniform(-1, 1, (count, blades))
        for i, (x, y) in enumerate(places):
            along = numpy.arange(0, long[i], 0.8)[:, None]
            rows = (y - along * 0.8).astype(int) % self.size
            columns = (x + lean[i] * along * (0.3 + 0.6 * along / long[i])).astype(int) % self.size
            rows = numpy.broadcast_to(rows, columns.shape)
            shade = (0.55 + 0.65 * along / long[i]) * (1 + 0.2 * lean[i])
            self.colour[rows, columns] = self.colour[rows, columns] * (1 - opacity) + colour[i] * shade[..., None] * opacity

    def specks(self, every, colours, radius=1.2, opacity=0.9):
        """Draws small spots, such as leaves and flowers."""
        for x, y in self.places(every):
            where, dx, dy = self.pixels_around(x, y, radius * DENSITY)
            colour = numpy.array(colours[self.random.integers(len(colours))]) / 255
            slant = self.random.uniform(-0.8, 0.8)
            distance = numpy.hypot(dx, dy * 1.5 + slant * dx) / radius / DENSITY
            self.paint(where, smoothstep(1, 0.6, distance) * opacity, colour * self.random.uniform(0.8, 1.15))

    def cracks(self, every, strength, width=1.1):
        """Draws the cracks of dried mud: the borders of a Voronoi diagram."""
        places = self.places(every)
        axis = numpy.arange(self.size)
        wobble = 7 * DENSITY * cloud(self.size, len(places), 1.4)
        near = numpy.full((2, self.size, self.size), 1e9)
        for x, y in places:
            dx = numpy.abs(axis[None, :] + wobble - x)
            dy = numpy.abs(axis[:, None] + wobble.T - y)
            distance = numpy.hypot(numpy.minimum(dx, self.size - dx), numpy.minimum(dy, self.size - dy) / 0.85)
            near[1] = numpy.minimum(near[1], numpy.maximum(near[0], distance))
            near[0] = numpy.minimum(near[0], distance)
        gap = near[1] - near[0]
        crack = smoothstep(width * 2 * DENSITY, 0, gap)
        self.colour *= 1 - strength * crack[..., None]
        self.height = self.height - 0.5 * smoothstep(width * 5 * DENSITY, 0, gap)

    def ripples(self, waves, strength):
        """Draws sand ripples. `waves` are the numbers of ripples on 280 pixels in x and in y."""
        axis = numpy.arange(self.size) / self.size
        bend = 0.75 * cloud(self.size, 5, 2.1) + 0.1 * cloud(self.size, 6, 1.2)
        across, down = (wave * self.size // DENSITY // 280 for wave in waves)
        phase = axis[None, :] * across + axis[:, None] * down + bend
        self.height = self.height * 0.35 + strength * numpy.abs(numpy.sin(numpy.pi * phase))**0.7

    def puddles(self, share, colour, shine):
        """Draws water in hollows, which cover a `share` of the ground."""
        hollow = cloud(self.size, 77, 1.75)
        water = smoothstep(1 - share, 1 - share + 0.06, 0.5 + 0.5 * hollow)
        rim = smoothstep(1 - share - 0.12, 1 - share, 0.5 + 0.5 * hollow) * (1 - water)
        self.colour *= 1 - 0.4 * rim[..., None]
        glint = smoothstep(0.35, 0.75, cloud(self.size, 78, 1.3))[..., None]
        wet = numpy.array(colour) / 255 * (1 - glint) + numpy.array(shine) / 255 * glint
        self.colour = self.colour * (1 - water[..., None]) + wet * water[..., None]
        self.height = self.height * (1 - water)

    def image(self, colours=48):
        """Returns the picture with light and shadow. Few colours keep the file small."""
        step = numpy.roll(self.height, (1, -1), (0, 1))  # the neighbour in the direction of the sun
        light = 1 + self.relief * 1.5 * (self.height - step)
        lit = numpy.clip(self.colour * light[..., None], 0, 1)
        picture = Image.fromarray((lit * 255 + 0.5).astype("uint8"), "RGB")
        return picture.quantize(colours, Image.Quantize.MEDIANCUT, dither=Image.Dither.NONE)
