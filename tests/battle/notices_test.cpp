#include <gmock/gmock.h>

#include "tools/drive/driver.h"

namespace qor {
namespace {

using testing::ElementsAre;

// A mission in which nothing happens by itself for a while.
struct NoticesTest : testing::Test {
    void SetUp() override { driver.run("battle camp1lev1 easy"); }

    ResourceLogic& resources() { return driver.battle().player._getResourceLogic(); }

    Driver driver;
};

TEST_F(NoticesTest, CountersEndOnTheTrueValues) {
    ResourcesContainer& container = resources()._getResourceContainer();
    const auto showsAll = [&] {
        driver.run("wait 40");
        EXPECT_TRUE(driver.shown('"' + std::to_string(int(container._gold())) + '"'));
        EXPECT_TRUE(driver.shown('"' + std::to_string(container._lifes()) + '"'));
        EXPECT_TRUE(driver.shown("\"+" + std::to_string(int(container._income() * 24)) + '"'));
    };
    driver.game().battle()->_stopEngine();
    showsAll();
    resources()._addGold(2345);
    resources()._removeLifes(1);
    EXPECT_FALSE(driver.shown('"' + std::to_string(int(container._gold())) + '"'));  // it counts
    showsAll();
    resources()._addGold(-4000);
    showsAll();
}

}  // namespace
}  // namespace qor
