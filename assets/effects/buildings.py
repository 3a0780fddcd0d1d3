"""The bases with their radar, lamps and smoke."""
import math

import numpy

from canvas import CLOUD, FIRE, FLAT, SUN, ramp, smoothstep
from povray import BODY, SKIN
from register import picture
from solid import place_model, render_model

SUPERSAMPLING = 2
PANELS = (0.17, 0.172, 0.175)  # a medium grey, to which the game adds the player's colour
# The holes in a damaged base: x, y, the first frame that shows the hole, size. The game shows its explosions there.
HITS = {
    "Left": ((178, 178, 2, 11), (170, 350, 2, 10), (100, 436, 2, 12), (148, 213, 3, 15), (186, 290, 3, 12), (124, 214, 3, 9),
             (100, 120, 3, 12), (70, 92, 4, 15), (52, 152, 4, 12), (44, 268, 4, 19), (84, 300, 4, 13), (178, 420, 4, 14),
             (103, 355, 5, 22), (60, 450, 5, 20), (14, 200, 5, 27), (205, 262, 5, 16), (215, 88, 5, 15)),
    "Right": ((60, 163, 2, 11), (60, 330, 2, 10), (116, 380, 2, 12), (139, 179, 3, 15), (93, 350, 3, 11), (122, 430, 3, 12),
              (185, 115, 3, 11), (146, 406, 4, 14), (200, 350, 4, 17), (228, 239, 4, 19), (153, 227, 4, 12), (98, 174, 4, 13),
              (56, 298, 5, 20), (201, 290, 5, 19), (256, 200, 5, 27), (210, 450, 5, 20), (55, 470, 5, 15)),
}


def visible_hits(side, frame):
    """Yields x, y, size and number of each hole that a frame shows. Holes grow from frame to frame."""
    for i, (x, y, first, size) in enumerate(HITS[side]):
        if first <= frame:
            yield x, y, size * (1 + 0.16 * (frame - first)), i


def hit_area(c, x, y, size, seed, reach):
    """Returns the samples around a hole, their distances from its centre (1 at its torn edge), and a fine noise."""
    where, dx, dy = c.samples_around(x, y, size * reach)
    soil = CLOUD[(dy * 110 / size + seed * 97).astype(int) % 512, (dx * 110 / size + seed * 53).astype(int) % 512]
    grain = CLOUD[(dy * 9 + seed * 31).astype(int) % 512, (dx * 9 + seed * 77).astype(int) % 512]
    return where, dx / size, dy / size, numpy.hypot(dx, dy / FLAT) / size + 0.42 * soil + 0.12 * grain, grain


def soot_strength(c, frame):
    """Returns how much soot covers each sample of the building in a frame."""
    clouds = CLOUD[(c.y * 1.7 + 90).astype(int) % 512, (c.x * 1.7).astype(int) % 512]
    return smoothstep(0.9, -0.7, clouds) * (0, 0, 0.12, 0.4, 0.85)[frame - 1]


