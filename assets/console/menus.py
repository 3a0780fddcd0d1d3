"""The screens of the menu."""
from functools import partial

import numpy
from PIL import Image, ImageDraw, ImageFilter

from brush import CHOSEN, CYAN, OVER, PRESSED, READY, TITLE, WHITE, bloom, board, face, key, letters, put, shadowed, sign, stamp
from tracing import KEYS, traced


# --- Titles ---
def band():
    """Lies behind the titles of every menu."""
    return put(Image.new("RGBA", (1280, 74), (7, 12, 20, 215)), traced("Band_(1280,74)", 1280, 74))


def logo():
    """Stands 29 pixels above the band; the avatar's key lies at its left."""
    art = shadowed(Image.new("RGBA", (640, 160)), letters("QOR", 128, 20), 206, 0)
    pen, x = ImageDraw.Draw(art), 226
    for c in "BUILD   DEFEND   ATTACK":
        pen.text((x, 148), c, "#c9d2e2", face(TITLE, 13), "ls")
        x += face(TITLE, 13).getlength(c) + 5
    return art


def title(words):
    return shadowed(Image.new("RGBA", (808, 50)), letters(words, 40, 4, edge=2), 0, 3, radius=3)


# --- Keys ---
def menu_key(state):
    return bloom(traced("Menu_(330,86,%d)" % state, 330, 86, files=KEYS), 3)


def row(state):
    """A line of a list."""
    return bloom(traced("Row_(275,40,%d)" % state, 275, 40, files=KEYS))


def input_field(alert):
    art = traced("Count_(586,36)", 586, 36).copy()
    if alert:
        ImageDraw.Draw(art).rectangle((1, 1, 584, 34), None, "#ff4632", 2)
    return art


# --- Practice ---
def tile_mark(name, colour, veil=0):
    """Lies on a mission's picture: a frame, and what can be done with it."""
    art = Image.new("RGBA", (130, 130), (10, 14, 22, veil))
    put(art, traced("Frame_(130,130)", 130, 130))
    if name == "lock":
        return stamp(art, sign(name, 48, colour), 41, 38)
    put(art, key(34, 34, READY, "Small_"), 91, 91)
    return stamp(art, sign(name, 18, colour), 99, 99)


def prepare():
    return board(826, 250, (9, 9, 134, 134), (176, 9, 641, 146), armour=((580, 188, 230, 28),), fittings="Slots(16, 178, 120, 44, 18)")


def toggle(state):
    return key(190, 60, state)


# --- Waiting ---
def loading():
    """A ring of lamps with a light that runs round."""
    ring = traced("Ring_(120)", 120, 120)
    frames = []
    for frame in range(30):
        large = Image.new("RGBA", (480, 480))
        pen = ImageDraw.Draw(large)
        for i in range(15):
            age = ((frame / 2 - i) % 15) / 15
            light = max(0.12, 1 - 1.6 * age)
            angle = 2 * numpy.pi * i / 15
            x, y = 240 + 168 * numpy.sin(angle), 240 - 168 * numpy.cos(angle)
            pen.ellipse((x - 17, y - 17, x + 17, y + 17), tuple(int(c * light) for c in (79, 224, 255)) + (255,))
        lamps = large.resize((120, 120), Image.BOX)
        frames.append(put(put(ring.copy(), lamps.filter(ImageFilter.GaussianBlur(3))), lamps))
    return frames


def default_avatar():
    """Of who has no picture yet."""
    art = Image.new("RGBA", (200, 200))
    for y in range(200):
        ImageDraw.Draw(art).line((0, y, 199, y), (30 - y // 12, 48 - y // 8, 72 - y // 6, 255))
    pilot = traced("Pilot()", 100, 100, 2, tilt=0.12, ground=(50, 45), files=("console.inc", "figures.inc"), panel="<0.03,0.09,0.5>")
    return shadowed(art, pilot, 0, 0)


def game_icon():
    """For windows, and wherever the system shows the game."""
    art = key(64, 64, CHOSEN, "Icon_", 2)
    q = letters("Q", 92, 0, edge=6)
    return shadowed(art, q, (128 - q.width) // 2 + 2, (128 - q.height) // 2, radius=3)


PICTURES = {
    "icon": game_icon,
    "top_stripe": band,
    "logo": logo,
    "title_practice": partial(title, "PRACTICE"),
    "title_multiplayer": partial(title, "MULTIPLAYER"),
    "title_options": partial(title, "OPTIONS"),
    "title_create_game": partial(title, "CREATE GAME"),
    "title_game_settings": partial(title, "GAME SETTINGS"),
    "title_create_avatar": partial(title, "CREATE AVATAR"),

    "Slider_Line": partial(traced, "Slider_(822,38)", 822, 38),
    "Slider_Button_Down": lambda: bloom(traced("Knob_(40,38,2)", 40, 38, files=KEYS)),
    "Input_Textfiled_Background": partial(input_field, False),
    "Input_Textfiled_Alert": partial(input_field, True),
    "Bar_Button_Close_Icon": partial(sign, "cancel", 13, WHITE),
    "DefaultAvatar_DefaultBitmap": default_avatar,

    "tile_play": partial(tile_mark, "play", CYAN),
    "tile_accomplished": partial(tile_mark, "tick", "#8fe082"),
    "tile_lock": partial(tile_mark, "lock", "#c8ccd6", 120),
    "parts/prepare": prepare,
    "parts/toggle_ready": partial(toggle, READY),
    "parts/toggle_chosen": partial(toggle, CHOSEN),
    "loading": loading,
}
for state, word in enumerate(("Normal", "Over", "Down", "Selected", "Disabled")):
    PICTURES["MainMenu_Button_" + word] = partial(menu_key, state)
    for name, width in (("Small", 153), ("Medium", 190), ("Large", 250)):
        PICTURES["%sButton_%s" % (name, word)] = partial(key, width, 60, state)
for word, state in (("Normal", READY), ("Over", OVER), ("Down", PRESSED)):
    PICTURES["AvatarCreator_Closed_" + word] = partial(key, 196, 52, state)
