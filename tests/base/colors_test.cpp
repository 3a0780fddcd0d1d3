#include "base/colors.h"

#include <gtest/gtest.h>

using namespace qor;

TEST(Colors, OfPlayersAreKnownByTheirCode) {
    EXPECT_EQ(ColorDefinition::_getColor(ColorDefinition::BLUE), 0x3A5BE2u);
    EXPECT_EQ(ColorDefinition::_getColorAsInt("5"), 5);
    for (const char* none : {"", "0", "6", "x", "11"}) {
        EXPECT_EQ(ColorDefinition::_getColor(none), 0u) << none;
        EXPECT_EQ(ColorDefinition::_getColorAsInt(none), 0) << none;
    }
}
