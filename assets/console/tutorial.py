"""The tutorial's window and the pictures below the text of each lesson."""
from PIL import Image, ImageDraw

import menu as maps
from battle import background, menu_button, slot, tab, upgrade_button
from brush import (SELECTED, COIN, CYAN, GREEN, LOCKED, READY, TITLE, WHITE, YELLOW, blank, bloom, blurred, board, cut, to_pixels, model_picture, outline,
                   put, sign, write)
from tracing import ASSETS, BUTTONS, traced

BLUE = "<0.03,0.09,0.5>"
LEFT, TOP, WIDTH, HEIGHT = 13, 207, 636, 148  # the glass area for the pictures


def window():
    return board(824, 370, (9, 9, 806, 44), (9, 59, 806, 138), (9, 203, 644, 156), armour=((668, 212, 140, 24),), fittings="Slots(676, 250, 124, 26, 16)")


def put_entity(picture, model, macro, x, y, size, zoom, height, heading, panel=BLUE):
    """Puts a unit or tower with its shadow on the picture. x, y is the centre of its ground area."""
    box = size, size
    ground = (x - size // 2, round(y - size / 2 - height * 0.75 * zoom))
    shadow = blurred(model_picture(model, macro, box, zoom, height, heading, panel, render_pass=2).getchannel("A"), 2)
    dark = blank(size, size, (0, 0, 0, 255))
    dark.putalpha(shadow.point(lambda a: a // 2))
    put(picture, dark, *ground)
    return put(picture, model_picture(model, macro, box, zoom, height, heading, panel), *ground)


def battlefield_part(x, y, w, h, left, top, seed=3):
    """A part of a map in a thin frame."""
    art = blank(824, 370)
    put(art, cut(maps.battlefield("m_map_03_Crossfire", "desert", seed), left, top, w, h), x, y)
    outline(art, x, y, w, h, "#0a0d12", 2)
    return art


def next_arrow(picture, x, y=281):
    """An arrow between two steps."""
    return put(picture, sign("right", 22, CYAN), x, y - 11)


def icon(name):
    return Image.open("%s/sheets/Icon_%s.png" % (ASSETS, name)).convert("RGBA")


def icon_slot(picture, name, x, y, selection_frame=False):
    put(picture, slot(), x, y)
    put(picture, icon(name), x + 2, y + 2)
    if selection_frame:
        outline(picture, x + 2, y + 2, 64, 64, CYAN, 2)


def welcome():
    art = battlefield_part(LEFT, TOP, WIDTH, HEIGHT, 60, 215)
    put_entity(art, "laser", "Laser()", 90, 325, 140, 2.1, 12, 70)
    put_entity(art, "rocket", "Rocket()", 190, 300, 140, 2.0, 12, 75)
    put_entity(art, "tank", "union { object { Tank() } object { TankGun() } }", 300, 325, 140, 2.2, 5, 75)
    put_entity(art, "tank", "union { object { Tank() } object { TankGun() } }", 420, 295, 140, 2.2, 5, 270, "<0.6,0.03,0.015>")
    put_entity(art, "fractor", "Fractor()", 540, 320, 160, 2.0, 5, 275, "<0.6,0.03,0.015>")
    return art


def bars():
    """Lives, money and income, and below them a part of the panel, to which the game draws a line."""
    art = blank(824, 370)
    for i, (name, colours, words, colour) in enumerate((("life", (GREEN, "#8fe082"), "Lives", GREEN), ("gold", COIN, "Coondie", "#ff8000"), ("income", COIN, "Income", "#ff5070"))):
        x = 50 + 205 * i
        put(art, sign(name, 64, *colours), x, 217)
        write(art, x + 76, 257, words, colour, TITLE, 16)
    strip = cut(background(), 0, 0, 182, 30)
    for x, words, colour in ((29, "15", GREEN), (93, "1000", "#ff8000"), (142, "+10", "#ff8000")):
        write(strip, x, 19, words, colour, TITLE, 12)
    return put(art, strip, 36, 317)


def towers():
    art = battlefield_part(470, TOP, 179, HEIGHT, 500, 230)
    put_entity(art, "laser", "Laser()", 100, 312, 170, 2.6, 14, 245)
    put(art, menu_button(2, SELECTED), 201, 278)
    next_arrow(art, 308, 310)
    icon_slot(art, "tower_nometal_level1", 345, 276, True)
    next_arrow(art, 428, 310)
    put_entity(art, "laser", "Laser()", 560, 300, 120, 1.6, 12, 245)
    return put(art, sign("hand", 34, WHITE), 572, 292)


def economy():
    art = battlefield_part(LEFT, TOP, WIDTH, HEIGHT, 330, 380)
    vein = cut(Image.open(ASSETS + "/sheets/Effect_Economic_Resorces.24.png").convert("RGBA"), 0, 0, 51, 51)
    for x, y in ((110, 300), (180, 250), (290, 290)):
        put(art, vein.resize(to_pixels(102, 102), Image.LANCZOS), x - 51, y - 51)
    put_entity(art, "parez", "Parez()", 420, 295, 130, 2.6, 5, 0)
    put_entity(art, "laser", "Laser()", 540, 310, 150, 2.3, 12, 290)
    for i in range(3):
        put(art, sign("gold", 22, *COIN), 396 + 26 * i, 222 - 4 * (i % 2))
    return art


def units():
    art = blank(824, 370)
    put_entity(art, "tank", "union { object { Tank() } object { TankGun() } }", 130, 300, 200, 3.6, 5, 235)
    put(art, menu_button(1, SELECTED), 260, 264)
    next_arrow(art, 368, 296)
    icon_slot(art, "Medium_Level1", 404, 262, True)
    next_arrow(art, 486, 296)
    for i in range(3):
        put_entity(art, "tank", "union { object { Tank() } object { TankGun() } }", 545 + 34 * i, 270 + 24 * i, 90, 1.5, 5, 75)
    return art


def send():
    art = battlefield_part(470, TOP, 179, HEIGHT, 400, 215)
    for i in range(4):
        x = 24 + 76 * i
        put(art, tab(i < 3, i == 1), x, 300 if i != 1 else 288)
        write(art, x + 14, 319, "ABCD"[i], "#ffffff", TITLE, 14)
    for i, name in enumerate(("Medium_Level1", "Light_Level3", "Heavy_Level1")):
        icon_slot(art, name, 60 + 74 * i, 214)
    put(art, menu_button(0, SELECTED), 345, 238)
    next_arrow(art, 446, 262)
    for i in range(3):
        put_entity(art, "tank", "union { object { Tank() } object { TankGun() } }", 510 + 50 * i, 262 + 28 * (i % 2), 90, 1.5, 5, 85)
    return art


def path():
    art = battlefield_part(LEFT, TOP, WIDTH, HEIGHT, 60, 60)
    large = blank(824 * 2, 370 * 2)
    points = (60, 300), (200, 240), (340, 315), (470, 250), (600, 290)
    ImageDraw.Draw(large).line([to_pixels(2 * x, 2 * y) for x, y in points], (126, 247, 236, 230), *to_pixels(8), "curve")
    put(art, large.resize(art.size, Image.BOX))
    for (x, y), (name, w) in zip(points, (("Start_Open", 75), ("Normal", 47), ("Normal", 47), ("Normal", 47), ("Final", 77))):
        mark = Image.open("%s/sheets/GUI_CheckPoint_%s.30.png" % (ASSETS, name)).convert("RGBA")
        put(art, cut(mark, 0, 0, w, w), x - w // 2, y - w // 2)
    write(art, 60, 300, "A", "#ffffff", TITLE, 30, "mm")
    return put(art, sign("hand", 34, WHITE), 342, 312)


def upgrades():
    art = blank(824, 370)
    put(art, sign("star", 100, YELLOW), 50, 228)
    put(art, upgrade_button(1), 184, 297)
    next_arrow(art, 345, 313)
    for i, name in enumerate(("Upgrade_unit_Air2_Level0", "Upgrade_unit_Air2_Level1", "Upgrade_unit_Air2_Level2")):
        put(art, icon(name).resize(to_pixels(67, 67), Image.LANCZOS), 390 + 80 * i, 280)
    put_entity(art, "raptor", "Raptor()", 505, 262, 120, 1.9, 5, 75)
    return art


PICTURES = {
    "Background_Avatar": window,
    "Tutorial_Tab": lambda: [bloom(traced("Tag_(85,35,%d)" % state, 85, 35, files=BUTTONS), 2) for state in (SELECTED, LOCKED, READY)],
    "Tutorial_0_Welcome": welcome,
    "Tutorial_3_Bars": bars,
    "Tutorial_1_Towers": towers,
    "Tutorial_2_Economy": economy,
    "Tutorial_4_Units": units,
    "Tutorial_5_SendUnits": send,
    "Tutorial_6_EditingPath": path,
    "Tutorial_7_Upgrades": upgrades,
}
