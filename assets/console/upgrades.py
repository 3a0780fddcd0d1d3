"""The upgrade centre."""
from functools import partial

import numpy

from brush import PRESSED, READY, TITLE, WHITE, YELLOW, blank, bloom, board, fill, gauge, button, put, sign, put_with_shadow, write
from canvas import Canvas, image
from tracing import traced


def close(state):
    return put_with_shadow(button(106, 31, state), sign("cancel", 13, WHITE), 47, 9 + (1 if state == PRESSED else 0))


def tab(name):
    return put(traced("LineTab_()", 26, 104), sign(name, 18, "#c8ccd6"), 4, 24)


def complete():
    """Drawn over the tile of a completed upgrade. The icon is 90 pixels wide and lies 7 pixels inside the tile."""
    art = blank(100, 100)
    fill(art, 7, 7, 90, 90, (10, 14, 22, 50))
    return put_with_shadow(art, sign("tick", 34, "#8fe082"), 35, 34)


def higher():
    """A hollow star in the icon's corner: the player needs a higher level for the next upgrade."""
    art = blank(100, 100)
    put_with_shadow(art, sign("star", 40, YELLOW), 55, 6)
    put(art, sign("star", 28, "#1c2026"), 61, 12)
    return put(art, sign("up", 12, YELLOW), 69, 21)


def buy():
    """Tells the player that another click buys the upgrade."""
    art = button(100, 30, READY)
    write(art, 41, 20, "BUY", "#ffffff", TITLE, 14)
    return put_with_shadow(art, sign("star", 15, YELLOW), 18, 7)


def description():
    art = board(651, 72, (8, 8, 46, 56), (57, 8, 148, 56), (209, 8, 434, 56), cut=6)
    return put(art, sign("star", 13, "#a88a3a"), 36, 10)


def star_light():
    """A light over the star of the upgrade centre's button."""
    canvas = Canvas(45, 45, 22.5, 22.5)
    canvas.glow(0, 0, 21, (1, 0.78, 0.3), 0.9)
    for x, y in ((1, 0), (0, 1)):
        for way in (-1, 1):
            canvas.streak((22 * x * way, 22 * y * way), (0, 0), 4, (1, 0.9, 0.6), 1)
    return image(canvas.pixels())


def level_up():
    """A light moves along the button and explodes at its star. The last frame is empty."""
    frames = []
    for i in range(20):
        canvas = Canvas(209, 93, 30, 30, 2)
        t = i / 19
        if t < 0.45:
            head = 8 + 120 * t / 0.45
            canvas.streak((max(8, head - 70), 16.5), (head, 16.5), 11, (0.5, 0.95, 1), 0.9)
            canvas.glow(head, 16.5, 26, (0.6, 0.95, 1), 0.9)
        elif i < 19:
            out = (t - 0.45) / 0.55
            canvas.glow(125, 16.5, 44 * (1 - 0.4 * out), (1, 0.75, 0.25), 1.2 * (1 - out))
            canvas.ring(125, 16.5, 8 + 36 * out, 5, (1, 0.85, 0.4), 1 - out, flat=1)
            for k in range(10):
                angle = k * 0.628 + 0.2
                far = 10 + 38 * out**0.6
                tail = far - 12 * (1 - out)
                canvas.streak((125 + tail * numpy.cos(angle), 16.5 + tail * numpy.sin(angle)), (125 + far * numpy.cos(angle), 16.5 + far * numpy.sin(angle)), 3,
                              (1, 0.9, 0.5), 1 - out)
        frames.append(image(canvas.pixels()))
    return frames


PICTURES = {
    "Upgrade_Line_Background": partial(traced, "Head_()", 797, 31),
    "Upgrade_Line_Progress": lambda: put(blank(544, 27), gauge(538, 19, 1, "#2f9dbd", 54), 4, 4),
    "Big_Star_Upgrade_Empty": partial(traced, "BigStar_(0)", 147, 135),
    "Big_Star_Upgrade_Ready": lambda: bloom(traced("BigStar_(1)", 147, 135)),
    "Close_Button_Normal": partial(close, READY),
    "Close_Button_Down": partial(close, PRESSED),
    "Tab_Tower": partial(tab, "tower"),
    "Tab_Unit": partial(tab, "tank"),
    "Icon_Empty_Tower_Upgrade_104x104": partial(traced, "Tile_()", 104, 104),
    "Icon_Empty_Unit_Upgrade_104x104": partial(traced, "Tile_()", 104, 104),
    "Icon_Locked_100x100": higher,
    "Icon_Full_Upgrade_100x100": complete,
    "Icon_Buy_Upgrade": buy,
    "InfoBox_BackGround": description,
    "StarLigth": star_light,
    "Animation_Player_Level_Up@60,60": level_up,
}
