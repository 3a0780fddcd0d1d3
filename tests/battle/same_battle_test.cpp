/*
 * Plays the same list of orders four times, with no view, with a picture, and on the driven screen
 * without and with pointer input, and compares the hashes of the worlds. The runs stop by tick
 * count, since worlds of different age would differ anyway.
 */
#include <gtest/gtest.h>

#include <random>

#include "tools/battle/headless_battle.h"
#include "tools/battle/orders.h"
#include "tools/drive/driver.h"

namespace qor {
namespace {

constexpr const char* ORDERS = "tests/tools/wins/camp1lev5_easy.txt";
constexpr int TICKS = 2000;

uint64_t runWithoutScreen(IBattleView& view, RenderManager* pictures = nullptr) {
    HeadlessBattle run("camp1lev5", "easy", 30, view);
    // Pictures require a BattleView: for another view, the cast to a reference throws.
    if (pictures) dynamic_cast<BattleView&>(view)._begin(run.world(), *pictures);
    const auto orders = readOrders(ORDERS);
    while (run.ticks() < TICKS) {
        run.tick();
        // Several orders can share a tick. An empty answer means that the order was accepted.
        for (auto [order, end] = orders.equal_range(run.ticks()); order != end; ++order)
            EXPECT_EQ(run.order(order->second), "");
    }
    return run.world().hash();
}

// The screen must not affect the simulation. The pointer presses nothing that gives an order.
uint64_t runWithScreen(bool movesPointer) {
    Driver driver;
    driver.play({"battle camp1lev5 easy", ("orders " + std::string(ORDERS)).c_str()});
    LogicalWorld& world = driver.battle().world;
    // The default seed makes the pointer's path repeatable.
    std::mt19937 random;
    for (int frame = 0; world._getCurrentTick() < TICKS; ++frame) {
        if (movesPointer) {
            driver.stage().input.move({double(random() % 1024), double(random() % 768)});
            if (frame % 50 == 0) driver.play({"press 160 700", "move 20 700", "release 160 700"});
            if (frame % 70 == 0) driver.play({"click Tower_Button_Normal", "key A", "key ESCAPE"});
        }
        // The commands above may have advanced the battle, and a frame beyond TICKS would change
        // the hash.
        if (world._getCurrentTick() < TICKS) driver.frame();
    }
    return world.hash();
}

TEST(SameBattle, ABattleRunsTheSameWithAndWithoutPictureAndScreen) {
    IBattleView noView;
    const uint64_t expected = runWithoutScreen(noView);
    ISoundEngine silence;
    RenderManager pictures;
    pictures._load();
    BattleView picture(silence);
    EXPECT_EQ(runWithoutScreen(picture, &pictures), expected);
    EXPECT_EQ(runWithScreen(false), expected);
    EXPECT_EQ(runWithScreen(true), expected);
}

}  // namespace
}  // namespace qor
