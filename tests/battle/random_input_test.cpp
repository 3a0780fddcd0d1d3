/*
 * Feeds random input to battles in several layouts and levels, and checks that such a run throws
 * once the state of the battle was changed past the orders.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "tools/drive/driver.h"

// A short version of tools/drive/random_input.sh.
TEST(RandomInput, RandomInputCausesNoErrorInAnyLayout) {
    qor::Driver game;
    int seed = 0;
    for (const char* layout : {"1024x768", "1024x600", "1024x912", "1280x752"})
        for (const char* level : {"Tutorial", "camp1lev5"}) {
            SCOPED_TRACE(fmt::format("{} on {}", level, layout));
            game.run(fmt::format("layout {}", layout));
            game.run(fmt::format("battle {} easy", level));
            // The seed counts from 1 to 8, so each combination gets its own input, which stays the
            // same in later runs.
            game.run(fmt::format("randomInput 300 {}", ++seed));
        }
}

TEST(RandomInput, RandomInputFailsIfTheBattleWasChangedWithoutAnOrder) {
    qor::Driver game;
    game.run("battle camp1lev5 easy");
    game.battle().player._getResources()._setGold(1);
    EXPECT_THROW(game.run("randomInput 10"), qor::Error);
}
