"""Icons: a unit or tower on a deck in a frame, the same with the signs of its upgrades, and the pictures of the levels."""
import math

import numpy
from PIL import Image, ImageDraw, ImageFilter

from drawing import DENSITY, sharpened, image, save, trace

PAINT = (0.5, 0.11, 0.008)  # the colour of panels; no player has it
UNIT_DECK = "<0.05,0.075,0.115>"
TOWER_DECK = "<0.075,0.08,0.09>"

# name of the production icon: (name of the upgrade icon, macro, colour of the deck, zoom, height of the model's middle,
# direction in degrees, altitude above the deck)
ICONS = {
    "Icon_Light_Level1": ("unit_Light1", "Zabak", UNIT_DECK, 2.5, 4, 215, 0),
    "Icon_Light_Level3": ("unit_Light3", "BuggyArmed", UNIT_DECK, 2.3, 4, 215, 0),
    "Icon_Medium_Level1": ("unit_Medium1", "TankArmed", UNIT_DECK, 1.75, 6, 220, 0),
    "Icon_Heavy_Level1": ("unit_Heavy1", "Fractor", UNIT_DECK, 1.35, 7, 215, 0),
    "Icon_Air_Level1": ("unit_Air1", "Kamikaze", UNIT_DECK, 1.65, 22, 215, 16),
    "Icon_Air_Level2": ("unit_Air2", "Raptor", UNIT_DECK, 1.35, 16, 215, 18),
    "Icon_tower_metal_level1": ("tower_metal", "Rocket", TOWER_DECK, 1.6, 13, 215, 0),
    "Icon_tower_nometal_level1": ("tower_nometal", "Laser", TOWER_DECK, 1.5, 15, 245, 0),
    "Icon_tower_antiAir_level1": ("tower_antiAir", "AntiAir", TOWER_DECK, 1.4, 15, 215, 0),
    "Icon_tower_parez": ("tower_parez", "Parez", TOWER_DECK, 1.8, 6, 0, 0),
    "Icon_tower_parez_crytical": ("tower_parez_crytical", "Healer", TOWER_DECK, 1.55, 14, 0, 0),
    "Icon_tower_parez_slow": ("tower_parez_slow", "Slow", TOWER_DECK, 1.5, 15, 0, 0),
}
MISSIONS = ["Icon_SinglePlayer_level_%02d" % i for i in range(6)]
NEEDS_UNLOCKING = ["unit_Heavy1", "unit_Air1", "unit_Air2", "tower_parez_slow", "tower_parez_crytical"]  # the first upgrade unlocks them
GOLD, LIGHT, STEEL = (255, 205, 70, 255), (79, 224, 255, 255), (52, 56, 64, 255)


def scene(macro, size, zoom, tilt, height, heading=0):
    """Renders a square opaque picture with darker corners and a glow around bright areas."""
    middle = size / 2 + height * math.sqrt(1 - tilt * tilt) * zoom
    picture = trace("icons", macro, (size, size), (size / 2, middle), zoom=zoom, tilt=tilt, heading=heading, panel=PAINT)
    rgb = sharpened(picture[0])
    hot = Image.fromarray((numpy.clip(rgb * 2 - 1.05, 0, 1) * 255).astype("uint8"))
    glow = numpy.asarray(hot.filter(ImageFilter.GaussianBlur(size * DENSITY / 26)), float) / 255
    y, x = (numpy.mgrid[0:size * DENSITY, 0:size * DENSITY] + 0.5) / (size * DENSITY) - 0.5
    dark = 1.12 - 1.5 * (x * x + y * y) - 0.25 * (y - x) * 0.5
    rgb = 1 - (1 - numpy.clip(rgb * dark[..., None], 0, 1)) * (1 - 0.75 * glow)
    return image(numpy.concatenate((rgb, rgb[..., :1] * 0 + 1), 2))


