"""Backgrounds and buttons of popups and dialogs."""
from functools import partial

from brush import SELECTED, LOCKED, HOVERED, READY, WHITE, blank, bloom, board, button, put, sign, put_with_shadow
from tracing import BUTTONS, traced


def options():
    art = board(382, 385, (9, 9, 364, 32), (9, 84, 364, 122), armour=((12, 54, 358, 16), (12, 364, 358, 11)), speakers=((60, 262, 40), (322, 262, 40)),
                fittings="Louvres(122, 222, 138, 80, 9) Bolt(112, 262, 2.4) Bolt(270, 262, 2.4) Slots(152, 326, 78, 24, 13)")
    for y, name in ((118, "sound"), (173, "music")):
        put(art, sign(name, 22, "#8794a8"), 17, y)
    return art


def alert():
    return board(382, 184, (9, 9, 364, 122), fittings="Slots(166, 148, 50, 20, 8)")


def connection():
    return board(560, 260, (10, 11, 540, 43), (10, 62, 540, 108), armour=((24, 198, 130, 24), (406, 198, 130, 24)),
                 fittings="Bolt(178, 210, 2.6) Bolt(382, 210, 2.6)")


def menu_alert():
    return board(553, 260, (10, 10, 533, 27), (10, 45, 533, 130), armour=((24, 200, 130, 24), (399, 200, 130, 24)),
                 fittings="Bolt(176, 212, 2.6) Bolt(377, 212, 2.6)")


def option_button(state):
    """A button with a margin of 10 pixels at its left and right."""
    return put(blank(150, 45), button(130, 38, state), 10, 0)


def small_button(name, state=READY):
    return put_with_shadow(button(26, 26, state, "Small_"), sign(name, 12, WHITE), 7, 7)


PICTURES = {
    "GUI_InGameOptions_Backgorund": options,
    "GUI_InGameOptions_Report": partial(traced, "Count_(364,98)", 364, 98),
    "GUI_Alert_Background": alert,
    "GUI_ConnectionPopUp_Background": connection,
    "alert_panel": menu_alert,
    "GUI_Chat_Background": partial(board, 358, 250, (4, 6, 292, 26), (4, 35, 350, 211), cut=3),
    "GUI_Chat_Micro": partial(board, 358, 28, (5, 3, 292, 22), cut=3),
    "Max_Open_Normal": partial(small_button, "shrink"),
    "Max_Close_Normal": partial(small_button, "grow"),
    "Close_Normal": partial(small_button, "cancel"),
    "parts/option_key_ready": partial(option_button, READY),
    "parts/option_key_over": partial(option_button, HOVERED),
    "parts/option_key_locked": partial(option_button, LOCKED),
    "parts/option_key_chosen": partial(option_button, SELECTED),
    "parts/groove": partial(traced, "Groove_(288,14)", 288, 14),
    "parts/knob": lambda: bloom(traced("Knob_(28,28,0)", 28, 28, files=BUTTONS)),
}
