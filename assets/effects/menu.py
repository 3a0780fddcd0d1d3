"""Pictures of the multiplayer maps for the menu. They show the middle of the map at its full height."""
import glob
import os

import numpy
from PIL import Image, ImageFilter

from canvas import DENSITY, cloud, smoothstep
from register import picture

ASSETS = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..")
CELL, ROWS, COLUMNS = 35 * DENSITY, 16, 36
SIZE = (270, 120)


def ground(palette, seed):
    """Returns the ground with its patches, in the size of the picture."""
    def spread(name):
        tile = Image.open(os.path.join(ASSETS, "ground", palette, name)).convert("RGB")
        tile = numpy.asarray(tile, float) / 255
        return numpy.tile(tile, (-(-ROWS * CELL // tile.shape[0]), -(-COLUMNS * CELL // tile.shape[1]), 1))[:ROWS * CELL, :COLUMNS * CELL]
    whole = spread("ground.png")
    for i in (1, 2):
        where = smoothstep(0.15, 0.3, cloud(1280, seed + i, 2.1)).repeat(DENSITY, 0).repeat(DENSITY, 1)[:ROWS * CELL, :COLUMNS * CELL, None]
        whole = whole * (1 - where) + spread("patch_%d.png" % i) * where
    return Image.fromarray((whole * 255).astype("uint8")).convert("RGBA")


def stamps(pattern):
    """Yields rocks or plates, each with the point that lies at the top left corner of a cell."""
    for path in sorted(glob.glob(os.path.join(ASSETS, "ground", pattern))):
        x, y = path[path.rindex("@") + 1:-4].split(",")
        yield Image.open(path).convert("RGBA"), int(x) * DENSITY, int(y) * DENSITY


def battlefield(name, palette, seed):
    with open(os.path.join(ASSETS, "maps", name + ".map")) as file:
        grid = [line.strip() for line in file][-ROWS:]
    first = (len(grid[0]) - COLUMNS) // 2
    random = numpy.random.default_rng(seed)
    things = Image.new("RGBA", (COLUMNS * CELL, ROWS * CELL))
    shown = {"#": list(stamps(palette + "/rock_*")), "R": list(stamps(palette + "/plate_*"))}
    vein = Image.open(os.path.join(ASSETS, "sheets", "Effect_Economic_Resorces.24.png")).convert("RGBA")
    shown["$"] = [(vein.crop((0, 0, vein.height, vein.height)), 9 * DENSITY, 3 * DENSITY)]
    for sort in "$#R":
        for y in range(ROWS):
            for x in range(COLUMNS):
                if grid[y][first + x] == sort:
                    stamp, left, top = shown[sort][random.integers(len(shown[sort]))]
                    at = x * CELL - left, y * CELL - top
                    things.alpha_composite(stamp, (max(at[0], 0), max(at[1], 0)), (max(-at[0], 0), max(-at[1], 0)))
    border = Image.open(os.path.join(ASSETS, "sheets", "Effect_Map_Separator.png")).convert("RGBA")
    things.alpha_composite(border, ((COLUMNS * CELL - border.width) // 2, 0))
    whole = ground(palette, seed)
    shadow = Image.new("RGBA", things.size, (0, 0, 0, 255))
    shadow.putalpha(things.getchannel("A").point(lambda a: a // 2).filter(ImageFilter.GaussianBlur(3 * DENSITY)))
    left, down = 9 * DENSITY, 6 * DENSITY
    whole.alpha_composite(shadow.crop((left, 0, *shadow.size)), (0, down), (0, 0, shadow.width - left, shadow.height - down))
    whole.alpha_composite(things)
    return whole


def menu_picture(symbol, name, palette, seed):
    @picture(symbol, *SIZE, anchor=(0, 0), supersampling=1)
    def draw(c, t, frame):
        small = battlefield(name, palette, seed).resize(((SIZE[0] - 6) * c.supersampling, (SIZE[1] - 6) * c.supersampling), Image.LANCZOS).convert("RGB")
        c.box(0, 0, *SIZE, (0.03, 0.035, 0.045))
        c.box(1, 1, SIZE[0] - 1, SIZE[1] - 1, (0.5, 0.54, 0.58))
        c.box(2, 2, SIZE[0] - 2, SIZE[1] - 2, (0.03, 0.035, 0.045))
        c.colour[3 * c.supersampling:-3 * c.supersampling, 3 * c.supersampling:-3 * c.supersampling] = numpy.clip(numpy.asarray(small, float) / 255 * 1.12, 0, 1)


menu_picture("MainMenu_ICON_M_map01", "m_map_01_ZoziVirare", "mountain", 1)
menu_picture("MainMenu_ICON_M_map02", "m_map_02_DesertDessert", "dunes", 2)
menu_picture("MainMenu_ICON_M_map_03_Crossfire", "m_map_03_Crossfire", "wasteland", 3)
menu_picture("MainMenu_ICON_M_map_05_RollingStones", "m_map_05_RollingStones", "wasteland", 4)
