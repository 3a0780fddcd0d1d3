"""Pictures that must exist, although nothing shows them: one empty pixel a frame."""
from register import picture

ONE_FRAME = (
    "DestroyPlace_1", "Effect_LightExplosion1", "Effect_Hit_1", "Effect_Hit_3", "Effect_HitFlagFadeOut_1",
    "Effect_Nuclear_Bomb_1", "Effect_Light_Nuclear_1", "FreeShot_Laser_tin_start", "FreeShot_Laser_tin_end",
    "Effect_Rocket_Launch_1", "Effect_ElipseLaunch_1", "Effect_LaserSphere_1", "Effect_Tower_AA_Fire", "FlyShot_BigShot_1",
    "FlyShot_MediumShot_1", "FlyShot_MediumShot_2", "Animation_Cursor_Nuclear", "Effect_Tower_Heal_On_Healer", "Effect_Shield_1",
    "Effect_Shining_1", "Building_fade_01", "Effect_Smoke_Animation", "GUI_CheckPoint_Draging", "Gui_Minimap_Alert",
    "Gui_BuildProgressBar", "Gui_selectedEntity", "Icon_SinglePlayer_Map_item", "Icon_SinglePlayer_Map_01",
    "Icon_SinglePlayer_Map_02", "MainMenu_Test_Animacia",
)


def nothing(c, t, frame):
    pass


for name in ONE_FRAME:
    picture(name, 1, 1)(nothing)
picture("Effect_LoopTest", 1, 1, 30)(nothing)
