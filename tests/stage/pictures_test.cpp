/*
 * Checks how pictures are played, loaded, coloured and drawn, by reading single pixels of a
 * BitmapData onto which they were drawn. The playback tests use frames whose colour is their own
 * number, so a list of pixels is a list of frames. The cache tests write a file, load it through a
 * RenderManager and compare the result with the bitmaps it was made from. The density of Sheet is
 * shared by all tests, so a test that changes it ends with 1.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "base/log.h"
#include "stage/pictures/bitmap_cache.h"
#include "stage/pictures/bitmap_place.h"
#include "stage/pictures/render_manager.h"

using namespace qor;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Returns a picture whose frames are single pixels. The colour of each pixel is the frame's number.
std::shared_ptr<const RenderPrototype> numberedFrames(int count) {
    std::vector<BitmapData> frames;
    frames.reserve(count);
    // Frame 3 gets the colour 0xFF000003. The alpha of 255 lets the number pass through the
    // drawing unchanged.
    for (int i = 1; i <= count; ++i) frames.emplace_back(1, 1, 0xFF000000 + i);
    return makePrototype("numbered", frames);
}

// Draws the current frame onto one pixel and masks out the alpha, which leaves the number that
// numberedFrames stored.
int shownFrame(const Render& render) {
    BitmapData screen(1, 1);
    screen.draw(render);
    return screen.pixel(0, 0) & 0xFFFFFF;
}

struct EndCounter : Listener {
    void count() { ++ends; }
    int ends = 0;
};

// Updates before it reads, so the first entry is the frame after the first update, not the one the
// render had before.
std::vector<int> playedFrames(Render& render, int updates) {
    std::vector<int> frames;
    for (int i = 0; i < updates; ++i) {
        render._update();
        frames.push_back(shownFrame(render));
    }
    return frames;
}

}  // namespace

TEST(Render, PlaysTheFramesOfItsLoop) {
    using Loop = RenderLoopDefinition;
    // The third number of a segment counts the repeats after the first pass: {3, 4, 2} shows 3, 4
    // three times. Frame 7 is outside the segments; it is reached after {5, 6} and stays.
    const std::vector<Loop::RenderLoop> held{{0, 2}, {3, 4, 2}, {5, 6}};
    const struct {
        Loop loop;
        int frames;
        std::vector<int> shownFrames;
        int ends;
    } cases[] = {
        {Loop(), 4, {1, 2, 3, 3, 3}, 2},  // never shows the last frame
        {Loop(Loop::SIMPLE_LOOP), 3, {1, 2, 3, 1, 2, 3, 1}, 2},
        {Loop(Loop::ADVANCED_LOOP_NO_REPEAT, held), 7, {1, 2, 3, 4, 3, 4, 3, 4, 5, 6, 7, 7, 7}, 2},
        {Loop(Loop::ADVANCED_LOOP, {{0, 5}, {6, 8, 1}}), 9, {1, 3, 5, 6, 8, 6, 8, 1, 3}, 1},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.loop._getLoopType());
        Render render(numberedFrames(expected.frames));
        EndCounter ends;
        render._ended.add(ends, &EndCounter::count);
        // The listener is already connected here, so an end in the very first update would be
        // counted too.
        render._setLoobDefinition(expected.loop);
        EXPECT_EQ(playedFrames(render, static_cast<int>(expected.shownFrames.size())), expected.shownFrames);
        EXPECT_EQ(ends.ends, expected.ends);
    }
}

TEST(Render, EndsARepeatingSegmentAfterTheCurrentPass) {
    Render render(numberedFrames(6));
    render._setLoobDefinition(
        {RenderLoopDefinition::ADVANCED_LOOP_NO_REPEAT, {{0, 1}, {2, 4, 9999}, {5, 6}}});
    // The 9999 repeats can't run out in ten updates, so only the call below can end the segment.
    // It comes while frame 3 is shown: the pass still finishes with 4, then 5 and 6 follow, and 6
    // stays.
    EXPECT_THAT(playedFrames(render, 6), ElementsAre(1, 2, 3, 4, 2, 3));
    render.goContinualPlayInAdvacedLoop(1);
    EXPECT_THAT(playedFrames(render, 4), ElementsAre(4, 5, 6, 6));
}

// The list is a sequence to wait for, not a set. The first update shows frame 1, but the list
// waits for 3, so nothing is reported. The 13 updates then contain 3, 4, 1 three times.
TEST(Render, RunsTheCallbackAtTheListedFramesInTheirOrder) {
    Render render(numberedFrames(4));
    render._setLoobDefinition(RenderLoopDefinition(RenderLoopDefinition::SIMPLE_LOOP));
    std::vector<int> reached;
    render._setCallBackWhenRenderOnFrame([&] { reached.push_back(render.currentFrame()); }, {3, 4, 1});
    playedFrames(render, 13);
    EXPECT_THAT(reached, ElementsAre(3, 4, 1, 3, 4, 1, 3, 4, 1));
}

TEST(RenderManager, RendersCanBeRemovedDuringAnUpdate) {
    struct Owner : Listener {
        // Runs inside the update of `first`, so it destroys the render that is emitting and one
        // that the manager has yet to reach.
        void drop() { first.reset(), second.reset(); }
        Own<Render> first, second;
    } owner;
    RenderManager manager;
    owner.first = make<Render>(numberedFrames(1));  // emits _ended in its first update
    owner.second = make<Render>(numberedFrames(5));
    Render third(numberedFrames(5));
    owner.first->_ended.add(owner, &Owner::drop);
    for (Render* render : {owner.first.get(), owner.second.get(), &third})
        manager._addRenderToUpdating(*render);
    manager._update();
    manager._update();
    // Two updates take the third render from frame 1 to 3. It would be behind if the removals made
    // the loop skip it, and ahead if it were updated twice.
    EXPECT_EQ(third.currentFrame(), 3);
    EXPECT_EQ(manager._getTotalUpdatingRenders(), 1);
    deleteReleased();
}

// Writes a bitmap cache file to the game's data folder and removes it after the test.
class BitmapCache : public testing::Test {
protected:
    BitmapCache() {
        // The target captures `this`, so the destructor has to remove it before m_log is
        // destroyed.
        addLogTarget(LogLevel::error, [this](const LogEvent& event) { m_log.emplace_back(event.text); });
        std::filesystem::create_directories(std::filesystem::path(m_path).parent_path());
    }
    ~BitmapCache() override {
        removeLogTargets();
        std::filesystem::remove(m_path);
    }
    // Replaces the whole file. The temporary stream is closed at the end of the statement, so the
    // file is complete when a test loads it.
    void write(std::span<const uint8_t> bytes) {
        std::ofstream(m_path, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    }

    // Each test has its own file, because tests run in parallel.
    const std::string m_name = testing::UnitTest::GetInstance()->current_test_info()->name();
    // Built from m_name, which therefore has to be declared first.
    const std::string m_path = bitmapCachePath(m_name);
    std::vector<std::string> m_log;
};

TEST_F(BitmapCache, StoresFramesInBothResolutions) {
    std::vector<BitmapData> frames, highResFrames;
    for (const int density : {1, 2}) {
        std::vector<BitmapData>& to = density == 1 ? frames : highResFrames;
        to.reserve(3);
        for (int i = 0; i < 3; ++i) to.emplace_back(9 * density, 7 * density);  // the third frame stays empty
        to[0].fill({2 * density, 3 * density, 5 * density, 6 * density}, 0xFF112233);
        // The last pixel, (8, 6) or (17, 13), is half transparent. A lost edge or a changed alpha
        // would show here.
        to[0].setPixel(9 * density - 1, 7 * density - 1, 0x80FF0000);
        to[1].setPixel(0, 0, 0xFFFFFFFF);
    }
    BitmapCacheWriter file;
    file.add("picture2", frames, highResFrames);
    write(file.file());

    RenderManager manager;
    manager._load(m_name);
    // The two arguments together form the stored name "picture2".
    const Own<Render> render = manager._getRender("picture", "2");
    ASSERT_EQ(render->totalFrames(), 3);
    // The bounds are those of the normal resolution, although frames of twice the size are stored
    // as well.
    EXPECT_EQ(render->localBounds(), (Rectangle{0, 0, 9, 7}));
    // The density 1 comes last, so that it remains set for later tests.
    for (const int density : {2, 1}) {
        Sheet::setDensity(density);
        for (int i = 0; i < 3; ++i) {
            render->gotoAndStop(i + 1);
            BitmapData screen(9 * density, 7 * density);
            // Scaling by the density makes one pixel of the stored frame cover exactly one pixel
            // of the screen, so the colours can be compared without tolerance.
            screen.draw(*render, Matrix::scaling(density, density));
            const BitmapData& expected = (density == 1 ? frames : highResFrames)[i];
            for (int y = 0; y < screen.height(); ++y)
                for (int x = 0; x < screen.width(); ++x)
                    EXPECT_EQ(screen.pixel(x, y), expected.pixel(x, y))
                        << density << ' ' << i << ' ' << x << ' ' << y;
        }
    }
}

TEST_F(BitmapCache, InvalidAndMissingFilesAreRefused) {
    const std::vector<BitmapData> frames = {BitmapData(3, 3, ~0u)}, highResFrames = {BitmapData(6, 6, ~0u)};
    BitmapCacheWriter file;
    file.add("whole", frames, highResFrames);
    file.add("cut", frames, highResFrames);
    const amf::Bytes bytes = file.file();
    RenderManager manager;
    EXPECT_THROW(manager._load(m_name), DataError);  // the file doesn't exist
    // The sizes must not exceed that of the file, because first() requires it. The last one lacks
    // a single byte.
    for (const size_t size : {size_t{0}, size_t{2}, size_t{20}, size_t{70}, bytes.size() - 1}) {
        write(std::span(bytes).first(size));
        EXPECT_THROW(manager._load(m_name), DataError) << size;
    }
    // Although the loads failed, both requests return a picture with an area. The log has exactly
    // one entry, so the second request isn't logged again.
    for (int i = 0; i < 2; ++i) EXPECT_FALSE(manager._getRenderPrototype("cut")->frame(1).sheetArea.empty());
    EXPECT_THAT(m_log, ElementsAre(HasSubstr("'cut'")));
}

// Black becomes 0033FF instead of staying black. The grey 404040 raises green from 0x33 to 0x5E,
// while red stays at 0 and blue at 255.
TEST(FilterMetod, PanelsGetThePlayersColor) {
    BitmapData panel(2, 1, 0xFF000000);
    panel.setPixel(1, 0, 0xFF404040);
    FilterMetod::_getColor(0x3A5BE2).applyTo(panel);
    EXPECT_EQ(panel.pixel(0, 0), 0xFF0033FF);
    EXPECT_EQ(panel.pixel(1, 0), 0xFF005EFF);
}

TEST(BitmapPlace, MarksAreDrawnAcrossTileBorders) {
    BitmapPlace place(25, 15, 10);
    const auto mark = makePrototype("mark", {BitmapData(4, 4, 0xFF00FF00)});
    // Covers 8 to 11 in both directions and so crosses the borders at x = 10 and y = 10.
    place._drawToBitmapBitmapData(*mark, 1, {8, 8});
    // Only 2 x 2 pixels of this mark lie inside, which gives 16 + 4 = 20 painted pixels.
    place._drawToBitmapBitmapData(*mark, 1, {-2, -2});
    BitmapData screen(25, 15);
    screen.draw(place);
    int painted = 0;
    for (int y = 0; y < 15; ++y)
        for (int x = 0; x < 25; ++x) {
            const bool expected = (x >= 8 && x < 12 && y >= 8 && y < 12) || (x < 2 && y < 2);
            EXPECT_EQ(screen.pixel(x, y) != 0, expected) << x << ' ' << y;
            painted += screen.pixel(x, y) != 0;
        }
    EXPECT_EQ(painted, 20);
}

// Each update takes 17 from the alpha, and 15 * 17 = 255. After the first update the old line has
// 238; 14 updates later it has 0, and the newer line has 255 - 14 * 17 = 17.
TEST(BitmapLine, LinesFadeWithin15Updates) {
    BitmapLine lines(400, 100);
    const auto alphaAt = [&](int x) {
        // A new screen for each reading, because drawing onto a used one would blend with the
        // earlier result.
        BitmapData screen(400, 100);
        screen.draw(lines);
        return screen.pixel(x, 50) >> 24;
    };
    lines._drawLine({190, 50}, {210, 50}, 0xFFFFFFFF);  // crosses the border of two tiles
    for (const int x : {190, 199, 200, 209}) EXPECT_EQ(alphaAt(x), 255u);
    lines._update();
    lines._drawLine({205, 50}, {195, 50}, 0xFFFFFFFF);
    EXPECT_EQ(alphaAt(190), 238u);
    EXPECT_EQ(alphaAt(200), 255u);  // the newer line replaces the colour where they overlap
    for (int i = 0; i < 14; ++i) lines._update();
    EXPECT_EQ(alphaAt(190), 0u);
    EXPECT_EQ(alphaAt(200), 17u);
    lines._update();
    EXPECT_EQ(alphaAt(200), 0u);
}

TEST(BitmapLine, NoLinesRemainAfterTheResolutionChanges) {
    BitmapLine lines(100, 100);
    lines._drawLine({20, 50}, {80, 30}, 0xFFFFFFFF);
    Sheet::setDensity(2);
    for (int i = 0; i < 15; ++i) lines._update();
    lines._drawLine({10, 10}, {20, 10}, 0xFFFFFFFF);  // shows the tile that contained the old line
    BitmapData screen(100, 100);
    screen.draw(lines);
    Sheet::setDensity(1);
    uint32_t left = 0;
    // The old line ran between the rows 30 and 50. The new one is in row 10, outside the rows
    // searched here.
    for (int y = 20; y < 60; ++y)
        for (int x = 0; x < 100; ++x) left = std::max(left, screen.pixel(x, y) >> 24);
    EXPECT_EQ(left, 0u);
}
