/*
 * Waits for the battle's decision, then fades in the picture of victory or defeat in the player's
 * colour and plays the matching sound. In multiplayer battles, it also takes over the container of
 * the announcements.
 */
#include "battle/notices/end_picture.h"

#include "base/colors.h"
#include "display/settings.h"
#include "display/tween.h"
#include "sound/sound_names.h"

namespace qor {
namespace {

constexpr int FADE_FRAMES = 10;
constexpr PerLayout<double> TOP{80, 2, 30, 80};
constexpr int BOARD_OFFSET = 200;  // pixels from the picture's top to the announcement

// Indices: whether the player has won, and whether the player's colour is red.
constexpr const char* PICTURES[][2] = {{"Gui_DefeatScreen_Background", "Gui_DefeatScreen_Red"},
                                       {"Gui_VictoryScreen_Background", "Gui_VictoryScreen_Red"}};

}  // namespace

EndPicture::EndPicture(BattleGui& gui, Container& board) : m_gui(gui), m_board(board) {
    gui._battleDecided.add(*this, &EndPicture::onDecided);
}

void EndPicture::onDecided(bool won) {
    const bool isRed = m_gui.player._getOwner()._getColor() == ColorDefinition::RED;
    // Both bools serve as indices: a red player who has lost gets [0][1], "Gui_DefeatScreen_Red".
    m_picture = makeSymbol(PICTURES[won][isRed]);
    addAt(*m_picture, {(SettingsMaster::_screenWidth - m_picture->width()) / 2, TOP.current()});
    m_picture->alpha = 0;
    tween(*m_picture, FADE_FRAMES, {{&DisplayObject::alpha, 1}});
    if (m_gui.isMultiplayer) {
        // Added after the picture, and so in front of it. With a top of 80, the announcements
        // start at 280.
        addAt(m_boardPlace, {0, TOP.current() + BOARD_OFFSET});
        m_boardPlace.add(m_board);
    }
    m_gui.sounds._addSound(won ? ExternalSoundDataNames::VICTORY_SCREEN
                               : ExternalSoundDataNames::FAIL_SCREEN);
}

}  // namespace qor
