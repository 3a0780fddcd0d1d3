/*
 * Lets the player set the volumes of music and effects with two sliders. The sliders write
 * straight into the shared options, so a change is heard while dragging. The constructor first
 * copies the values into m_before, which makes Back possible; the options keeper is called by
 * Apply alone. show works the other way, moving the sliders to the current values, and must follow
 * a change that didn't come from them.
 */
#include <random>

#include "menu/main_menu.h"
#include "sound/sound_names.h"

namespace qor {
namespace {

constexpr MenuPlace PANEL{{80, 280}, {80, 200}, {80, 280}, {208, 280}};
constexpr MenuPlace MUSIC{{100, 300}, {100, 220}, {100, 300}, {228, 300}},
    SOUND{{100, 380}, {100, 300}, {100, 380}, {228, 380}},
    BACK{{100, 596}, {100, 516}, {100, 596}, {228, 596}},
    APPLY_TOP_RIGHT{{922, 596}, {922, 516}, {922, 596}, {1050, 596}};
constexpr int BUTTON_GAP = 4;

// A dragged volume slider reports its position once in this number of frames.
constexpr int REPORT_MUSIC_EVERY = 4, REPORT_SOUND_EVERY = 30;
constexpr const char* TEST_SOUNDS[] = {ExternalSoundDataNames::DESTROY_BUGGY,
                                       ExternalSoundDataNames::FIRE1_TANK,
                                       ExternalSoundDataNames::BUILT_TOWERDEFAULT};

}  // namespace

// Volumes change at once; "Apply" saves them, "Back" restores the previous ones.
class ScreenOptionsMenu : public MenuScreen {
public:
    explicit ScreenOptionsMenu(QORMainMenu& menu) : MenuScreen(menu), m_before(menu.options._getAll()) {
        addOwnedAt(makeSymbol("options_panel"), PANEL.current());
        addAt(m_music, MUSIC.current());
        addAt(m_sound, SOUND.current());
        m_music.slider.moved = [&menu](double volume) { menu.options._saveMusicVolume(volume); };
        m_sound.slider.moved = [this](double volume) {
            m_menu.options._saveSoundEffectsVolume(volume);
            // Music is heard anyway, but effects need a sample to judge the volume by. The
            // remainder by 3 gives an index from 0 to 2.
            m_menu.sounds._addSound(TEST_SOUNDS[m_dice() % std::size(TEST_SOUNDS)]);
        };
        show();

        const auto goBack = [&menu] { menu._gotoScreen(QORMenuScreens::MAIN_MENU); };
        addButtonWithSound(SMALL_BUTTON, "Back", BACK, [this, goBack] {
            m_menu.options._saveAll(m_before);
            goBack();
        });
        MenuButton& apply = addButtonWithSound(MEDIUM_BUTTON, "Apply", APPLY_TOP_RIGHT, [&menu, goBack] {
            menu.optionsKeeper._keep(menu.options);
            goBack();
        });
        apply.x -= apply.width();
        MenuButton& byDefault = addButtonWithSound(MEDIUM_BUTTON, "Default", APPLY_TOP_RIGHT, [this] {
            // Empty braces stand for a default-constructed set of values. They take effect at once
            // but aren't kept until Apply, and Back still restores m_before.
            m_menu.options._saveAll({});
            show();
        });
        // Stands to the left of Apply: if Apply is at 772 and this button is 150 wide, 772 - 4 -
        // 150 gives 618.
        byDefault.x = apply.x - BUTTON_GAP - byDefault.width();

        m_title = &addTitle("title_options");
    }

    // The title's fade alone decides when the screen may be replaced, so gone is handed to it.
    void _fadeOut(std::function<void()> gone) override { m_title->_fadeOut(std::move(gone)); }

private:
    void show() {
        m_music.slider._setPosition(m_menu.options._getMusicVolume());
        m_sound.slider._setPosition(m_menu.options._getSoundEffectsVolume());
    }

    // Taken before the sliders can change anything, and const, so it holds the values from when
    // the screen was opened.
    const OptionsModel::Values m_before;
    TitleSlider* m_title;
    DragSliderGraphics m_music{"music volume", 0, REPORT_MUSIC_EVERY};
    DragSliderGraphics m_sound{"sound volume", 0, REPORT_SOUND_EVERY};
    std::minstd_rand m_dice{std::random_device{}()};
};

Own<MenuScreen> newOptionsScreen(QORMainMenu& menu) { return make<ScreenOptionsMenu>(menu); }

}  // namespace qor
