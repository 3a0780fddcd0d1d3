/*
 * Tests the objects on the battlefield one kind at a time: drawing order, animations, entities,
 * health bars, shots, bases and selection. The fixture gives each test a new Gstage, but the
 * loaded pictures are shared. Objects are put on a layer, time passes through update(), and the
 * result is read from the layer's children, from weak references or from the number of updating
 * renders. Objects with their own _update() must be advanced by the test itself.
 */
#include <gtest/gtest.h>

#include "base/files.h"
#include "base/log.h"
#include "display/bitmap_helper.h"
#include "display/stage.h"
#include "stage/base_on_map.h"
#include "stage/gentity.h"
#include "stage/shots.h"

using namespace qor;

namespace {

class Battlefield : public testing::Test {
protected:
    static RenderManager& pictures() {
        static RenderManager loaded;
        // The initialiser of a static variable runs once, so the pictures are loaded on the first
        // call and reused by all tests.
        static const bool once = (loaded._load(), true);
        (void)once;
        return loaded;
    }

    void update(int ticks) {
        for (; ticks > 0; --ticks) stage._update();
        // Released objects are deleted here, and this is what empties the weak references that the
        // tests look at.
        deleteReleased();
    }
    std::span<DisplayObject* const> in(StageLayer layer) const {
        return dynamic_cast<const Container*>(stage.children()[layer])->children();
    }

    Gstage stage{pictures(), {2000, 560}, Quality()};
    // The manager is shared by the tests, so its number of updating renders is only meaningful
    // compared with this value, taken while the stage is still empty.
    const int before = pictures()._getTotalUpdatingRenders();
};

}  // namespace

TEST_F(Battlefield, UnitsLowerOnTheScreenAreDrawnInFront) {
    FilledRectangle far(10, 10, 0), near(10, 10, 0), between(10, 10, 0);
    far.y = 100;
    near.y = 500;
    between.y = 300;
    // The order of adding differs from the order by y, so the indices below can't be right by
    // chance.
    for (FilledRectangle* box : {&near, &far, &between}) stage._addGraphicsContainerToStage(*box, UNIT_EARTH);
    EXPECT_EQ(far.index(), 0);
    EXPECT_EQ(between.index(), 1);
    EXPECT_EQ(near.index(), 2);
    far.y = 600;
    // Moving an object doesn't sort the layer by itself; ticks have to pass first.
    update(30);
    EXPECT_EQ(between.index(), 0);
    EXPECT_EQ(near.index(), 1);
    EXPECT_EQ(far.index(), 2);
}

TEST_F(Battlefield, AnimationsEndByThemselvesOrWhenTheirOwnerEndsThem) {
    const WeakRef<Animation> explosion = stage._addAmimation("EFFECT_EXPLOSTION_2", EFFECT_EARTH, {300, 300});
    const WeakRef<Animation> beam = stage._addAmimation("laserStart", EFFECT_EARTH, {300, 300});
    const WeakRef<Animation> mine = stage._addAmimation("Effect_Gold_Mining", EFFECT_EARTH, {300, 300});
    // After 15 ticks the explosion is still playing. The other two animations repeat until
    // _finish() is called.
    update(15);
    EXPECT_TRUE(explosion);
    update(300);
    EXPECT_FALSE(explosion);
    ASSERT_TRUE(beam);
    ASSERT_TRUE(mine);
    beam->_finish();
    mine->_finish();
    update(2);
    EXPECT_TRUE(beam);  // still plays its last frames
    EXPECT_FALSE(mine);
    update(30);
    EXPECT_FALSE(beam);
    EXPECT_EQ(pictures()._getTotalUpdatingRenders(), before);
}

TEST_F(Battlefield, UnknownAnimationsAndLooksAreLoggedOnce) {
    int errors = 0;
    // The target refers to a local variable and must be removed before the test ends.
    addLogTarget(LogLevel::error, [&](const LogEvent&) { ++errors; });
    for (int i = 0; i < 3; ++i) {
        stage._addAmimation("no such thing", EFFECT_EARTH, {1, 1})._setAngle(90);
        update(1);
    }
    GEntity unknownEntity(stage, "no such look", "1", {100, 100}, {});
    unknownEntity._setAngle(20);
    unknownEntity._setGraphicsFreeze(true);
    // Without a known look there is no muzzle, so the entity's own position is returned.
    EXPECT_EQ(unknownEntity._getGunPostion(), (IntPoint{100, 100}));
    removeLogTargets();
    // One error for the animation, in spite of three attempts, and one for the look.
    EXPECT_EQ(errors, 2);
}