def with_frame(picture):
    picture = picture.copy()
    draw = ImageDraw.Draw(picture, "RGBA")
    one, end = DENSITY, picture.width - 1
    draw.rectangle((0, 0, end, end), outline=(8, 10, 14, 255), width=one)
    for edge in ((one, one, 2 * one - 1, end - one), (one, one, end - one, 2 * one - 1)):
        draw.rectangle(edge, (255, 255, 255, 70))
    for edge in ((end + 1 - 2 * one, 2 * one, end - one, end - one), (2 * one, end + 1 - 2 * one, end - one, end - one)):
        draw.rectangle(edge, (0, 0, 0, 110))
    return picture


def with_marks(picture, shapes):
    """Draws polygons over the picture. `shapes` are (points, colour); their coordinates go from 0 to 67, whatever the
    picture's size."""
    large = Image.new("RGBA", (picture.width * 4, picture.height * 4))
    draw = ImageDraw.Draw(large)
    for points, colour in shapes:
        draw.polygon([(x * large.width / 67, y * large.width / 67) for x, y in points], fill=colour)
    marks = large.resize(picture.size, Image.BOX)
    under = Image.new("RGBA", picture.size)
    under.putalpha(marks.getchannel("A").filter(ImageFilter.GaussianBlur(1.2 * DENSITY)).point(lambda a: min(255, a * 2)))
    return Image.alpha_composite(Image.alpha_composite(picture, under), marks)


def chevron(x, y):
    return [(x, y + 6), (x + 5, y), (x + 10, y + 6), (x + 10, y + 10), (x + 5, y + 4), (x, y + 10)]


def plus(x, y):
    arm = [(3.4, 0), (6.6, 0), (6.6, 3.4), (10, 3.4), (10, 6.6), (6.6, 6.6)]
    return [(x + a, y + b) for a, b in arm + [(10 - a, 10 - b) for a, b in arm]]


def open_lock(x, y):
    points = [(0, 5), (1, 5), (1, 1.5), (2.5, 0), (6, 0), (7.5, 1.5), (7.5, 3), (5.5, 3), (5.5, 2), (3, 2), (3, 5),
              (9, 5), (9, 11), (0, 11)]
    return [(x + a, y + b) for a, b in points]


def star():
    points = []
    for i in range(10):
        radius, angle = (9.5, 4.2)[i % 2], math.pi * i / 5
        points.append((53 + radius * math.sin(angle), 39 - radius * math.cos(angle)))
    return points


def level_marks(owned, unlocks):
    """Returns the signs at the bottom of an upgrade icon: a golden chevron for each level that the player owns, a plus or an
    open lock for the next level, and dark chevrons for the others. A star follows the last level."""
    places = [(7 + 14.3 * i, 52) for i in range(4)]
    marks = [(chevron(*place), GOLD if i < owned else STEEL) for i, place in enumerate(places)]
    if owned == 4:
        return marks + [(star(), LIGHT)]
    marks[owned] = ((open_lock if unlocks and owned == 0 else plus)(*places[owned]), LIGHT)
    return marks


def draw_icon(name):
    upgrade, macro, deck, zoom, height, heading, altitude = ICONS[name]
    on_deck = "OnDeck(%s(), %g, %s)" % (macro, altitude, deck)
    save(with_frame(scene(on_deck, 64, zoom, 0.66, height, heading)), name + ".png")
    plain = with_frame(scene(on_deck, 90, zoom * 1.25, 0.66, height - 4, heading))
    word = "_level" if upgrade.startswith("tower") else "_Level"
    for level in range(5):
        ending = "%s%d" % (word, level) if level < 4 else "_Stronger"
        save(with_marks(plain, level_marks(level, upgrade in NEEDS_UNLOCKING)), "Icon_Upgrade_%s%s.png" % (upgrade, ending))


def draw_mission(name):
    save(with_frame(scene("Level%s()" % name[-2:], 130, 1.3, 0.66, 20)), name + ".png")