def draw_damage(c, side, frame):
    """Draws soot, torn holes with glowing edges, and beams that stick out of them."""
    standing = c.alpha[..., 0].copy()
    c.paint(soot_strength(c, frame) * standing, (0.03, 0.027, 0.027))
    for x, y, size, seed in visible_hits(side, frame):
        where, dx, dy, distance, grain = hit_area(c, x, y, size, seed, 2.6)
        c.paint(smoothstep(2.3, 0.9, distance) * (0.62 + 0.25 * grain) * standing[where], (0.022, 0.02, 0.02), where)
    for x, y, size, seed in visible_hits(side, frame):
        where, dx, dy, distance, grain = hit_area(c, x, y, size, seed, 1.7)
        away = (dx * SUN[0] + dy * SUN[1]) / numpy.maximum(numpy.hypot(dx, dy), 0.1)
        edge = smoothstep(1.14, 1.06, distance) * smoothstep(0.94, 1.0, distance) * standing[where]
        c.paint(edge * 0.85, numpy.array((0.6, 0.58, 0.56)) * (0.55 + 0.6 * numpy.clip(away, 0, 1))[..., None], where)
        hole = smoothstep(1.02, 0.95, distance) * standing[where]
        wall = smoothstep(0.55, 0.95, distance) * numpy.clip(-away, 0, 1)  # the wall of the hole that is lit by the sun
        c.paint(hole, numpy.array((0.05, 0.045, 0.045)) + wall[..., None] * (0.3, 0.25, 0.21), where)
        embers = smoothstep(0.5, 1.0, grain + 0.3 * (1 - distance)) * hole
        c.paint(embers, ramp(FIRE, 0.25 + 0.4 * embers), where)
        c.add_light(smoothstep(1.3, 0, distance) * 0.12 * standing[where], (1, 0.35, 0.06), where)
        random = numpy.random.default_rng(seed)
        for _ in range(int(size / 3)):
            angle, near, long = random.uniform(0, math.tau), random.uniform(0.75, 1), random.uniform(0.35, 0.8)
            a = x + math.cos(angle) * near * size, y + math.sin(angle) * near * size * FLAT
            b = a[0] - math.cos(angle + 0.5) * long * size, a[1] - math.sin(angle + 0.5) * long * size * FLAT - 0.2 * size
            if standing[c.at(*a)] < 0.5 or standing[c.at(*b)] < 0.5:
                continue
            c.streak(a, b, 2.3, (0.06, 0.055, 0.06), 0, opacity=1, taper=0.3)
            c.streak((a[0] + 0.4, a[1] - 0.5), (b[0] + 0.4, b[1] - 0.5), 0.9, (0.5, 0.46, 0.44), 0, opacity=0.9, taper=0.3)


def register_base(side):
    macro = side + "Base"
    name = "Building_Base%s_Classic" % side

    @picture(name, 272, 560, 5, anchor=(0, 0), supersampling=SUPERSAMPLING)
    def body(c, t, frame):
        within = numpy.clip(c.x / 16, 0, 1) if side == "Right" else 1  # fades the shadow out before the frame's edge
        place_model(c, "bases", macro, frame, 5, shade=0.5 * within, soft=2.5, panel=PANELS)
        draw_damage(c, side, frame)

    @picture(name + "_Color", 272, 560, 5, anchor=(0, 0), supersampling=SUPERSAMPLING)
    def colour(c, t, frame):
        """Draws only the panels in the player's colour, without the holes."""
        size = 272, 560, 0, 0
        mask = render_model("bases", macro, *size, SKIN, 5, False, c.supersampling)[frame - 1]
        seen = render_model("bases", macro, *size, BODY, 5, False, c.supersampling, panel=PANELS)[frame - 1]
        light = numpy.clip(seen[..., :3].mean(2), 0.3, 0.62) * (1 - soot_strength(c, frame))
        shape = mask[..., 0] * mask[..., 3]
        for x, y, far_size, seed in visible_hits(side, frame):
            where, dx, dy, distance, grain = hit_area(c, x, y, far_size, seed, 2.6)
            light[where] *= 1 - smoothstep(2.3, 0.9, distance) * (0.62 + 0.25 * grain)
            shape[where] *= smoothstep(1.0, 1.2, distance)
        c.paint(shape, light[..., None].repeat(3, 2))


register_base("Left")
register_base("Right")


# The round base gets the player's colour like units do: light grey panels, covered by dark grey ones that the game colours.
HITS["Round"] = ((50, 60, 2, 8), (120, 110, 2, 9), (130, 55, 3, 11), (70, 115, 3, 10), (92, 60, 4, 15), (40, 95, 4, 12), (100, 95, 5, 18), (145, 85, 5, 13))
MIDDLE = (90, 92)


