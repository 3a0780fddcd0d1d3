"""Pictures for the battle's controls: health bars, production progress, route points and the build cursor."""
import math

import numpy

from register import picture

TEAL = (0.2, 0.9, 0.85)
AMBER = (1, 0.66, 0.15)
RED = (1, 0.23, 0.15)
STEEL = (0.62, 0.68, 0.74)
NIGHT = (0.03, 0.05, 0.07)


# Health bars. Frame 1 is full, frame 101 empty.

def health_colour(share):
    return [float(numpy.interp(share, (0.1, 0.35, 0.6, 1), values)) for values in ((0.95, 0.98, 0.75, 0.25), (0.15, 0.62, 0.9, 0.88),
                                                                                   (0.1, 0.1, 0.15, 0.25))]


def health_bar(stem, width, height):
    @picture("Gui_HealthBar_%sbackground" % stem, width + 2, height + 2, anchor=(0, 0))
    def back(c, t, frame):
        c.box(0, 0, width + 2, height + 2, (0, 0, 0), 0.85)
        c.box(1, 1, width + 1, height + 1, (0.2, 0.07, 0.06))

    @picture("Gui_HealthBar_%sLife" % stem, width, height, 101, anchor=(0, 0))
    def life(c, t, frame):
        share = 1 - (frame - 1) / 100
        colour = numpy.array(health_colour(share))
        c.box(0, 0, width * share, height, colour * 0.72)
        c.box(0, 0, width * share, height / 2, colour * 0.85 + 0.15)

    @picture("Gui_HealthBar_%sAlert" % stem, width, height, 20, anchor=(0, 0))
    def alert(c, t, frame):
        beat = 0.5 + 0.5 * math.cos(t * math.tau)
        c.box(0, 0, width, height, (1, 0.15 + 0.75 * beat, 0.1 + 0.6 * beat), 0.35 + 0.65 * beat)


health_bar("", 22, 2)
health_bar("Base_", 78, 4)


@picture("Gui_progressBarCncV2", 64, 64, 101)
def progress(c, t, frame):
    """Progress of a production, like a clock: a bright hand turns clockwise, the part ahead of it is dark."""
    share = (frame - 1) / 100
    turn = (numpy.arctan2(c.x, -c.y) / math.tau) % 1
    distance = numpy.hypot(c.x, c.y)
    if share < 1:
        ahead = (turn - share) * math.tau * distance  # pixels ahead of the hand; negative behind it
        c.paint(numpy.clip(ahead + 0.5, 0, 1) * 0.6 * (turn >= share), (0.01, 0.03, 0.05))
        if share > 0:
            angle = share * math.tau
            reach = 32 / max(abs(math.sin(angle)), abs(math.cos(angle)))
            c.add_light(numpy.clip(1 + ahead / 14, 0, 1)**2 * (ahead <= 0) * (ahead > -14) * 0.4, TEAL)
            c.streak((0, 0), (math.sin(angle) * reach, -math.cos(angle) * reach), 2, (0.8, 1, 0.97), 0, opacity=1, taper=0.3)
    c.ring(0, 0, 29, 1.4, TEAL, 0, flat=1, opacity=0.35)
    edge = numpy.clip(1 - numpy.abs(distance - 29) / 1.6, 0, 1)
    c.paint(edge * (turn < share), (0.55, 1, 0.95))


# Points of a route. The game rotates the ring of a point in use and writes a letter on the first point.

def dashed_ring(c, radius, width, count, share, turn, colour, opacity=1):
    """Draws a dashed ring of `count` arcs. `share` is the part of the ring that they cover."""
    distance, angle = numpy.hypot(c.x, c.y), numpy.arctan2(c.y, c.x) - turn
    part = (angle / math.tau * count) % 1
    along = (numpy.minimum(part, share - part)) * math.tau * radius / count
    c.paint(numpy.clip(width / 2 - numpy.abs(distance - radius) + 0.5, 0, 1) * numpy.clip(along + 0.5, 0, 1) * opacity, colour)


def route_point(c, t, radius, colour, notches, disc=0.6, spin=1):
    """Draws what all route points have in common: a dark disc and a dashed ring, which rotates by one dash per loop."""
    turn = spin * t * math.tau / notches
    c.disc(0, 0, radius, NIGHT, 0.55, soft=1)
    dashed_ring(c, radius - 1.5, 4.6, notches, 0.8, turn, NIGHT, 0.8)
    dashed_ring(c, radius - 1.5, 2.6, notches, 0.72, turn, colour)
    c.glow(0, 0, radius, colour, disc * (0.85 + 0.15 * math.cos(t * math.tau)), power=0.35)
    c.ring(0, 0, radius - 6.5, 1.3, colour, 0, flat=1, opacity=0.9)


def arrowhead(c, angle, distance, size, colour):
    """Draws a small arrowhead that points away from the centre."""
    def at(along, aside):
        return math.cos(angle) * along - math.sin(angle) * aside, math.sin(angle) * along + math.cos(angle) * aside
    c.polygon((at(distance + size + 1.4, 0), at(distance - 0.9, size + 1), at(distance - 0.9, -size - 1)), NIGHT, opacity=0.8)
    c.polygon((at(distance + size, 0), at(distance, size * 0.85), at(distance, -size * 0.85)), colour)


