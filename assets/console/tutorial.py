"""The tutorial's window, and what it shows under the text of each lesson."""
from PIL import Image, ImageDraw

import menu as maps
from battle import background, door, slot, tab, upgrade_key
from brush import (CHOSEN, COIN, CYAN, GREEN, LOCKED, READY, TITLE, WHITE, YELLOW, blank, bloom, blurred, board, cut, dense, figure, outline,
                   put, sign, write)
from tracing import ASSETS, KEYS, traced

BLUE = "<0.03,0.09,0.5>"
LEFT, TOP, WIDTH, HEIGHT = 13, 207, 636, 148  # the lower glass


def window():
    return board(824, 370, (9, 9, 806, 44), (9, 59, 806, 138), (9, 203, 644, 156), armour=((668, 212, 140, 24),), fittings="Slots(676, 250, 124, 26, 16)")


def thing(picture, model, macro, x, y, size, zoom, height, heading, panel=BLUE):
    """A model of the battlefield with its shadow; x, y: the middle of its ground."""
    box = size, size
    ground = (x - size // 2, round(y - size / 2 - height * 0.75 * zoom))
    shadow = blurred(figure(model, macro, box, zoom, height, heading, panel, look=2).getchannel("A"), 2)
    dark = blank(size, size, (0, 0, 0, 255))
    dark.putalpha(shadow.point(lambda a: a // 2))
    put(picture, dark, *ground)
    return put(picture, figure(model, macro, box, zoom, height, heading, panel), *ground)


def field(x, y, w, h, left, top, seed=3):
    """A piece of a battlefield in a thin frame."""
    art = blank(824, 370)
    put(art, cut(maps.battlefield("m_map_03_Crossfire", "desert", seed), left, top, w, h), x, y)
    outline(art, x, y, w, h, "#0a0d12", 2)
    return art


def then(picture, x, y=281):
    """On to the next step."""
    return put(picture, sign("right", 22, CYAN), x, y - 11)


def icon(name):
    return Image.open("%s/sheets/Icon_%s.png" % (ASSETS, name)).convert("RGBA")


def cell(picture, name, x, y, chosen=False):
    put(picture, slot(), x, y)
    put(picture, icon(name), x + 2, y + 2)
    if chosen:
        outline(picture, x + 2, y + 2, 64, 64, CYAN, 2)


def welcome():
    art = field(LEFT, TOP, WIDTH, HEIGHT, 60, 215)
    thing(art, "laser", "Laser()", 90, 325, 140, 2.1, 12, 70)
    thing(art, "rocket", "Rocket()", 190, 300, 140, 2.0, 12, 75)
    thing(art, "tank", "union { object { Tank() } object { TankGun() } }", 300, 325, 140, 2.2, 5, 75)
    thing(art, "tank", "union { object { Tank() } object { TankGun() } }", 420, 295, 140, 2.2, 5, 270, "<0.6,0.03,0.015>")
    thing(art, "fractor", "Fractor()", 540, 320, 160, 2.0, 5, 275, "<0.6,0.03,0.015>")
    return art


def bars():
    """The pointer's line starts at the small picture of the panel."""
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
    art = field(470, TOP, 179, HEIGHT, 500, 230)
    thing(art, "laser", "Laser()", 100, 312, 170, 2.6, 14, 245)
    put(art, door(2, CHOSEN), 201, 278)
    then(art, 308, 310)
    cell(art, "tower_nometal_level1", 345, 276, True)
    then(art, 428, 310)
    thing(art, "laser", "Laser()", 560, 300, 120, 1.6, 12, 245)
    return put(art, sign("hand", 34, WHITE), 572, 292)


def economy():
    art = field(LEFT, TOP, WIDTH, HEIGHT, 330, 380)
    vein = cut(Image.open(ASSETS + "/sheets/Effect_Economic_Resorces.24.png").convert("RGBA"), 0, 0, 51, 51)
    for x, y in ((110, 300), (180, 250), (290, 290)):
        put(art, vein.resize(dense(102, 102), Image.LANCZOS), x - 51, y - 51)
    thing(art, "parez", "Parez()", 420, 295, 130, 2.6, 5, 0)
    thing(art, "laser", "Laser()", 540, 310, 150, 2.3, 12, 290)
    for i in range(3):
        put(art, sign("gold", 22, *COIN), 396 + 26 * i, 222 - 4 * (i % 2))
    return art


def units():
    art = blank(824, 370)
    thing(art, "tank", "union { object { Tank() } object { TankGun() } }", 130, 300, 200, 3.6, 5, 235)
    put(art, door(1, CHOSEN), 260, 264)
    then(art, 368, 296)
    cell(art, "Medium_Level1", 404, 262, True)
    then(art, 486, 296)
    for i in range(3):
        thing(art, "tank", "union { object { Tank() } object { TankGun() } }", 545 + 34 * i, 270 + 24 * i, 90, 1.5, 5, 75)
    return art


def send():
    art = field(470, TOP, 179, HEIGHT, 400, 215)
    for i in range(4):
        x = 24 + 76 * i
        put(art, tab(i < 3, i == 1), x, 300 if i != 1 else 288)
        write(art, x + 14, 319, "ABCD"[i], "#ffffff", TITLE, 14)
    for i, name in enumerate(("Medium_Level1", "Light_Level3", "Heavy_Level1")):
        cell(art, name, 60 + 74 * i, 214)
    put(art, door(0, CHOSEN), 345, 238)
    then(art, 446, 262)
    for i in range(3):
        thing(art, "tank", "union { object { Tank() } object { TankGun() } }", 510 + 50 * i, 262 + 28 * (i % 2), 90, 1.5, 5, 85)
    return art


def path():
    art = field(LEFT, TOP, WIDTH, HEIGHT, 60, 60)
    large = blank(824 * 2, 370 * 2)
    points = (60, 300), (200, 240), (340, 315), (470, 250), (600, 290)
    ImageDraw.Draw(large).line([dense(2 * x, 2 * y) for x, y in points], (126, 247, 236, 230), *dense(8), "curve")
    put(art, large.resize(art.size, Image.BOX))
    for (x, y), (name, w) in zip(points, (("Start_Open", 75), ("Normal", 47), ("Normal", 47), ("Normal", 47), ("Final", 77))):
        mark = Image.open("%s/sheets/GUI_CheckPoint_%s.30.png" % (ASSETS, name)).convert("RGBA")
        put(art, cut(mark, 0, 0, w, w), x - w // 2, y - w // 2)
    write(art, 60, 300, "A", "#ffffff", TITLE, 30, "mm")
    return put(art, sign("hand", 34, WHITE), 342, 312)


def upgrades():
    art = blank(824, 370)
    put(art, sign("star", 100, YELLOW), 50, 228)
    put(art, upgrade_key(1), 184, 297)
    then(art, 345, 313)
    for i, name in enumerate(("Upgrade_unit_Air2_Level0", "Upgrade_unit_Air2_Level1", "Upgrade_unit_Air2_Level2")):
        put(art, icon(name).resize(dense(67, 67), Image.LANCZOS), 390 + 80 * i, 280)
    thing(art, "raptor", "Raptor()", 505, 262, 120, 1.9, 5, 75)
    return art


PICTURES = {
    "Background_Avatar": window,
    "Tutorial_Tab": lambda: [bloom(traced("Tag_(85,35,%d)" % state, 85, 35, files=KEYS), 2) for state in (CHOSEN, LOCKED, READY)],
    "Tutorial_0_Welcome": welcome,
    "Tutorial_3_Bars": bars,
    "Tutorial_1_Towers": towers,
    "Tutorial_2_Economy": economy,
    "Tutorial_4_Units": units,
    "Tutorial_5_SendUnits": send,
    "Tutorial_6_EditingPath": path,
    "Tutorial_7_Upgrades": upgrades,
}