TEST_F(Battlefield, ShotsStartAtTheMuzzle) {
    const struct {
        std::string_view look;
        int angle;
        IntPoint muzzle;
    } cases[] = {
        {"GEntity_tower_metal_level1", 0, {97, 179}},    {"GEntity_tower_metal_level1", 90, {109, 189}},
        {"GEntity_tower_nometal_level1", 45, {98, 174}}, {"GEntity_Light_Level3", 90, {110, 200}},
        {"GEntity_Light_Level1", 90, {100, 200}},        {"GEntity_tower_parez_critical", 90, {100, 183}},
    };
    // The muzzles are absolute. The first tower stands at {100, 200}, so its muzzle is 3 pixels to
    // the left and 21 above at 0 degrees, but 9 to the right and 11 above at 90 degrees.
    for (const auto& c : cases) {
        GEntity entity(stage, c.look, "2", {100, 200}, {});
        entity._setGunAngle(c.angle);
        EXPECT_EQ(entity._getGunPostion(), c.muzzle) << c.look << " at " << c.angle;
    }
}

TEST_F(Battlefield, GunsTurnInTheShorterDirectionWithinTheGivenTicks) {
    GEntity buggy(stage, "GEntity_Light_Level3", "2", {500, 300}, {});
    buggy._setGunAngle(315);
    const IntPoint target{600, 200};  // direction: 45 degrees
    // From 315 to 45 degrees it is 90 degrees through 0, but 270 the other way. With two ticks
    // left, the gun turns by half of the 90 degrees; the next call, with one tick left, turns it
    // by the rest.
    buggy._setGunAngleByPoint(target, 2);
    EXPECT_EQ(buggy._getGunPostion(), (IntPoint{500, 291}));  // the gun points up, to 0 degrees
    buggy._setGunAngleByPoint(target, 1);
    EXPECT_EQ(buggy._getGunPostion(), (IntPoint{507, 293}));
}

TEST_F(Battlefield, HealthBarsFadeOutAfterAChangeUnlessTheHealthIsLow) {
    using Bar = HealthBar;
    // The bar goes out between 100 and 121 ticks after the change. At 30 % it still does, at 29 %
    // it stays, so health counts as low below 30 %.
    const struct {
        int health;
        Bar::Mode mode;
        int ticks;
        bool visible;
    } cases[] = {
        {80, Bar::AUTOMATIC, 100, true},  {80, Bar::AUTOMATIC, 121, false},   {29, Bar::AUTOMATIC, 500, true},
        {30, Bar::AUTOMATIC, 121, false}, {80, Bar::PERNAMENT_ON, 500, true},
    };
    for (const auto& c : cases) {
        Bar bar(stage, Bar::GENTITY);
        // A new bar is hidden until something changes. From the second case on, this also checks
        // that the previous bar has left the layer.
        EXPECT_TRUE(in(GRAPHICS_GUI).empty());
        bar._setHealth(c.health);
        bar._setHealthBarView(c.mode);
        for (int i = 0; i < c.ticks; ++i) bar._update();
        EXPECT_EQ(!in(GRAPHICS_GUI).empty(), c.visible) << c.health << " % after " << c.ticks << " ticks";
    }
}

TEST_F(Battlefield, ProjectilesFollowTheirTargetAndHitAfterTheirFlightTime) {
    for (const std::string_view id : {"rocket", "SLOW_SHOT_RANDOM_START"}) {
        FlyShot shot(stage, *_getFlycShotSettings(id), {100, 100}, {400, 100},
                     {EFFECT_EARTH, EFFECT_EARTH, UNIT_AIR}, 12);
        const DisplayObject& body = *in(UNIT_AIR).back();
        IntPoint target{400, 100};
        // The flight takes 12 ticks: these 11 updates return true, and the twelfth, below, reports
        // the hit by returning false.
        for (int i = 1; i < 12; ++i) {
            target._y += 20;
            EXPECT_TRUE(shot._update(target)) << id << " at tick " << i;
        }
        EXPECT_NEAR(body.y, target._y, 100);  // the target has moved by 220 pixels
        EXPECT_FALSE(shot._update(target));
        // The explosion is the newest object on its layer and must be where the target is now, at
        // y = 320, not where it was when the shot was fired.
        const DisplayObject& burst = *in(EFFECT_EARTH).back();
        EXPECT_NEAR(burst.x, target._x, 8);
        EXPECT_NEAR(burst.y, target._y, 8);
    }
}

TEST_F(Battlefield, BeamsReachFromTheGunToTheTarget) {
    FreeShot beam(stage, *_getFreeShotSettings("laserPernament"), {100, 100}, {100, 300},
                  {EFFECT_EARTH, EFFECT_EARTH, UNIT_AIR});
    const DisplayObject& ray = *in(UNIT_AIR).back();
    EXPECT_NEAR(ray.bounds().y, 100, 1);
    EXPECT_NEAR(ray.bounds().height, 200, 1);
    // Turns the beam from vertical to horizontal, so the length must now appear as width: 400 -
    // 100 = 300.
    beam._updatePosition({100, 100}, {400, 100});
    EXPECT_NEAR(ray.bounds().x, 100, 1);
    EXPECT_NEAR(ray.bounds().width, 300, 1);
}

