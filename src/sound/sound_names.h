/*
 * Keeps one macro list of sounds and expands it twice, so that the constants and the list of ids
 * can't drift apart. Each expansion defines SOUND(name, id) to produce the text it needs, passes
 * it to QOR_SOUNDS and undefines it again. Other code refers to a sound through a constant, while
 * _getSoundDictonary() walks the list of ids to find the files. A new sound therefore needs one
 * new entry and a file named after its id. DEFAULTSOUND must stay in the list, because SoundEngine
 * looks it up with at(), which throws if the key is absent.
 */
#pragma once

#include <string_view>
#include <vector>

// All sounds of the game. The id is the name of the sound's file without ".ogg", and is used in battle
// configurations.
// clang-format off
#define QOR_SOUNDS(SOUND) \
    SOUND(DEFAULTSOUND, "DefaultSound") \
    SOUND(DEFAULTMUTESOUND, "DefaultMuteSound") \
    SOUND(SOUNDTRACK_FIGHT, "_SoundTrack_Fight") \
    SOUND(SOUNDTRACK_MAINMENU, "_SoundTrack_MainMenu") \
    SOUND(FIRE1_ROCKETTOWERLEVEL1, "Fire1_RocketTowerLevel1") \
    SOUND(FIRE1_ROCKETTOWERLEVEL1_EXPLOSION, "Fire1_RocketTowerLevel1_explosion") \
    SOUND(FIRE2_ROCKETTOWERLEVEL1, "Fire2_RocketTowerLevel1") \
    SOUND(FIRE2_ROCKETTOWERLEVEL1_EXPLOSION, "Fire2_RocketTowerLevel1_explosion") \
    SOUND(FIRE1_PAREZSLOW, "Fire1_ParezSlow") \
    SOUND(FIRE1_PAREZSLOW_EXPLOSION, "Fire1_ParezSlow_explosion") \
    SOUND(FIRE2_PAREZSLOW, "Fire2_ParezSlow") \
    SOUND(FIRE2_PAREZSLOW_EXPLOSION, "Fire2_ParezSlow_explosion") \
    SOUND(FIRE1_ANTIAIRTOWERLEVEL1, "Fire1_AntiAirTowerLevel1") \
    SOUND(FIRE2_ANTIAIRTOWERLEVEL1, "Fire2_AntiAirTowerLevel1") \
    SOUND(FIRE1_LASERTOWERLEVEL1, "Fire1_LaserTowerLevel1") \
    SOUND(FIRE2_LASERTOWERLEVEL1, "Fire2_LaserTowerLevel1") \
    SOUND(FIRE1_TANK, "Fire1_Tank") \
    SOUND(FIRE1_TANK_EXPLOSION, "Fire1_Tank_explosion") \
    SOUND(FIRE1_BUGGY, "Fire1_Buggy") \
    SOUND(FIRE1_BUGGY_EXPLOSION, "Fire1_Buggy_explosion") \
    SOUND(FIRE1_RAPTOR, "Fire1_Raptor") \
    SOUND(FIRE1_RAPTOR_EXPLOSION, "Fire1_Raptor_explosion") \
    SOUND(DESTROY_ROCKETTOWERLEVEL1, "Destroy_RocketTowerLevel1") \
    SOUND(DESTROY_PAREZ, "Destroy_Parez") \
    SOUND(DESTROY_PAREZ_SLOW, "Destroy_Parez_Slow") \
    SOUND(DESTROY_PAREZ_CRITICAL, "Destroy_Parez_Critical") \
    SOUND(DESTROY_ANTIAIRTOWERLEVEL1, "Destroy_AntiAirTowerLevel1") \
    SOUND(DESTROY_LASERTOWERLEVEL1, "Destroy_LaserTowerLevel1") \
    SOUND(DESTROY_TANK, "Destroy_Tank") \
    SOUND(DESTROY_ZABAK, "Destroy_Zabak") \
    SOUND(DESTROY_ZABAK_SELFDESTROY, "Destroy_Zabak_selfDestroy") \
    SOUND(DESTROY_BUGGY, "Destroy_Buggy") \
    SOUND(DESTROY_FRACTOR, "Destroy_Fractor") \
    SOUND(DESTROY_FRACTOR_SELFDESTROY, "Destroy_Fractor_selfDestroy") \
    SOUND(DESTROY_KAMIKADZE, "Destroy_Kamikadze") \
    SOUND(DESTROY_KAMIKADZE_SELFDESTROY, "Destroy_Kamikadze_selfDestroy") \
    SOUND(DESTROY_RAPTOR, "Destroy_Raptor") \
    SOUND(BUILT_TOWERDEFAULT, "Built_TowerDefault") \
    SOUND(BUILT_TOWERDEFAULT_PAREZ, "Built_TowerDefault_parez") \
    SOUND(BUILT_TOWERDEFAULT_NEUTRAL, "Built_TowerDefault_neutral") \
    SOUND(MAINMENU_ROLLOVER_BIGBUTTON, "MainMenu_RollOver_bigButton") \
    SOUND(MAINMENU_CLICK_BIGBUTTON, "MainMenu_Click_bigButton") \
    SOUND(MAINMENU_CLICK_SELECTED_GRAPHICS_DETAILS, "MainMenu_Click_Selected_graphics_details") \
    SOUND(MAINMENU_SOUNDVOLUME, "MainMenu_SoundVolume") \
    SOUND(PLAYER_LEVELUP, "Player_LevelUp") \
    SOUND(CLICK_NOSKILLPOINTS, "Click_NoSkillPoints") \
    SOUND(CLICK_BUYUPGRADE, "Click_BuyUpgrade") \
    SOUND(BOJOVY_PODMAZ, "Bojovy_podmaz") \
    SOUND(CRITIKAL, "Critikal") \
    SOUND(HEAL, "Heal") \
    SOUND(LASER_1, "Laser_1") \
    SOUND(MODE_SWITCH, "Mode_switch") \
    SOUND(OTOCKA_1, "Otocka_1") \
    SOUND(OTOCKA_2, "Otocka_2") \
    SOUND(POSKODENE_ZAKLADNA_1, "Poskodene_zakladna_1") \
    SOUND(POSTAVENIE_VEZE, "Postavenie_veze") \
    SOUND(RADAR, "Radar") \
    SOUND(REAKTOR, "Reaktor") \
    SOUND(TAZBA_SUROVIN, "Tazba_surovin") \
    SOUND(UPGRADE, "Upgrade") \
    SOUND(ZAKAZ, "Zakaz") \
    SOUND(ZAKLADNA_1, "Zakladna_1") \
    SOUND(ZAKLADNA_2, "Zakladna_2") \
    SOUND(VYLEPSENIE_VEZE, "Vylepsenie_veze") \
    SOUND(GUI_ATTACK, "Gui_attack") \
    SOUND(GUI_DO_SLOTU, "Gui_do_slotu") \
    SOUND(GUI_CHAT, "Gui_chat") \
    SOUND(GUI_PORTAL_2, "Gui_portal_2") \
    SOUND(GUI_PRIJEM_SUROVIN, "Gui_prijem_surovin") \
    SOUND(GUI_STAVANIE_JEDNOTIEK, "Gui_stavanie_jednotiek") \
    SOUND(GUI_TRIPLE_BUTTON, "Gui_triple_button") \
    SOUND(GUI_UPGRADE_CENTER, "Gui_upgrade_center") \
    SOUND(GUI_ZO_SLOTU, "Gui_zo_slotu") \
    SOUND(GUI_SIRENA, "Gui_sirena") \
    SOUND(GUI_UPGRADE_MALY, "Gui_upgrade_maly") \
    SOUND(GUI_ATTACK_2, "Gui_attack_2") \
    SOUND(BUILDING_BOOM, "Building_boom") \
    SOUND(LEVEL_UP_HRACA, "Level_up_hraca") \
    SOUND(LOW_ATTACK, "Low_attack") \
    SOUND(PAREZ_TAZENIE, "Parez_tazenie") \
    SOUND(GUI_PORTAL, "Gui_portal") \
    SOUND(FAIL_SCREEN, "Fail_screen") \
    SOUND(VICTORY_SCREEN, "Victory_screen") \
    SOUND(PLAYER_ENTERED_LOBBY, "PLAYER_ENTERED_LOBBY") \
    SOUND(PLAYER_LEAVED_LOBBY, "PLAYER_LEAVED_LOBBY")
// clang-format on

namespace qor {

// The values are string literals that live as long as the program, so a string_view made from one
// can be kept as a map key. Comparing such a view with a constant compares the characters, not the
// addresses.
struct ExternalSoundDataNames {
// Turns SOUND(HEAL, "Heal") into a constant HEAL with the value "Heal". Two entries with the same
// name wouldn't compile, but two with the same id would, and they would share one dictionary
// entry.
#define SOUND(name, id) static constexpr const char* name = id;
    // This expansion must come before GUI_SELECT_ENTITY, which needs MODE_SWITCH to be declared
    // already. That alias isn't in the list itself, so it doesn't cause its file to be read a
    // second time.
    QOR_SOUNDS(SOUND)
#undef SOUND
    static constexpr const char* GUI_SELECT_ENTITY = MODE_SWITCH;
};

// The vector is built on the first call. All callers share it, since a static variable of an
// inline function is the same object in every source file.
inline const std::vector<std::string_view>& _getAllSoundNames() {
// Keeps only the id and adds a comma. The comma after the last id is allowed in a braced list.
#define SOUND(name, id) id,
    static const std::vector<std::string_view> all = {QOR_SOUNDS(SOUND)};
#undef SOUND
    return all;
}

}  // namespace qor
