/*
 * Runs the menu with the volume sliders, the exit and, in multiplayer battles, a report of the
 * opponent's photo. The panel is on display only while the menu is open: _open() and _close() add
 * and remove it together with the holds that pause the battle and block the pointer. `m_question`
 * owns the latest question. Once the battle is decided, the menu closes and stays closed.
 */
#include "battle/notices/options_menu.h"

#include "display/settings.h"
#include "gui/texts.h"

namespace qor {
namespace {

constexpr int TOP = 120;

// The named child must exist; if it isn't an Interactive, the cast throws std::bad_cast.
Interactive& partOf(const Clip& drawing, std::string_view name) {
    return dynamic_cast<Interactive&>(*drawing.child(name));
}

}  // namespace

// The sliders use parts of `m_sliders`, so it must be declared before `m_effects` and `m_music`.
MiniOptions::MiniOptions(BattleGui& gui)
    : m_gui(gui),
      m_switch("GUI_Menu_In_Game_Settings", "", [this] { _isOpened() ? _close() : _open(); }),
      m_sliders(makeSymbol("GUI_Options_SoundComponet")),
      m_texts(makeSymbol("GUI_InGameOptions_TextLayOut")),
      m_exit("GUI_Minioption_Button", "Exit Game", [this] { askToLeave(); }),
      m_close("GUI_Minioption_Button", "Close", [this] { _close(); }),
      m_effects(partOf(*m_sliders, "_soundControlDrag"), partOf(*m_sliders, "_soundControlLine"),
                gui.options._getSoundEffectsVolume()),
      m_music(partOf(*m_sliders, "_musicControlDrag"), partOf(*m_sliders, "_musicControlLine"),
              gui.options._getMusicVolume()) {
    add(m_switch);
    m_panel.addOwned(makeSymbol("GUI_InGameOptions_Backgorund"));
    m_panel.addAt(*m_sliders, {43, 100});
    m_panel.addAt(*m_texts, {0, 23});
    m_panel.addAt(m_exit, {235, 320});
    m_panel.addAt(m_close, {-5, 320});
    m_panel.x = (SettingsMaster::_screenWidth - m_panel.width()) / 2;
    m_panel.y = TOP;

    m_effects.moved = [this](double volume) { m_gui.options._saveSoundEffectsVolume(volume); };
    m_music.moved = [this](double volume) { m_gui.options._saveMusicVolume(volume); };
    gui.stage._keyDown.add(*this, &MiniOptions::onKey);
    gui._battleDecided.add(*this, &MiniOptions::onDecided);
    if (gui.isMultiplayer) addReport();
}

void MiniOptions::addReport() {
    Avatar& avatar = m_gui.avatars._getAvatar(m_gui.opponent._getOwner()._getName());
    m_report = make<Container>();
    m_report->addOwnedAt(makeSymbol("GUI_InGameOptions_Report"), {9, 213});
    m_report->addOwnedAt(make<AvatarSprite>(avatar, 70), {44, 223});
    m_report->addOwnedAt(make<ClipButton>("GUI_Minioption_Button", "Report", [this] { askToReport(); }),
                         {163, 259});
    m_panel.add(*m_report, 1);  // above the panel's background
    findTextField(*m_texts, "_reportInfo").setText("Does your opponent's photo offend you?");
}

void MiniOptions::askToReport() {
    m_question = make<AlertPopup>("Are you sure you want to report this user for photo abuse?", "", [this] {
        m_gui._reportUserRequested(m_gui.opponent._getOwner()._getName());
        // Releases the whole report section with its button, so the player can't report the photo
        // again in this battle.
        m_report = nullptr;
        findTextField(*m_texts, "_reportInfo").setText("");
    });
    add(*m_question);
}

void MiniOptions::_open() {
    if (m_isBattleDecided) return;
    add(m_panel);
    // The flags are held as long as these two objects exist, so _close() must reset both, or the
    // battle would stay paused.
    m_pause.emplace(m_gui.paused);
    m_pointerBlock.emplace(m_gui.pointerBlocked);
    m_gui.panels._opened(GuiCoordinator::OPTIONS);
}

void MiniOptions::_close() {
    // A question that is still unanswered goes away with the menu.
    m_question = nullptr;
    remove(m_panel);
    // The sliders change `options` with each move, but it is handed to the keeper only here.
    m_gui.optionsKeeper._keep(m_gui.options);
    m_pause.reset();
    m_pointerBlock.reset();
    m_gui.panels._closed(GuiCoordinator::OPTIONS);
}

void MiniOptions::askToLeave() {
    // Leaving a recorded battle loses nothing, so no consequence is named.
    const char* const consequence = m_gui.isRecorded ? "" : "You will lose this battle.";
    m_question = make<AlertPopup>("Are you sure you want to exit?", consequence, [this] {
        _close();
        m_gui._gaveUp();
    });
    add(*m_question);
}

// The Back key of a device opens the menu instead of closing the program.
void MiniOptions::onKey(KeyEvent& event) {
    if (event.code != Key::BACK) return;
    // Back is consumed even if the menu is already open or can't open any more. It doesn't close
    // the menu.
    event.defaultPrevented = true;
    if (!_isOpened()) _open();
}

// An open options menu would be hidden behind the picture of victory or defeat, and keep the battle paused.
void MiniOptions::onDecided(bool) {
    if (_isOpened()) _close();
    // From here on, _open() returns at once, so neither the button nor Back can pause a decided
    // battle.
    m_isBattleDecided = true;
}

}  // namespace qor
