"""The large pictures of victory, defeat and the loading screen."""
import numpy

from brush import CYAN, board, gauge, steel_letters, centred, put, put_with_soft_shadow
from canvas import Canvas, image, smoothstep
from explosions import blast
from tracing import traced

GOLDEN = ((1, 0.85, 0.3, 0.42, 0.98), (0.98, 0.78, 0.3, 0.36, 0.8), (0.9, 0.55, 0.22, 0.24, 0.45))
BLOODY = ((0.95, 0.8, 0.28, 0.36, 0.85), (0.82, 0.42, 0.1, 0.13, 0.3), (0.8, 0.36, 0.1, 0.12, 0.24))


def burning(canvas, x, y, size, seed, t=0.3):
    """Paints an explosion with a column of smoke that drifts to the left."""
    for i in range(16):
        own = i / 16
        canvas.puff(x - size * 1.3 * own**1.4, y - size * 3 * own, size * (0.25 + 0.5 * own), 0.35 - 3 * own, 0.65 * (1 - own), seed * 20 + i, (0.14, 0.1, 0.1))
    canvas.move(-x, -y)
    blast(canvas, t, seed, size, ring=0, sparks=18)
    canvas.glow(0, 0, size * 3, (1, 0.42, 0.1), 0.4)
    canvas.move(x, y)


def scene(macro, w, h, fires=(), shots=(), light=(1.04, 0.98, 0.98)):
    """Renders a scene of scenes.inc and adds fires (x, y, size) and muzzle flashes (x, y, 1 for right or -1 for left)."""
    canvas = Canvas(w, h, 0, 0, 1)
    ground = numpy.asarray(traced(macro, w, h, supersampling=2, files=("scenes.inc",)).convert("RGB"), float) / 255
    canvas.colour[:] = ground**1.4 * 1.22 * light
    canvas.alpha[:] = 1
    for seed, (x, y, size) in enumerate(fires):
        burning(canvas, x, y, size, 31 + seed, 0.2 + 0.07 * seed)
    for x, y, way in shots:
        canvas.glow(x, y, 40, (1, 0.6, 0.2), 0.9)
        for slant in (-0.5, 0, 0.5):
            canvas.streak((x + way * 30 * numpy.cos(slant), y + 30 * numpy.sin(slant)), (x, y), 8, (1, 0.85, 0.45), 0.6, opacity=0.9)
    edge = smoothstep(0, 26, canvas.y) * (0.45 + 0.55 * smoothstep(h, h - 90, canvas.y)) * smoothstep(0, 40, canvas.x) * smoothstep(w, w - 40, canvas.x)
    canvas.colour *= (0.35 + 0.65 * edge)[..., None]
    return image(canvas.pixels())


def end(words, metal, macro, **more):
    art = put(board(1024, 420, (12, 12, 1000, 396)), scene(macro, 998, 394, **more), 13, 13)
    title = steel_letters(words, 90, 10, metal=metal)
    return put_with_soft_shadow(art, title, centred(art, title)[0] + 14, 32, radius=12, dark=0.9)


def progress():
    """The loading screen. The game draws the progress over its lower glass area."""
    art = board(736, 600, (12, 12, 712, 424), (128, 462, 480, 64), armour=((22, 480, 84, 28), (630, 480, 84, 28)), fittings="Slots(128, 548, 480, 20, 60)")
    put(art, scene("Muster()", 710, 422), 13, 13)
    title = steel_letters("QOR", 84, 16)
    return put_with_soft_shadow(art, title, centred(art, title)[0], 30, radius=12, dark=0.9)


def victory(sides):
    return end("VICTORY", GOLDEN, "Victory(%s)" % sides, fires=((830, 110, 46), (560, 172, 34), (700, 285, 26)), shots=((378, 298, 1), (226, 266, 1)))


def defeat(sides):
    return end("DEFEAT", BLOODY, "Defeat(%s)" % sides, fires=((180, 106, 48), (420, 176, 36), (250, 290, 26)), shots=((650, 292, -1), (794, 264, -1)), light=(0.82, 0.66, 0.66))


# The player's units are blue, in multiplayer battles sometimes red.
PICTURES = {
    "Gui_VictoryScreen_Background": lambda: victory("Blue, Red"),
    "Gui_VictoryScreen_Red": lambda: victory("Red, Blue"),
    "Gui_DefeatScreen_Background": lambda: defeat("Blue, Red"),
    "Gui_DefeatScreen_Red": lambda: defeat("Red, Blue"),
    "parts/progress": progress,
    "parts/progress_cells": lambda: gauge(472, 56, 1, CYAN, 40),
}
