/*
 * Checks what is needed to bring the application up: settings derived from platform and screen
 * size, the root sprite that waits for a usable stage, the GlobalStage wrappers, and the
 * conversion of bitmaps to bytes. Events are mostly verified by counting them in an EventCounter.
 * SettingsMaster and GameConfig are used through static members, so what one test sets there is
 * visible to the next.
 */
#include <gtest/gtest.h>

#include "base/config.h"
#include "base/errors.h"
#include "display/bitmap.h"
#include "display/bitmap_helper.h"
#include "display/global_stage.h"
#include "display/root_sprite.h"
#include "display/software_renderer.h"

using namespace qor;

namespace {

struct EventCounter : Listener {
    int count = 0;
    void onEvent() { ++count; }
    void onPointerEvent(PointerEvent&) { ++count; }
    void onError(UncaughtError& event) {
        ++count;
        event.handled = true;
    }
};

}  // namespace

TEST(Settings, DependOnPlatformAndScreenSize) {
    const struct {
        const char* version;
        int width, height;
        std::string_view os, quality;
        unsigned type, rate;
        int shift;
    } cases[] = {
        {"LNX 1", 1280, 752, OS::COMPUTER, "ultra", ScreenType::_1280x752, 30, 0},
        {"MAC", 1280, 750, OS::COMPUTER, "ultra", ScreenType::_1280x752, 30, 0},
        {"AND", 1024, 912, OS::ANDROID, "ipad", ScreenType::_1024x912, 24, 35},
        {"QNX", 1024, 768, OS::QNX, "ipad", ScreenType::_1024x768, 24, 35},
        {"xyz", 800, 600, OS::OTHER, "ipad", ScreenType::_invalid, 30, 0},
    };
    for (const auto& c : cases) {
        SettingsMaster::_init(Stage(c.width, c.height), c.version);
        EXPECT_EQ(SettingsMaster::_os, c.os) << c.version;
        EXPECT_EQ(SettingsMaster::_graphicsQuality, c.quality);
        EXPECT_EQ(SettingsMaster::_screenType, c.type);
        EXPECT_EQ(SettingsMaster::_frameRate, c.rate);
        EXPECT_EQ(SettingsMaster::_gameStageShift._y, c.shift);
        EXPECT_EQ(SettingsMaster::_registrationSource, std::string(c.version, 3) + "$v0.2.3");
        // The speed makes up for the lower frame rate: 30 / 24 = 1.25.
        EXPECT_DOUBLE_EQ(GameConfig::GAME_SPEED, c.rate == 24 ? 1.25 : 1);
    }
    // Game settings outlive this test, so they are put back for the others.
    GameConfig::reset();
}

TEST(RootSprite, StartsTheApplicationWhenTheStageHasItsRealSize) {
    // Has no explicit size yet, so adding the root below must not start the application.
    Stage stage;
    int startCount = 0;
    FilledRectangle view(1024, 768, 0xFF123456);
    Qor_BetaSprite root([&](Qor_BetaSprite& self) {
        ++startCount;
        self._addViewAt(view, 3);
    });
    stage.add(root);
    EXPECT_EQ(startCount, 0);
    // The new size triggers the start callback, which puts the view on the stage.
    stage.setSize(1024, 768);
    EXPECT_EQ(startCount, 1);

    SoftwareRenderer screen(stage);
    screen.draw();
    EXPECT_EQ(screen.pixels().pixel(3, 3), 0xFF123456);

    EventCounter counter;
    root._uncaughtError.add(counter, &EventCounter::onError);
    // The exception doesn't reach the test; it arrives at the root's error signal.
    callSafely([] { throw Error("x"); });
    EXPECT_EQ(counter.count, 1);
    root._removeView(view);
    // Removing a view that is already gone has no effect.
    root._removeView(view);
    EXPECT_EQ(view.parent(), nullptr);
}

TEST(GlobalStage, ForwardsNoEventsAfterItsDisposal) {
    Stage stage(300, 200);
    GlobalStage menu(&stage), battle(&stage);
    GlobalStageMock mock;
    EventCounter menuCounter, battleCounter;
    menu._release.add(menuCounter, &EventCounter::onPointerEvent);
    battle._release.add(battleCounter, &EventCounter::onPointerEvent);
    battle._onEnterFrame.add(battleCounter, &EventCounter::onEvent);
    mock._onEnterFrame.add(menuCounter, &EventCounter::onEvent);
    stage.input.release({7.9, 5});
    stage.enterFrame();
    // Only the release is counted. The frame listener hangs on the mock, which passes on no events
    // from the stage.
    EXPECT_EQ(menuCounter.count, 1);
    EXPECT_EQ(battleCounter.count, 2);
    // Fractions are cut off, so 7.9 becomes 7.
    EXPECT_EQ(battle._mouseX(), 7);

    // Detaches only this wrapper. The other one still forwards events of the same stage.
    battle._dispose();
    stage.input.release({5, 5});
    stage.enterFrame();
    EXPECT_EQ(menuCounter.count, 2);
    EXPECT_EQ(battleCounter.count, 2);
    EXPECT_EQ(battle._width(), 0);
    EXPECT_EQ(battle._getStage(), nullptr);
    // Has no effect after the disposal, as the rate of the shared stage is still 30 below.
    battle._setFrameRate(5);
    EXPECT_EQ(menu._getFrameRate(), 30u);
    EXPECT_THROW(GlobalStage(nullptr), ArgumentError);
}

TEST(BitmapHelper, RawBytesAreReadBackAndInvalidBytesAreRejected) {
    BitmapData bitmap(2, 1, 0x80FF0000);
    bitmap.setPixel(1, 0, 0xFF0000FF);
    std::vector<uint8_t> bytes = BitmapDataHelper::_toByteArray(bitmap);
    // The width comes first as four bytes, highest first, then each pixel as alpha, red, green,
    // blue. The height isn't stored but follows from the length.
    EXPECT_EQ(bytes, (std::vector<uint8_t>{0, 0, 0, 2, 0x80, 0xFF, 0, 0, 0xFF, 0, 0, 0xFF}));
    // Three extra bytes don't fill a row of 2 * 4 bytes, so they are ignored and the height stays
    // 1.
    bytes.insert(bytes.end(), 3, 9);
    const auto back = BitmapDataHelper::_fromByteArray(bytes);
    EXPECT_EQ(back->height(), 1);
    EXPECT_EQ(back->pixel(0, 0), 0x80FF0000);
    for (const std::vector<uint8_t>& bad :
         {std::vector<uint8_t>{}, {0, 0, 0, 0, 1, 2, 3, 4}, {0, 0, 0, 2, 1, 2, 3, 4}, {255, 255, 255, 255}})
        EXPECT_THROW(BitmapDataHelper::_fromByteArray(bad), DataError);
}

TEST(BitmapHelper, AJpegHasTheSizeAndColourOfItsBitmap) {
    const BitmapData bitmap(40, 20, 0xFF2060C0);
    const auto back = BitmapDataHelper::_fromByteArrayJPG(BitmapDataHelper::_toByteArrayJPG(bitmap));
    EXPECT_EQ(back->width(), 40);
    EXPECT_EQ(back->height(), 20);
    // JPEG is lossy, so the blue channel may differ slightly. The format has no alpha either, so
    // the result is opaque.
    EXPECT_NEAR(back->pixel(9, 9) & 255, 0xC0, 4);
    EXPECT_EQ(back->pixel(9, 9) >> 24, 255u);
}
