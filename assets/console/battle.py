"""The panel below the battlefield: its buttons, boxes and sliders."""
from functools import partial

import numpy
from PIL import Image

from brush import (SELECTED, COIN, CYAN, GREEN, ICE, LOCKED, HOVERED, PRESSED, READY, RED, WHITE, YELLOW, blank, bloom, blurred, cut, greyed, fill,
                   gauge, dilated, button, outline, put, glow_from_below, sign, put_with_shadow, put_model)
from tracing import DENSITY, BUTTONS, PANEL, traced


# --- Always visible ---
def background():
    art = bloom(traced("Panel_()", 1280, 173, files=PANEL))
    glow_from_below(art, (4, 5, 57, 20), GREEN, 0.42)
    glow_from_below(art, (68, 5, 111, 20), "#ff8000", 0.42)
    put(art, sign("life", 20, GREEN, "#8fe082"), 4, 5)
    put(art, sign("gold", 20, *COIN), 68, 5)
    grid = blank(1280, 173)  # grid of the minimap
    for i in range(1, 8):
        fill(grid, 3 + round(i * 40.5), 34, 1, 133, (90, 140, 170, 34))
    for i in range(1, 4):
        fill(grid, 4, 33 + round(i * 33.75), 323, 1, (90, 140, 170, 34))
    return put(art, grid)


def upgrade_button(share):
    """The button of the upgrade centre. The game reveals a second picture, with share=1, from the left."""
    art = put(button(149, 33, kind="Gauge_"), gauge(129, 9, share, CYAN, 15), 11, 12)
    return put_with_shadow(art, sign("star", 18, YELLOW if share else "#b89a45"), 116, 7)


def corner_button(name, state=READY):
    return put_with_shadow(button(138, 35, state, "Wide_"), sign(name, 20, WHITE, None, "#2a3a80"), 59, 7)


def menu_button(which, state):
    """The button that opens a menu. `which`: 0 portals, 1 units, 2 towers."""
    art = button(95, (46, 62, 65)[which], state)
    low = 2 if state == PRESSED else 0
    if which == 0:
        put_model(art, "tank", "Way()", (8, 1 + low, 80, 42), 1.0, 3, 0, tilt=0.85)
    elif which == 1:
        put_model(art, "tank", "union { object { Tank() } object { TankGun() } }", (8, 2 + low, 80, 58), 1.75, 5, 235)
    else:
        put_model(art, "laser", "Laser()", (8, 1 + low, 80, 62), 1.4, 14, 245)
    return Image.blend(art, Image.new("RGBA", art.size, (14, 16, 21, 255)), 0.55) if state == LOCKED else art


def hover_outline(w, h):
    """A frame for objects under the pointer."""
    art = blank(w, h)
    outline(art, 0, 0, w, h, "#3c8ea6")
    return art


# --- Towers and units ---
def slot(w=68):
    """The slot of an icon. The icon lies 2 pixels inside."""
    return cut(traced("Slot_(0)", 70, 70), 0, 0, w, w)


def selection_frame():
    art = blank(64, 64)
    outline(art, 0, 0, 64, 64, CYAN, 2)
    return put(blurred(art, 2), art)


