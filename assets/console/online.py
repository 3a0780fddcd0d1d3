"""Multiplayer: the players' panel in the battle, accounts, the lobby and its chat. Also the help pages."""
from functools import partial

from PIL import ImageDraw

import tutorial
from brush import (SELECTED, GREEN, LOCKED, HOVERED, PLAIN, READY, TITLE, blank, bloom, blurred, board, cut, to_pixels, fill, button, steel_letters, centred,
                   outline, put, put_with_soft_shadow, sign, put_with_shadow, write)
from menus import list_row
from tracing import DENSITY, traced


def players():
    art = bloom(traced("Players_()", 598, 140))
    write(art, 295, 70, "VS", "#c8ccd6", TITLE, 22, "mm")
    return art


def table(w, h, header):
    """The background of a table. `header` is the height of its lighter first row."""
    art = traced("Count_(%d,%d)" % (w, h), w, h)
    put(art, blank(w - 6, header, (70, 96, 130, 70)), 3, 3)
    fill(art, 3, header + 2, w - 6, 1, "#3c4656")
    return art


def setup():
    art = board(822, 372, (532, 46, 282, 322), (5, 192, 522, 148), (5, 342, 522, 25), cut=4)
    put(art, table(532, 188, 33), 0, 0)
    return art


def lamp(name, colour, glow):
    art = blank(40, 40)
    ImageDraw.Draw(art).ellipse(to_pixels(7, 7, 32.5, 32.5), glow, "#0a0e16", 2 * DENSITY)
    art = put(blurred(art, 2), art)
    return put_with_shadow(art, sign(name, 16, colour), 12, 12)


def form(w, h, *fields):
    """The background of a form. `fields` are the input fields as x, y, width."""
    art = board(w, h, (9, 9, w - 18, h - 18))
    for x, y, width in fields:
        put(art, traced("Count_(%d,36)" % width, width, 36), x, y)
    return art


def registration_hint():
    art = board(382, 300, (9, 9, 364, 192), armour=((20, 246, 36, 14), (326, 246, 36, 14)))
    put(art, sign("people", 44, "#ffdc73", None, "#7a5a10"), 169, 28)
    for i, words in enumerate(("New here?", "Create an account", "and play against others.")):
        write(art, 191, 108 + 28 * i, words, *(("#ffffff", TITLE, 18) if i == 0 else ("#c9cdde", PLAIN, 16)), "ms")
    return art


def invalid_input():
    art = blank(538, 42)
    outline(art, 1, 1, 536, 40, "#ff4632", 2)
    return art


def help_page(title, lesson, lines):
    """A help page: a title, four lines of text and the picture of a tutorial lesson."""
    art = board(652, 431, (9, 9, 634, 50), (9, 66, 634, 190), (5, 263, 642, 160))
    heading = steel_letters(title, 34, 4, edge=2)
    put_with_soft_shadow(art, heading, centred(art, heading)[0], 14, radius=3)
    for i, words in enumerate(lines):
        write(art, 326, 98 + 30 * i, words, "#e6eaf2", PLAIN, 16, "ms")
    return put(art, cut(lesson(), tutorial.LEFT, tutorial.TOP, tutorial.WIDTH, tutorial.HEIGHT), 8, 269)


DEFENCE = ("Enemy units come out of the gates and march on your base.", "Open the towers' menu and drag a tower to where they pass.",
           "Lasers burn what drives, anti-air towers shoot what flies.", "Mines on harvest plants pay for more. Guard them well.")
ATTACK = ("Order units in the units' menu, as many as you can pay.", "Gather them at one of your gates, in the portals' menu.",
          "Bend their route round the enemy's towers, and let them go.", "Each one that reaches the enemy's base takes a life.")

PICTURES = {
    "InGameProfile": players,
    "HealthIcon": lambda: put(blank(21, 22), sign("life", 20, GREEN, "#8fe082"), 0, 1),
    "table_background": partial(table, 826, 372, 35),
    "game_setup_panel": setup,
    "map_list_background": partial(table, 275, 210, 0),
    "map_header_Normal": partial(button, 275, 40, READY),
    "map_header_Selected": partial(button, 275, 40, SELECTED),
    "map_header_Disabled": partial(button, 275, 40, LOCKED),
    "map_item_Normal": partial(list_row, READY),
    "map_item_Over": partial(list_row, HOVERED),
    "map_item_Selected": partial(list_row, SELECTED),
    "ready_red": partial(lamp, "cancel", "#ffffff", "#a8261c"),
    "ready_green": partial(lamp, "tick", "#ffffff", "#2f7d33"),
    "registration_panel": registration_hint,
    "parts/login": partial(form, 400, 300, (16, 50, 368), (16, 166, 368)),
    "parts/registration": partial(form, 564, 380, *((16, 38 + 90 * i, 532) for i in range(4))),
    "parts/wrong": invalid_input,
    "parts/avatar": partial(board, 540, 240, (18, 18, 204, 204), (238, 18, 204, 204), (458, 18, 54, 54), fittings="Slots(458, 96, 54, 110, 8)"),
    "parts/fighting": partial(sign, "dot", 16, "#f44c38"),
    "parts/hosting": partial(sign, "dot", 16, "#ffdc73"),
    "parts/free": partial(sign, "dot", 16, GREEN),
    "GUI_ChatRoom_Lobby_BackGround": partial(board, 968, 565, (5, 5, 720, 508), (5, 517, 720, 31), (731, 5, 230, 543), cut=4),
    "parts/defence": partial(help_page, "DEFENCE", tutorial.towers, DEFENCE),
    "parts/attack": partial(help_page, "ATTACK", tutorial.send, ATTACK),
}
