#include "display/stage.h"
#include "display/symbol.h"
#include "menu/account/camera.h"
#include "menu/main_menu.h"

namespace qor {
namespace {

constexpr MenuPlace PANEL{{100, 284}, {100, 229}, {100, 174}, {228, 284}},
    CLEAN{{660, 339}, {660, 284}, {660, 229}, {788, 339}},
    PHOTO{{660, 409}, {660, 354}, {660, 299}, {788, 409}},
    BACK{{100, 596}, {100, 531}, {100, 486}, {228, 596}},
    SAVE{{732, 596}, {732, 531}, {732, 486}, {860, 596}};

constexpr int BIG = 200, SMALL = 50;

}  // namespace

// The player takes a picture of himself, which all others see.
class ScreenAvatarCreator : public MenuScreen {
public:
    explicit ScreenAvatarCreator(QORMainMenu& menu)
        : MenuScreen(menu),
          m_panel(makeSymbol("avatar_panel")),
          m_film(part("_videoContainer")),
          m_video(m_camera.picture) {
        addAt(*m_panel, PANEL.current());
        m_video.smooth = true;
        m_video.resize(BIG, BIG);
        m_film.add(m_video);
        part("_iconBigContainer").add(m_big);
        part("_iconSmallContainer").add(m_small);

        const auto goBack = [&menu] { menu._gotoScreen(QORMenuScreens::MAIN_MENU); };
        addButton(MEDIUM_BUTTON, "Clean", CLEAN, [this] { show(nullptr); });
        addButton(MEDIUM_BUTTON, "Photo", PHOTO, [this] { takePhoto(); });
        addButton(SMALL_BUTTON, "Back", BACK, goBack);
        addButton(MEDIUM_BUTTON, "Save", SAVE, [this, goBack] {
            if (m_photo) m_menu.online.avatars._uploadAvatar(m_menu.profile._profileName, m_photo);
            goBack();
        });

        if (SettingsMaster::_screenType != ScreenType::_1024x912) addTitle("title_create_avatar");
        show(menu.online.avatars._getAvatar(menu.profile._profileName)._getBitmapData());
        addedToStage.add(*this, &ScreenAvatarCreator::begin);
    }

private:
    Clip& part(const char* which) { return dynamic_cast<Clip&>(*m_panel->child(which)); }

    void begin() { stage()->enterFrame.add(*this, &ScreenAvatarCreator::film); }
    void film() { m_camera.update(); }

    // Without a camera it would be black, and nothing brings the old avatar back.
    void takePhoto() {
        if (!m_camera.hasFilmed()) return;
        m_photo = std::make_shared<BitmapData>(BIG, BIG, 0xFF000000);
        m_photo->draw(m_film, {}, Blend::normal, true);
        show(m_photo);
    }

    void show(const std::shared_ptr<const BitmapData>& picture) {
        part("_flashAnimation").play(2, false);
        m_big.pixels = picture ? BitmapDataHelper::_scale(*picture, BIG, BIG) : nullptr;
        m_small.pixels = picture ? BitmapDataHelper::_scale(*picture, SMALL, SMALL) : nullptr;
    }

    Own<Clip> m_panel;
    Clip& m_film;
    Camera m_camera;
    Bitmap m_video, m_big, m_small;
    std::shared_ptr<BitmapData> m_photo;  // the latest one
};

Own<MenuScreen> newAvatarCreator(QORMainMenu& menu) { return make<ScreenAvatarCreator>(menu); }

}  // namespace qor
