"""The menus: titles, buttons, options, practice levels, loading animation."""
from functools import partial

import numpy
from PIL import Image, ImageDraw

from brush import (SELECTED, CYAN, HOVERED, PLAIN, PRESSED, READY, TITLE, WHITE, blank, bloom, blurred, board, fill, button, steel_letters, centred, outline, put,
                   put_with_soft_shadow, sign, put_with_shadow, write)
from tracing import DENSITY, BUTTONS, traced


# --- Titles ---
def band():
    """The background of the titles."""
    return put(blank(1280, 74, (7, 12, 20, 215)), traced("Band_(1280,74)", 1280, 74))


def logo():
    """The game's name, 29 pixels above the band."""
    art = put_with_soft_shadow(blank(640, 160), steel_letters("QOR", 128, 20), 206, 0)
    write(art, 226, 148, "BUILD   DEFEND   ATTACK", "#c9d2e2", TITLE, 13, spacing=5)
    return art


def title(words):
    return put_with_soft_shadow(blank(808, 50), steel_letters(words, 40, 4, edge=2), 0, 3, radius=3)


# --- Buttons ---
def menu_button(state):
    return bloom(traced("Menu_(330,86,%d)" % state, 330, 86, files=BUTTONS), 3)


def list_row(state):
    """A line of a list."""
    return bloom(traced("Row_(275,40,%d)" % state, 275, 40, files=BUTTONS))


def options():
    """The background of the options menu."""
    return board(862, 396, (12, 12, 838, 134), speakers=((88, 230, 60), (774, 230, 60)), armour=((172, 170, 518, 22),),
                 fittings="Louvres(172, 210, 162, 78, 8) Louvres(350, 210, 162, 78, 8) Louvres(528, 210, 162, 78, 8) Slots(200, 334, 232, 24, 22)")


def input_field(alert):
    art = traced("Count_(586,36)", 586, 36)
    if alert:
        outline(art, 1, 1, 584, 34, "#ff4632", 2)
    return art


# --- Practice ---
def tile_mark(name, colour, veil=0):
    """A frame with a sign, which is drawn over the picture of a practice level."""
    art = blank(130, 130, (10, 14, 22, veil))
    put(art, traced("Frame_(130,130)", 130, 130))
    if name == "lock":
        put(art, blank(120, 39, (10, 14, 22, 150)), 5, 82)
        write(art, 65, 98, "Win the level", WHITE, PLAIN, 13, "ms")
        write(art, 65, 114, "before it", WHITE, PLAIN, 13, "ms")
        return put_with_shadow(art, sign(name, 48, colour), 41, 26)
    put(art, button(34, 34, READY, "Small_"), 91, 91)
    return put_with_shadow(art, sign(name, 18, colour), 99, 99)


def prepare():
    return board(826, 250, (9, 9, 134, 134), (176, 9, 641, 146), armour=((580, 188, 230, 28),), fittings="Slots(16, 178, 120, 44, 18)")


def toggle(state):
    return button(190, 60, state)


# --- Loading animation, avatar and program icon ---
def loading():
    """A ring of lamps, which light up one after the other."""
    ring = traced("Ring_(120)", 120, 120)
    frames = []
    for frame in range(30):
        large = Image.new("RGBA", (ring.width * 2, ring.height * 2))
        pen, unit = ImageDraw.Draw(large), 2 * DENSITY
        for i in range(15):
            age = ((frame / 2 - i) % 15) / 15
            light = max(0.12, 1 - 1.6 * age)
            angle = 2 * numpy.pi * i / 15
            x, y, r = (60 + 42 * numpy.sin(angle)) * unit, (60 - 42 * numpy.cos(angle)) * unit, 4.25 * unit
            pen.ellipse((x - r, y - r, x + r, y + r), tuple(int(c * light) for c in (79, 224, 255)) + (255,))
        lamps = large.resize(ring.size, Image.BOX)
        frames.append(put(put(ring.copy(), blurred(lamps, 3)), lamps))
    return frames


def default_avatar():
    """For players without a picture."""
    art = blank(200, 200)
    for y in range(200):
        fill(art, 0, y, 200, 1, (30 - y // 12, 48 - y // 8, 72 - y // 6, 255))
    pilot = traced("Pilot()", 100, 100, 2, tilt=0.12, ground=(50, 45), files=("console.inc", "figures.inc"), panel="<0.03,0.09,0.5>")
    return put_with_soft_shadow(art, pilot, 0, 0)


def game_icon():
    """The icon of the game's window."""
    art = button(64, 64, SELECTED, "Icon_", 2)
    q = steel_letters("Q", 92, 0, edge=6)
    x, y = centred(art, q)
    return put_with_soft_shadow(art, q, x + 2, y, radius=3)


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

    "options_panel": options,
    "Slider_Line": partial(traced, "Slider_(822,38)", 822, 38),
    "Slider_Button_Down": lambda: bloom(traced("Knob_(40,38,2)", 40, 38, files=BUTTONS)),
    "Input_Textfiled_Background": partial(input_field, False),
    "Input_Textfiled_Alert": partial(input_field, True),
    "Bar_Button_Close_Icon": partial(sign, "cancel", 13, WHITE),
    "DefaultAvatar_DefaultBitmap": default_avatar,

    "level_tile": partial(sign, "tile", 130, CYAN),
    "tile_play": partial(tile_mark, "play", CYAN),
    "tile_accomplished": partial(tile_mark, "tick", "#8fe082"),
    "tile_lock": partial(tile_mark, "lock", "#c8ccd6", 120),
    "parts/prepare": prepare,
    "parts/toggle_ready": partial(toggle, READY),
    "parts/toggle_chosen": partial(toggle, SELECTED),
    "loading": loading,
}
for state, word in enumerate(("Normal", "Over", "Down", "Selected", "Disabled")):
    PICTURES["MainMenu_Button_" + word] = partial(menu_button, state)
    for name, width, along in (("Small", 153, 640), ("Medium", 190, 0), ("Large", 250, 0)):
        PICTURES["%sButton_%s" % (name, word)] = partial(button, width, 60, state, along=along)
for word, state in (("Normal", READY), ("Over", HOVERED), ("Down", PRESSED)):
    PICTURES["AvatarCreator_Closed_" + word] = partial(button, 196, 52, state)