@picture("Building_BaseCircle", 180, 162, 5, anchor=MIDDLE)
def round_base(c, t, frame):
    place_model(c, "bases", "Round", frame, 5, shade=0.5, soft=2.5)
    c.move(*MIDDLE)
    draw_damage(c, "Round", frame)


@picture("Building_BaseCircle_Color", 180, 162, 5, anchor=MIDDLE)
def round_colour(c, t, frame):
    mask = render_model("bases", "Round", 180, 162, *MIDDLE, SKIN, 5, False, c.supersampling)[frame - 1]
    shape = mask[..., 0] * mask[..., 3] * 0.9
    c.move(*MIDDLE)
    for x, y, size, seed in visible_hits("Round", frame):
        where, dx, dy, distance, grain = hit_area(c, x, y, size, seed, 1.7)
        shape[where] *= smoothstep(1.0, 1.3, distance)
    c.paint(shape, (0.25, 0.25, 0.25))


@picture("Building_Base_Radar", 55, 55, 60, anchor=(27.5, 33))
def radar(c, t, frame):
    place_model(c, "bases", "Radar", frame, 60, shade=0.45, turning=True)


@picture("Building_Big_Parez_Light", 100, 100, 60)
def great_light(c, t, frame):
    """A light that pulses, with two faint rotating beams."""
    beat = 0.5 - 0.5 * math.cos(t * math.tau)
    c.glow(0, 0, 50, (0.1, 0.75, 0.9), 0.3 + 0.35 * beat, flat=FLAT, power=1.7)
    turn = numpy.arctan2(c.y / FLAT, c.x) - t * math.pi
    distance = numpy.hypot(c.x, c.y / FLAT) / 49
    c.add_light(numpy.clip(numpy.cos(turn * 2), 0, 1)**14 * numpy.clip(1 - distance, 0, 1) * smoothstep(0.1, 0.35, distance) * 0.55, (0.45, 0.95, 1))
    c.disc(0, 0, 11 + 2 * beat, (0.55, 0.97, 1), 0.35 + 0.35 * beat, flat=FLAT, soft=9)
    c.disc(0, 0, 5 + 2 * beat, (0.96, 1, 1), 0.5 + 0.5 * beat, flat=FLAT, soft=5)


@picture("Building_fade_02", 17, 17, 50, anchor=(6, 6))
def lamp(c, t, frame):
    """Small enough for the two sizes that assets/pictures.txt cuts out: 12 and 17 pixels."""
    bright = 0.12 + 0.88 * max(0, math.cos(t * math.tau))**1.5
    c.glow(0, 0, 6, (1, 0.5, 0.12), bright, power=1.2)
    c.disc(0, 0, 2.6, (1, 0.55 + 0.45 * bright, 0.25 + 0.6 * bright), 0.35 + 0.65 * bright, soft=1.4)


@picture("Effect_Smoke_Animation2", 65, 94, 110, anchor=(53, 81))
def burning(c, t, frame):
    """Smoke rises until frame 70 and then fades. The smoke repeats every 11 frames, so frames 60 to 70 can loop."""
    pace, life = 11 / 5, 44
    now = frame - 1
    for i in range(int(70 / pace), -1, -1):
        age = (now - i * pace) / life
        if not 0 <= age < 1:
            continue
        random = numpy.random.default_rng(i % 5)
        x = random.uniform(-3, 3) - 33 * age**1.25 + random.uniform(-5, 5) * age
        y = random.uniform(-1.5, 1.5) - 68 * age**0.85
        c.puff(x, y, 3.8 + 10 * age**0.8 + random.uniform(-1, 1.5), 0.85 - 6.5 * age, 0.88 * smoothstep(0, 0.05, age) * (1 - smoothstep(0.3, 1, age)),
               i % 5, (0.13 + 0.2 * age,) * 3)
    alight = 1 - float(smoothstep(70, 95, frame))
    c.glow(0, 0, 11, (1, 0.45, 0.08), 0.7 * alight * float(smoothstep(0, 10, frame)))
