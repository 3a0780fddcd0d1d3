"""What each palette of the maps looks like: a function for each of its textures, and the colours of its rocks."""
from soils import Soil

GREY = ((128, 126, 122), (104, 102, 98), (148, 144, 136))
BROWN = ((112, 92, 70), (92, 76, 58), (136, 116, 90))


def meadow(size):
    green = Soil(size, 10, ((58, 74, 34), (76, 94, 42), (98, 114, 54)))
    green.tufts(size * size // 25, 5, ((96, 122, 50), (118, 138, 62), (74, 100, 40)))
    green.specks(size * size // 3250, ((226, 214, 150), (206, 196, 214), (230, 190, 90)), 0.9)
    return green


def meadow_dry(size):
    dry = Soil(size, 20, ((92, 92, 48), (116, 112, 60), (138, 130, 74)))
    dry.tufts(size * size // 32, 5, ((150, 144, 80), (128, 128, 66), (168, 156, 92)))
    return dry


def meadow_dirt(size):
    dirt = Soil(size, 30, ((82, 64, 42), (104, 82, 54), (124, 100, 68)), 0.7)
    dirt.stones(size * size // 833, (0.8, 2.4), BROWN)
    dirt.tufts(size * size // 233, 4, ((92, 108, 50), (110, 118, 60)))
    return dirt


def highland(size):
    green = Soil(size, 40, ((66, 76, 52), (86, 96, 64), (108, 114, 80)), 0.6)
    green.tufts(size * size // 43, 4, ((112, 124, 82), (88, 106, 66), (132, 138, 96)))
    green.stones(size * size // 1778, (1, 3), GREY)
    return green


def heather(size):
    moor = Soil(size, 50, ((72, 64, 58), (92, 82, 70), (110, 98, 84)))
    moor.tufts(size * size // 37, 4, ((128, 98, 120), (104, 110, 74), (146, 112, 132), (116, 104, 84)))
    return moor


def scree(size):
    stone = Soil(size, 60, ((82, 80, 76), (102, 100, 94), (122, 118, 110)), 0.9)
    stone.stones(size * size // 89, (0.9, 2.8), GREY)
    return stone


def autumn(size):
    grass = Soil(size, 70, ((78, 72, 36), (100, 90, 44), (122, 106, 56)))
    grass.tufts(size * size // 33, 5, ((134, 116, 58), (112, 104, 50), (150, 122, 62)))
    grass.specks(size * size // 262, ((168, 88, 36), (186, 122, 44), (138, 62, 34)), 1.0)
    return grass


def leaves(size):
    floor = Soil(size, 80, ((76, 54, 36), (98, 68, 42), (116, 82, 50)))
    floor.specks(size * size // 28, ((148, 84, 42), (164, 116, 54), (120, 62, 38), (138, 98, 48), (104, 66, 40)), 1.5)
    return floor


def mould(size):
    soil = Soil(size, 90, ((62, 48, 36), (82, 64, 46), (102, 82, 60)), 0.7)
    soil.stones(size * size // 1333, (0.8, 2.2), BROWN)
    soil.specks(size * size // 562, ((150, 84, 38), (168, 112, 48)), 1.0, 0.7)
    return soil


def swamp(size):
    moss = Soil(size, 100, ((51, 67, 49), (70, 88, 58), (90, 109, 72)))
    moss.tufts(size * size // 33, 6, ((100, 125, 72), (81, 109, 67), (121, 137, 81)))
    return moss


def bog(size):
    mud = Soil(size, 110, ((60, 58, 44), (79, 77, 56), (97, 93, 67)), 0.6)
    mud.puddles(0.36, (46, 65, 63), (111, 144, 135))
    mud.tufts(size * size // 150, 7, ((121, 137, 77), (100, 121, 67)))
    return mud


def silt(size):
    mud = Soil(size, 120, ((74, 67, 51), (95, 86, 65), (118, 107, 81)), 0.9)
    mud.stones(size * size // 2000, (0.8, 1.8), BROWN)
    return mud


def desert(size):
    sand = Soil(size, 130, ((128, 92, 58), (152, 112, 72), (172, 130, 86)), 0.55)
    sand.stones(size * size // 1444, (0.7, 2.2), ((150, 104, 70), (122, 84, 58), (174, 130, 92)))
    return sand


def clay(size):
    plain = Soil(size, 140, ((126, 84, 56), (146, 100, 66), (162, 116, 78)), 0.5)
    plain.cracks(size * size // 900, 0.5)
    return plain


def red_stone(size):
    stone = Soil(size, 150, ((106, 70, 50), (128, 86, 60), (146, 102, 72)), 0.9)
    stone.stones(size * size // 144, (0.9, 3.0), ((146, 98, 68), (120, 80, 58), (166, 120, 86)))
    return stone


def packed_sand(size):
    sand = Soil(size, 160, ((150, 116, 78), (168, 132, 90), (184, 148, 104)), 0.45)
    sand.stones(size * size // 2889, (0.6, 1.4), ((150, 112, 78),))
    return sand


def mountain(size):
    rock = Soil(size, 170, ((78, 80, 82), (98, 100, 100), (118, 118, 114)), 0.9)
    rock.cracks(size * size // 2600, 0.3)
    rock.stones(size * size // 722, (0.8, 2.6), GREY)
    rock.tufts(size * size // 433, 4, ((100, 112, 78), (84, 98, 68)))
    return rock


def snow(size):
    field = Soil(size, 180, ((158, 168, 180), (182, 190, 198), (202, 206, 210)), 0.6)
    field.stones(size * size // 2889, (0.8, 2.0), GREY)
    return field


def alpine(size):
    turf = Soil(size, 190, ((74, 82, 60), (92, 100, 70), (112, 116, 84)), 0.6)
    turf.tufts(size * size // 43, 4, ((110, 122, 80), (128, 134, 92)))
    turf.stones(size * size // 944, (0.8, 2.4), GREY)
    return turf


def dunes(size):
    sand = Soil(size, 200, ((158, 130, 86), (176, 148, 100), (192, 164, 114)), 1.0)
    sand.ripples((9 * size // 280, 16 * size // 280), 0.42)
    return sand


def flat_sand(size):
    sand = Soil(size, 210, ((152, 124, 82), (168, 140, 94), (184, 156, 108)), 0.5)
    sand.stones(size * size // 2333, (0.6, 1.8), ((150, 122, 86), (132, 106, 74)))
    return sand


def salt(size):
    pan = Soil(size, 220, ((166, 148, 118), (184, 168, 138), (200, 186, 158)), 0.5)
    pan.cracks(size * size // 620, 0.28, 0.9)
    return pan


def wasteland(size):
    ash = Soil(size, 230, ((76, 70, 64), (96, 88, 78), (114, 104, 92)), 0.8)
    ash.stones(size * size // 611, (0.7, 2.4), ((112, 104, 94), (88, 82, 76), (126, 106, 88)))
    ash.tufts(size * size // 433, 4, ((122, 116, 78), (106, 102, 72)))
    return ash


def rust(size):
    earth = Soil(size, 240, ((88, 64, 50), (110, 80, 60), (128, 96, 72)), 0.8)
    earth.stones(size * size // 778, (0.7, 2.0), BROWN)
    return earth


def slag(size):
    plain = Soil(size, 250, ((62, 62, 64), (80, 80, 80), (98, 96, 94)), 0.8)
    plain.cracks(size * size // 1300, 0.45)
    return plain


class Palette:
    """Its textures; the colour of its rocks; what covers them from above, and how much; the colours of grass and bushes;
    the things that lie about."""

    def __init__(self, ground, patches, track, stone, cover, grass, things):
        self.ground, self.patches, self.track = ground, patches, track
        self.stone, self.cover, self.grass, self.things = stone, cover, grass, things


PEBBLES = ("Pebbles1", "Pebbles2", "Pebbles3")

PALETTES = {
    "meadow": Palette(meadow, (meadow_dry, meadow_dirt), meadow_dirt, (118, 112, 100), ((86, 104, 46), 0.35), (122, 146, 62),
                      PEBBLES[:2] + ("Bush1", "Bush2", "Log")),
    "highland": Palette(highland, (heather, scree), scree, (122, 120, 116), ((96, 108, 70), 0.3), (122, 134, 86),
                        PEBBLES + ("Bush2", "Wall")),
    "autumn": Palette(autumn, (leaves, mould), mould, (112, 100, 86), ((116, 76, 40), 0.3), (150, 122, 62),
                      PEBBLES[:2] + ("Bush1", "Stump", "Log")),
    "swamp": Palette(swamp, (bog, silt), silt, (88, 92, 80), ((66, 90, 50), 0.5), (104, 126, 70), PEBBLES[:1] + ("Bush2", "Stump", "Log")),
    "desert": Palette(desert, (clay, red_stone), packed_sand, (144, 102, 74), ((178, 138, 96), 0.2), (140, 128, 76),
                      PEBBLES + ("Cactus", "Bones")),
    "mountain": Palette(mountain, (snow, alpine), scree, (112, 114, 118), ((196, 204, 212), 0.35), (108, 120, 84), PEBBLES + ("Bush2",)),
    "dunes": Palette(dunes, (flat_sand, salt), salt, (160, 130, 94), ((190, 164, 120), 0.3), (158, 144, 88), PEBBLES[:2] + ("Bones", "Scrap")),
    "wasteland": Palette(wasteland, (rust, slag), slag, (102, 96, 90), ((112, 86, 66), 0.2), (116, 110, 76),
                         PEBBLES + ("Scrap", "Pylon", "Wall")),
}