def darkened_sign(name, colour, dark, size=28, y=17):
    """Darkens an icon and adds a sign, for locked or waiting items."""
    return put_with_shadow(blank(64, 64, (10, 14, 22, dark)), sign(name, size, colour), (64 - size) // 2, y)


def count_background():
    """The background of the number of units on an icon. It is half transparent, so that the icon stays visible."""
    y, x = (numpy.mgrid[0:30 * DENSITY, 0:60 * DENSITY] + 0.5) / DENSITY
    edge = numpy.minimum(numpy.minimum(x, 60 - x) / 12, numpy.minimum(y, 30 - y) / 6)
    return Image.fromarray(numpy.dstack([numpy.full(edge.shape, c) for c in (6, 9, 15)] + [numpy.clip(edge, 0, 1) * 105]).astype("uint8"), "RGBA")


def limits_panel():
    art = traced("Limits_()", 248, 138)
    for y, name in ((54, "tower"), (86, "tank")):
        put(art, sign(name, 20, "#c8ccd6"), 14, y)
        for x in range(44, 150, 5):
            fill(art, x, y + 13, 1, 1, "#4a5668")
    fill(art, 12, 80, 224, 1, "#26303e")
    return art


def map_mark(name, size, colour):
    """A sign with a dark outline, which is visible on any ground."""
    art = small_sign(name, 30, 30, size, colour)
    rim = blank(30, 30, (8, 12, 18, 255))
    rim.putalpha(blurred(dilated(art.getchannel("A"), 2), 0.7))
    return put(rim, art)


def hover_frame(w, h, margin=0.5):
    """A frame for a button under the pointer."""
    art = blank(w, h)
    outline(art, margin, margin, w - 2 * margin, h - 2 * margin, "#3c8ea6")
    return art


def small_sign(name, w, h, size, *colours):
    return put(blank(w, h), sign(name, size, *colours), (w - size) / 2, (h - size) / 2)


# --- Sliders that open while an icon is held ---
def order_button(name, colour, state=READY):
    return put_with_shadow(button(68, 34, state), sign(name, 16, colour), 26, 9)


def slider(right):
    """A slider for the number of units. At 0, only the outer 44 pixels are visible."""
    art = bloom(traced("Drawer_(148,68,%d)" % right, 148, 68))
    for i in range(9):  # the bars of the scale grow towards the maximum
        h = 8 + 5 * i
        put(art, gauge(7, h, 1, "#8fe082" if right else "#ff8a78", 1), 8 + 11 * i if right else 136 - 11 * i, 34 - h // 2)
    return put(art, sign("plus", 20, "#8fe082") if right else sign("minus", 20, "#ff8a78"), 116 if right else 12, 24)


def alarm(w, h, box):
    """A red frame at the slider's end when the maximum is reached."""
    art = blank(w, h)
    outline(art, *box, "#ff4632", 4)
    return put(blurred(art, 4), art)


# --- Info boxes ---
def info_box(site=False):
    """The background of all info boxes, with empty gauges. Boxes of building sites have only one gauge."""
    art = bloom(traced("InfoBox_()", 598, 173))
    if site:
        return put(art, gauge(306, 7, 0, CYAN, 34), 88, 62)
    put(art, gauge(306, 7, 0, GREEN, 34), 88, 62)
    put(art, gauge(306, 5, 0, CYAN, 34), 88, 103)
    put(art, sign("life", 20, GREEN, "#8fe082"), 101, 40)
    put(art, sign("star", 20, YELLOW), 101, 81)
    put(art, sign("damage", 18, RED), 573, 84)
    put(art, sign("armour", 18, ICE, None, "#3f7fb0"), 573, 115)
    for y in (72, 107):
        fill(art, 489, y, 103, 1, "#26303e")
    return art


def status(h, colour, thick):
    """A full gauge on a transparent background. The game reveals it from the left."""
    return put(blank(314, h), gauge(306, thick, 1, colour, 34), 4, 27)


def action(name, state=READY, size=(81, 59), colours=(CYAN, "#d8fbff"), large=34):
    """A button of an info box. The button for selling is three pixels narrower than its picture, for the text beside it."""
    w, h = size
    cap = w - 3 if w == 82 else w
    art = put(blank(*size), button(cap, h, state))
    if name:
        put_with_shadow(art, sign(name, large, *colours), (cap - large) // 2, (h - large) // 2 + (2 if state == PRESSED else 0))
    return greyed(art) if state == LOCKED else art


def empty_action():
    """Covers the place of a button that building sites don't have."""
    return put(blank(82, 59), traced("Blind_(79,59)", 79, 59))


# --- Portals ---
def attack(name, height, size, x, y, state):
    art = button(74, height, state)
    colour = {READY: CYAN, PRESSED: "#d8fbff", LOCKED: "#5c616c"}[state]
    return put_with_shadow(art, sign(name, size, colour), x, y + (2 if state == PRESSED else 0))


def tab(waiting, open_):
    """The tab of a portal. `waiting`: there are units in the portal."""
    h = 42 if open_ else 30
    art = bloom(traced("Tab_(68,%d,%d)" % (h, SELECTED if open_ else READY), 68, h, files=BUTTONS))
    return put_with_shadow(art, sign("tank", 16, YELLOW), 40, h // 2 - 8) if waiting else art


def go_button(arrow, place):
    art = button(30, 68)
    put_with_shadow(art, sign(arrow, 14, CYAN), 8, 15 if arrow == "up" else 39)
    return put_with_shadow(art, sign(place, 14, WHITE), 8, 39 if arrow == "up" else 14)


def attack_slider():
    art = bloom(traced("Column_(68,228)", 68, 228))
    put_with_shadow(art, sign("up", 18, CYAN), 25, 11)
    for i in range(12):
        w = 10 + 3 * i
        put(art, gauge(w, 7, 1, "#6f7f94", 1), 34 - w // 2 + 1, 212 - 12 * i)
    return art


PICTURES = {
    "Background": background,
    "Minimap_Layout": partial(traced, "Map_()", 324, 135),
    "Button_Normal": partial(upgrade_button, 0),
    "Button_Progress": partial(upgrade_button, 1),
    "GUI_Menu_In_Game_Settings": lambda: [corner_button("gear", READY), corner_button("gear", HOVERED)],
    "Button_Chat_Normal": partial(corner_button, "chat"),
    "Tutorial_Help_Button": partial(corner_button, "help"),

    "Tower_Slot": slot,
    "Portal_Empty_Slot": slot,
    "Tower_Slot_With_Space": partial(slot, 70),
    "Unit_Slot_With_Space": partial(slot, 70),
    "GUI_Selected": selection_frame,
    "GUI_Lock_Icon_64x64": partial(darkened_sign, "lock", "#c8ccd6", 170),
    "GUI_Pause_Icon": partial(darkened_sign, "pause", "#ffffff", 60, 20, 45),
    "Background_TextField_Button2": count_background,
    "Background_Popuplation_Limints": limits_panel,
    "ProductionInfoPanel_background": partial(traced, "Tip_()", 245, 141),
    "ProductionInfoPanel_coondies": partial(small_sign, "gold", 24, 24, 22, *COIN),
    "ProductionInfoPanel_time": partial(small_sign, "time", 30, 30, 22, "#00ccff"),
    "ProductionInfoPanel_lock": partial(small_sign, "lock", 22, 28, 20, "#ff6a5a"),
    "ProductionInfoPanel_icon_population_small": partial(small_sign, "people", 18, 20, 18, "#ffdc73", None, "#7a5a10"),

    "Button_Production_Cancel_Normal": partial(order_button, "cancel", "#ff8a78"),
    "Button_Production_Cancel_Over": partial(order_button, "cancel", "#ffb0a4", HOVERED),
    "Button_Production_Pause_Normal": partial(order_button, "pause", WHITE),
    "Button_Production_Pause_Over": partial(order_button, "pause", "#ffffff", HOVERED),
    "Button_Production_Continue_Normal": partial(order_button, "play", "#8fe082"),
    "Button_Production_Continue_Over": partial(order_button, "play", "#b4f0a8", HOVERED),
    "Buffer_Empty": partial(traced, "Count_(68,33)", 68, 33),
    "Production_Slider_Left": partial(slider, False),
    "Production_Slider_Right": partial(slider, True),
    "Production_Slider_Red_Alert_left": partial(alarm, 148, 68, (3, 3, 41, 62)),
    "Production_Slider_Red_Alert_Right": partial(alarm, 148, 68, (104, 3, 41, 62)),

    "InfoBox_My_Tower_Background": info_box,
    "InfoBox_My_Building_Background": partial(info_box, True),
    "InfoBox_My_Tower_MicroInformation": lambda: cut(info_box(), 482, 32, 116, 141),
    "InfoBox_HealthBar_Status": partial(status, 39, GREEN, 7),
    "InfoBox_Experience_Status": partial(status, 36, CYAN, 5),
    "InfoBox_Buildprogress_Status": partial(status, 39, CYAN, 7),
    "Button_Mode_Empty": empty_action,

    "Portal_Tab_Button_Normal": partial(tab, False, False),
    "Portal_Tab_Button_Ready": partial(tab, True, False),
    "Portal_Tab_Button_Empty_Selected": partial(tab, False, True),
    "Portal_Tab_Button_Ready_Selected": partial(tab, True, True),
    "Go_Home_Button_Normal": partial(go_button, "down", "gate"),
    "Go_Portal_Button_Normal": partial(go_button, "up", "home"),
    "AttackSlider": attack_slider,
    "AttackSlider_Red_Alert": partial(alarm, 68, 228, (3, 3, 62, 222)),

    "Gui_AttackButton": partial(hover_frame, 95, 46),
    "Gui_UnitButton": partial(hover_frame, 95, 62),
    "Gui_TowerButton": partial(hover_frame, 95, 65),
    "Gui_ItemProduction": partial(hover_frame, 68, 68, 2),
    "Gui_BuildPlace_BuildGrid": partial(sign, "build_grid", 315),
    "CheckPointStatus_AIR": partial(map_mark, "air", 24, "#dff6ff"),
    "CheckPointStatus_CanAdd": partial(map_mark, "tick", 24, "#8fe082"),
    "CheckPointStatus_CanNotAdd": partial(map_mark, "forbidden", 24, "#ff6a56"),
}
for i, name in enumerate(("Portal", "Unit", "Tower")):
    for word, state in (("Normal", READY), ("Down", PRESSED), ("Selected", SELECTED), ("Disabled", LOCKED)):
        PICTURES["%s_Button_%s" % (name, word)] = partial(menu_button, i, state)
for word, state in (("Normal", READY), ("Down", PRESSED), ("Gray", LOCKED)):
    PICTURES["Attack_Button_" + word] = partial(attack, "right", 85, 18, 28, 59, state)
    PICTURES["Attack_All_Button_" + word] = partial(attack, "all", 54, 28, 23, 13, state)

UP = {"size": (81, 81), "large": 36}
ACTIONS = {
    "Button_LevelUP_": ({"Enabled_Up": READY, "Enabled_Down": PRESSED, "disabled": LOCKED}, "up", {**UP, "colours": ("#e0b94a",)}),
    "Button_Sell_": ({"Up": READY, "Down": PRESSED, "Down_Disabled": LOCKED}, "sell", {"size": (82, 59), "colours": COIN}),
    "Button_Mode_1": ({"": READY, "_Held": PRESSED, "_down": LOCKED}, "beam", {}),
    "Button_Mode_": ({"2": READY, "2_Held": PRESSED, "InLoading": LOCKED}, "pulse", {}),
    "Button_Pause_": ({"Up": READY, "Down": PRESSED, "Disabled": LOCKED}, "pause", {**UP, "colours": (WHITE,)}),
    "Button_Continue_": ({"Up": READY, "Down": PRESSED, "Disabled": LOCKED}, "play", {**UP, "colours": ("#8fe082",)}),
    "Button_Cancel_": ({"Up": READY, "Down": PRESSED}, "cancel", {"colours": ("#ff8a78",), "large": 28}),
}
for start, (states, name, more) in ACTIONS.items():
    for word, state in states.items():
        PICTURES[start + word] = partial(action, name, state, **more)
