"""The list of all pictures of the models, with their sizes and ground points."""
from drawing import BODY, SHADOW, SKIN

HEADINGS = 36

# Units and towers that turn. The frames show all directions clockwise, beginning with up.
# name: (file, macro, body, shadow), both with width, height, and x and y of the ground point. A fifth number shortens the
# shadow. Aircraft have no shadow here.
TURNING = {
    "GEntity_Light_Level1": ("zabak", "Zabak", (23, 21, 12.5, 12.5), (25, 25, 16.5, 10.5)),
    "GEntity_Light_Level3": ("buggy", "Buggy", (25, 23, 13.5, 12.5), (28, 25, 17, 10.5)),
    "GEntity_Medium_Level1": ("tank", "Tank", (34, 29, 18, 15.5), (34, 34, 21, 14)),
    "GEntity_Heavy_Level1": ("fractor", "Fractor", (50, 45, 26, 24.5), (43, 43, 28, 14)),
    "GEntity_Air_Level1": ("kamikaze", "Kamikaze", (40, 36, 20, 23), None),
    "GEntity_Air_Level2": ("raptor", "Raptor", (50, 44, 25, 22), None),
    "GEntity_tower_metal_level1": ("rocket", "Rocket", (36, 43, 20, 28.5), (31, 29, 25, 4, 0.75)),
    "GEntity_tower_nometal_level1": ("laser", "Laser", (35, 48, 19.5, 30), (35, 31, 29, 6, 0.75)),
    "GEntity_tower_nometal_O_level1": ("laser", "LaserRing", (36, 48, 18, 32), (19, 25, 22.5, 7.5, 0.5)),
    "GEntity_tower_antiAir_level1": ("antiair", "AntiAir", (43, 52, 23.5, 35), (47, 42, 30, 16, 0.65)),
}
# Towers whose frames play in a loop. After the shadow follow the numbers of frames of the body and of the shadow.
LOOPING = {
    "GEntity_tower_parez": ("parez", "Parez", (35, 35, 19.5, 19.5), (19, 14, 21.5, 0), 1, 1),
    "GEntity_tower_parez_critical": ("healer", "Healer", (33, 44, 17.5, 29), (26, 25, 28, 3.5), 30, 30),
    "GEntity_tower_parez_slow": ("slow", "Slow", (35, 44, 18.5, 28), (23, 22, 26.5, 2), 30, 1),
}
# Guns that turn separately from their unit. name of the unit: (file, macro, (width, height, x and y of the ground point))
GUNS = {
    "GEntity_Light_Level3": ("buggy", "BuggyGun", (23, 19, 11.5, 14.5)),
    "GEntity_Medium_Level1": ("tank", "TankGun", (41, 35, 21.5, 22.5)),
}
# The building site: (name, macro, (width, height, x and y of the ground point, length of the shadow), render pass, frames)
SITE = (
    ("Effect_BuildAnimation_2", "SiteWorks", (37, 51, 17, 31.1), BODY, 164),
    ("Effect_BuildAnimation_2_Skin", "SiteWorks", (37, 51, 17, 31.1), SKIN, 164),
    ("Effect_BuildAnimation_2_Background", "SiteGround", (39, 50, 17.5, 30), BODY, 164),
    ("Effect_BuildAnimation_2_Shadow", "SiteWorks", (50, 42, 34, 13, 0.9), SHADOW, 164),
    ("Effect_BuildAnimation", "SiteShort", (41, 49, 20.5, 24.5), BODY, 69),
)
# Towers at the build cursor.
GHOSTS = {
    "Gui_BuildIcon_tower_metal_level1": ("rocket", "Rocket", (36, 44, 20, 29)),
    "Gui_BuilIcon_tower_nometal_level1": ("laser", "Laser", (36, 48, 20, 30)),
    "Gui_tower_antiAir_level1": ("antiair", "AntiAir", (44, 52, 24, 35)),
    "Gui_BuildIcon_tower_parez": ("parez", "Parez", (36, 36, 20, 20)),
    "Gui_BuildIcon_tower_parez_critical": ("healer", "Healer", (34, 44, 18, 29)),
    "Gui_BuildIcon_tower_parez_slow": ("slow", "Slow", (36, 44, 19, 28)),
}


class Picture:
    """One picture file: the frames of a model in one render pass."""

    def __init__(self, name, model, macro, frame, render_pass=BODY, count=1, turning=False):
        self.name, self.model, self.macro, self.render_pass = name, model, macro, render_pass
        self.size, self.ground = frame[:2], frame[2:4]
        self.shadow_length = frame[4] if len(frame) > 4 else 1
        self.count, self.turning = count, turning

    def file(self):
        name = self.name
        if self.model != "site":
            name += "@%d,%d" % (2 * self.ground[0], 2 * self.ground[1])  # the game reads the ground point from the file's name
        if self.count > 1:
            name += ".%d" % self.count
        return name + ".png"


def pictures():
    found = []
    for stem, (model, macro, body, shadow) in TURNING.items():
        found.append(Picture(stem + "_comp", model, macro, body, BODY, HEADINGS, True))
        found.append(Picture(stem + "_skin", model, macro, body, SKIN, HEADINGS, True))
        if shadow:
            found.append(Picture(stem + "_shadow", model, macro, shadow, SHADOW, HEADINGS, True))
    for stem, (model, macro, gun) in GUNS.items():
        found.append(Picture(stem + "_comp_top", model, macro, gun, BODY, HEADINGS, True))
    for stem, (model, macro, body, shadow, count, shadows) in LOOPING.items():
        found.append(Picture(stem + "_comp", model, macro, body, BODY, count))
        found.append(Picture(stem + "_skin", model, macro, body, SKIN, count))
        found.append(Picture(stem + "_shadow", model, macro, shadow, SHADOW, shadows))
    found += [Picture(name, "site", macro, frame, render_pass, count) for name, macro, frame, render_pass, count in SITE]
    found += [Picture(name, model, macro, frame) for name, (model, macro, frame) in GHOSTS.items()]
    return found
