/*
 * Gives menu screens shared helpers that create a button or title, add it to the screen and return
 * a reference to it. A place is resolved once, for the layout that is current during the call.
 */
#include "menu/screen.h"

#include "menu/main_menu.h"
#include "sound/sound_names.h"

namespace qor {

MenuButton& MenuScreen::addButton(const MenuButtonStyle& style, const char* caption, const MenuPlace& place,
                                  std::function<void()> onClick) {
    return addOwnedAt(make<MenuButton>(style, caption, std::move(onClick)), place.current());
}

MenuButton& MenuScreen::addButtonWithSound(const MenuButtonStyle& style, const char* caption,
                                           const MenuPlace& place, std::function<void()> onClick) {
    ISoundEngine& sounds = m_menu.sounds;
    // Both handlers capture the sound engine itself, not this screen, so the engine must outlive
    // the button. `click` is moved in because onClick ends with this call.
    MenuButton& button = addButton(style, caption, place, [&sounds, click = std::move(onClick)] {
        sounds._addSound(ExternalSoundDataNames::MAINMENU_CLICK_BIGBUTTON);
        click();
    });
    button.entered = [&sounds] { sounds._addSound(ExternalSoundDataNames::MAINMENU_ROLLOVER_BIGBUTTON); };
    return button;
}

TitleSlider& MenuScreen::addTitle(const char* drawing, std::optional<Point> place) {
    TitleSlider& title = addOwned(make<TitleSlider>(makeSymbol(drawing), place));
    title._fadeIn();
    return title;
}

}  // namespace qor