@picture("GUI_CheckPoint_Start_Open", 75, 75, 30)
def start_point_open(c, t, frame):
    route_point(c, t, 28, TEAL, 6, 0.32)
    beat = 0.5 - 0.5 * math.cos(t * math.tau)
    for i in range(4):
        arrowhead(c, i * math.tau / 4, 29.5 + 1.6 * beat, 4.5, (0.85, 1, 0.98))


@picture("GUI_CheckPoint_Start_Close", 57, 57, 30)
def start_point_closed(c, t, frame):
    route_point(c, t, 26, STEEL, 6, 0.2)


@picture("GUI_CheckPoint_Normal", 47, 47, 30)
def normal_point(c, t, frame):
    route_point(c, t, 20, TEAL, 4, 0.25)
    c.disc(0, 0, 4.4, NIGHT, 0.85)
    c.disc(0, 0, 3, (0.85, 1, 0.98))


@picture("GUI_CheckPoint_Attack", 51, 51, 30)
def attack_point(c, t, frame):
    """Crosshairs."""
    route_point(c, t, 20, RED, 4, 0.3)
    beat = 0.5 - 0.5 * math.cos(t * math.tau)
    for i in range(4):
        angle = i * math.tau / 4
        x, y = math.cos(angle), math.sin(angle)
        near, distance = 5 + beat, 24.5
        c.streak((x * near, y * near), (x * distance, y * distance), 4, NIGHT, 0, opacity=0.8, taper=0)
    for i in range(4):
        angle = i * math.tau / 4
        x, y = math.cos(angle), math.sin(angle)
        c.streak((x * (5.8 + beat), y * (5.8 + beat)), (x * 23.7, y * 23.7), 2, (1, 0.8, 0.7), 0, opacity=1, taper=0)
    c.disc(0, 0, 2.1, (1, 0.9, 0.85))


@picture("GUI_CheckPoint_Final", 77, 77, 30)
def final_point(c, t, frame):
    """Rings that shrink towards the end of the route, and a flag."""
    route_point(c, t, 28, AMBER, 8, 0.25, spin=-1)
    for i in range(2):
        age = (t + i / 2) % 1
        c.ring(0, 0, 37 - 27 * age, 2.2, AMBER, 0, flat=1, opacity=math.sin(math.pi * age))
    for i in range(4):
        arrowhead(c, math.pi + (i + 0.5) * math.tau / 4, -36.5 + 1.5 * math.cos(t * math.tau), 5, (1, 0.9, 0.6))
    flag = ((-5, -10), (9, -5.5), (-5, -1))
    c.polygon([(x * 1.15 + (1 if x > 0 else -1), y + (0 if y == -5.5 else (y + 5.5) * 0.3)) for x, y in flag], NIGHT, opacity=0.9)
    c.streak((-5, -11), (-5, 11), 4, NIGHT, 0, opacity=0.9, taper=0)
    c.polygon(flag, (1, 0.75, 0.25))
    c.streak((-5, -10.5), (-5, 10.5), 2, (1, 0.97, 0.9), 0, opacity=1, taper=0)


# Tiles under the build cursor. The game adds the colours of "Allowed" to the ground, so black is invisible there.

def place_mark(c, ground, colour, opacity):
    c.box(0, 0, 32, 32, ground)
    c.box(1, 1, 31, 31, colour, opacity)
    for x in (2, 30):
        for y in (2, 30):
            dx, dy = (8 if x < 9 else -8), (8 if y < 9 else -8)
            c.box(min(x, x + dx), min(y, y + dy / 4), max(x, x + dx), max(y, y + dy / 4), colour)
            c.box(min(x, x + dx / 4), min(y, y + dy), max(x, x + dx / 4), max(y, y + dy), colour)


@picture("Gui_BuildPlace_Allowed", 32, 32, anchor=(0, 0))
def allowed(c, t, frame):
    place_mark(c, (0, 0, 0), (0.12, 0.8, 0.35), 0.4)


@picture("Gui_BuildPlace_NotAllowed", 32, 32, anchor=(0, 0))
def forbidden(c, t, frame):
    place_mark(c, (0.16, 0.02, 0.02), (0.88, 0.13, 0.08), 0.55)
    for turn in (1, -1):
        c.streak((16 - 7, 16 - 7 * turn), (16 + 7, 16 + 7 * turn), 3.4, (1, 0.72, 0.62), 0, opacity=1, taper=0)


@picture("Animation_array1", 15, 64, anchor=(7.5, 64))
def arrow(c, t, frame):
    tip = ((0, -62), (6.8, -48), (2.9, -49.5), (1.6, -2), (-1.6, -2), (-2.9, -49.5), (-6.8, -48))
    c.polygon(tip, (0.1, 0.06, 0.02))
    c.polygon(((0, -59), (5.2, -49), (1.9, -51), (0.7, -3.5), (-0.7, -3.5), (-1.9, -51), (-5.2, -49)), AMBER)