TEST_F(Battlefield, OnlyContinuousBeamsLastUntilTheyAreRemoved) {
    for (const std::string_view id : {"laserPernament", "laserImpulse", "FlagShot"}) {
        FreeShot beam(stage, *_getFreeShotSettings(id), {100, 100}, {100, 300},
                      {EFFECT_EARTH, EFFECT_EARTH, EFFECT_EARTH});
        update(60);
        // After 60 ticks, the layer must be empty exactly for those beams that say they end by
        // themselves.
        EXPECT_EQ(in(EFFECT_EARTH).empty(), beam.endsByItself()) << id;
        // Also called for beams that are already over, which must do no harm.
        beam._remove();
        update(60);
        EXPECT_TRUE(in(EFFECT_EARTH).empty()) << id;
    }
}

TEST_F(Battlefield, ARemovedBeamDisappearsWithin8Ticks) {
    // The beam is removed at different ages, because the limit must hold whatever part of its
    // animation is playing.
    for (const int held : {1, 5, 9, 20, 100}) {
        FreeShot beam(stage, *_getFreeShotSettings("laserPernament"), {100, 100}, {100, 300},
                      {EFFECT_EARTH, EFFECT_EARTH, UNIT_AIR});
        update(held);
        EXPECT_FALSE(in(UNIT_AIR).empty()) << held;
        beam._remove();
        update(8);
        EXPECT_TRUE(in(UNIT_AIR).empty()) << held;
    }
}

TEST_F(Battlefield, BasesShowMoreDamageWithFewerLives) {
    BaseOnMap base(stage, *_getBaseGraphics("CLASSIC_BASE_LEFT"), {0, 280}, "3", 30);
    // With 30 lives, the picture changes between 23 and 22 (77 and 73 %) and between 16 and 15 (53
    // and 50 %). The last case goes up from 0 to 16 lives, so a repaired base must also lose its
    // smoke and alarm again.
    const struct {
        // The animated pictures are ten lamps, light, radar, smoke and the health bar's alarm.
        int lives, state, animatedPictures;
    } cases[] = {{30, 1, 12}, {23, 1, 12}, {22, 2, 12}, {15, 3, 13}, {7, 4, 14}, {0, 5, 14}, {16, 2, 12}};
    const auto& building = dynamic_cast<const SheetBitmap&>(*in(AURA_EARTH).front());
    for (const auto& c : cases) {
        base._updateLifes(c.lives);
        const std::string file = basePictureFile("Building_BaseLeft_Classic", "3", c.state);
        // Compares pixels, because the expected sheet is read from its file separately and is
        // another object.
        EXPECT_EQ(BitmapDataHelper::_toByteArray(building.sheet->pixels()),
                  BitmapDataHelper::_toByteArray(readSheet(dataFolder() + "/" + file)->pixels()))
            << c.lives << " lives";
        for (int i = 0; i < 200; ++i) {
            base._update();
            update(1);
        }
        EXPECT_EQ(pictures()._getTotalUpdatingRenders() - before, c.animatedPictures) << c.lives << " lives";
    }
}

TEST_F(Battlefield, AClickSelectsAnObjectAndCtrlAddsToTheSelection) {
    struct SelectionListener : Listener {
        void selected(const std::vector<IUserData>& objects) { counts.push_back(objects.size()); }
        std::vector<size_t> counts;
    } listener;
    Stage screen(1280, 752);
    screen.add(stage);
    FilledRectangle ground(2000, 560, 0xFF000000);
    // Gives the last click something to hit that isn't an entity.
    stage._addGraphicsContainerToStage(ground, MAP_SKIN);
    stage._selectedIUserData.add(listener, &SelectionListener::selected);
    const GEntity one(stage, "GEntity_tower_parez", "1", {300, 300}, {});
    const GEntity other(stage, "GEntity_tower_parez", "1", {400, 300}, {});
    const auto click = [&](Point at, bool ctrl) {
        screen.input.setModifiers(ctrl, false);
        screen.input.press(at);
        screen.input.release(at);
    };
    click({310, 290}, false);
    click({400, 300}, true);
    click({300, 300}, false);
    click({350, 300}, false);  // on the ground between the towers
    // The listener hears the size of the whole selection: one tower, two with Ctrl, one again
    // because a plain click replaces the selection, and none after the click on the ground.
    EXPECT_EQ(listener.counts, (std::vector<size_t>{1, 2, 1, 0}));
}
