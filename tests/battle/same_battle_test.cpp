#include <gtest/gtest.h>

#include <random>

#include "tools/battle/headless_battle.h"
#include "tools/battle/orders.h"
#include "tools/drive/driver.h"

namespace qor {
namespace {

constexpr const char* ORDERS = "tests/tools/wins/camp1lev5_easy.txt";
constexpr int TICKS = 2000;

uint64_t without(IBattleView& view, RenderManager* pictures = nullptr) {
    HeadlessBattle run("camp1lev5", "easy", 30, view);
    if (pictures) dynamic_cast<BattleView&>(view)._begin(run.world(), *pictures);
    const auto orders = readOrders(ORDERS);
    while (run.ticks() < TICKS) {
        run.tick();
        for (auto [order, end] = orders.equal_range(run.ticks()); order != end; ++order)
            EXPECT_EQ(run.order(order->second), "");
    }
    return run.world().hash();
}

// Screens only look. The pointer goes everywhere, but presses nothing that gives an order.
uint64_t withScreen(bool wildPointer) {
    Driver driver;
    driver.play({"battle camp1lev5 easy", ("orders " + std::string(ORDERS)).c_str()});
    LogicalWorld& world = driver.battle().world;
    std::mt19937 dice;
    for (int frame = 0; world._getCurrentTick() < TICKS; ++frame) {
        if (wildPointer) {
            driver.stage().input.move({double(dice() % 1024), double(dice() % 768)});
            if (frame % 50 == 0) driver.play({"press 160 700", "move 20 700", "release 160 700"});
            if (frame % 70 == 0) driver.play({"click Tower_Button_Normal", "key A", "key ESCAPE"});
        }
        if (world._getCurrentTick() < TICKS) driver.frame();
    }
    return world.hash();
}

TEST(SameBattle, WithScreenWithItsPictureAloneAndWithNeither) {
    IBattleView nobody;
    const uint64_t expected = without(nobody);
    ISoundEngine silence;
    RenderManager pictures;
    pictures._load();
    BattleView picture(silence);
    EXPECT_EQ(without(picture, &pictures), expected);
    EXPECT_EQ(withScreen(false), expected);
    EXPECT_EQ(withScreen(true), expected);
}

}  // namespace
}  // namespace qor
