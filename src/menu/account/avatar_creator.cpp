/*
 * Shows the camera's live picture and turns it into an avatar. Once the screen is on the stage,
 * the camera is updated every frame, and the video display shares its bitmap. The Photo button
 * copies that display into a new bitmap, which appears in a large and a small preview, and Save
 * uploads it under the profile's name.
 */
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

constexpr int LARGE = 200, SMALL = 50;

}  // namespace

// Takes a photo with the camera, for the player's avatar.
class ScreenAvatarCreator : public MenuScreen {
public:
    explicit ScreenAvatarCreator(QORMainMenu& menu)
        : MenuScreen(menu),
          m_panel(makeSymbol("avatar_panel")),
          m_videoHolder(part("_videoContainer")),
          m_video(m_camera.picture) {
        addAt(*m_panel, PANEL.current());
        m_video.smooth = true;
        m_video.resize(LARGE, LARGE);
        m_videoHolder.add(m_video);
        part("_iconBigContainer").add(m_big);
        part("_iconSmallContainer").add(m_small);

        const auto goBack = [&menu] { menu._gotoScreen(QORMenuScreens::MAIN_MENU); };
        addButton(MEDIUM_BUTTON, "Clean", CLEAN, [this] { show(nullptr); });
        addButton(MEDIUM_BUTTON, "Photo", PHOTO, [this] { takePhoto(); });
        addButton(SMALL_BUTTON, "Back", BACK, goBack);
        addButton(MEDIUM_BUTTON, "Save", SAVE, [this, goBack] {
            // Without a photo taken on this screen nothing is uploaded, so the player keeps the
            // old avatar.
            if (m_photo) m_menu.online.avatars._uploadAvatar(m_menu.profile._profileName, m_photo);
            goBack();
        });

        if (SettingsMaster::_screenType != ScreenType::_1024x912) addTitle("title_create_avatar");
        show(menu.online.avatars._getAvatar(menu.profile._profileName)._getBitmapData());
        // The stage, and with it the frame signal, can't be reached from the constructor, so the
        // updates begin when the screen is added.
        addedToStage.add(*this, &ScreenAvatarCreator::begin);
    }

private:
    Clip& part(const char* which) { return dynamic_cast<Clip&>(*m_panel->child(which)); }

    void begin() { stage()->enterFrame.add(*this, &ScreenAvatarCreator::updateVideo); }
    void updateVideo() { m_camera.update(); }

    // Does nothing without a camera: a black photo would replace the player's avatar.
    void takePhoto() {
        if (!m_camera.hasPicture()) return;
        m_photo = std::make_shared<BitmapData>(LARGE, LARGE, 0xFF000000);
        // Drawing the holder instead of the camera's bitmap includes the scaling of the video from
        // 400 to 200 pixels.
        m_photo->draw(m_videoHolder, {}, Blend::normal, true);
        show(m_photo);
    }

    void show(const std::shared_ptr<const BitmapData>& picture) {
        part("_flashAnimation").play(2, false);
        // Each preview gets its own scaled copy, and null empties both.
        m_big.pixels = picture ? BitmapDataHelper::_scale(*picture, LARGE, LARGE) : nullptr;
        m_small.pixels = picture ? BitmapDataHelper::_scale(*picture, SMALL, SMALL) : nullptr;
    }

    Own<Clip> m_panel;
    Clip& m_videoHolder;
    // m_video is built from this camera's picture, so m_camera must be declared first.
    Camera m_camera;
    Bitmap m_video, m_big, m_small;
    std::shared_ptr<BitmapData> m_photo;  // null until a photo is taken
};

Own<MenuScreen> newAvatarCreator(QORMainMenu& menu) { return make<ScreenAvatarCreator>(menu); }

}  // namespace qor
