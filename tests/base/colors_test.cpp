/*
 * Tests the colours of player codes and the arithmetic on packed colours, where each channel takes
 * eight bits. The expected numbers also fix how fractions are cut and what happens outside a
 * channel's range.
 */
#include "base/colors.h"

#include <gtest/gtest.h>

using namespace qor;
using namespace qor::ColorConverter;

TEST(Colors, UnknownPlayerColorCodesAreBlack) {
    EXPECT_EQ(ColorDefinition::_getColor(ColorDefinition::BLUE), 0x3A5BE2u);
    EXPECT_EQ(ColorDefinition::_getColorAsInt("5"), 5);
    for (const char* none : {"", "0", "6", "x", "11"}) {
        EXPECT_EQ(ColorDefinition::_getColor(none), 0u) << none;
        EXPECT_EQ(ColorDefinition::_getColorAsInt(none), 0) << none;
    }
}

TEST(Colors, MixerBlendsByAlpha) {
    // In the last case the alphas add up, 0x40 + 0x40 = 0x80. Blue becomes 0x40, and red 64 * 191
    // / 255 = 47.9, cut to 0x2F.
    const struct {
        uint32_t top, bottom, mixed;
    } cases[] = {{0x00FFFFFF, 0xFF102030, 0xFF102030},
                 {0xFFFFFFFF, 0xFF102030, 0xFFFFFFFF},
                 {0x80FF0000, 0xFF0000FF, 0xFF80007F},
                 {0x400000FF, 0x40FF0000, 0x802F0040}};
    for (const auto& c : cases) EXPECT_EQ(_colorMixer(c.top, c.bottom), c.mixed) << std::hex << c.top;
    // The list runs from bottom to top, so this is the third case above.
    EXPECT_EQ(_batchColorMixer({0xFF0000FF, 0x80FF0000}), 0xFF80007F);
    EXPECT_EQ(_batchColorMixer({0x7F0099FF}), 0x7F0099FFu);  // a single colour isn't changed
    EXPECT_EQ(_batchColorMixer({}), 0u);
}

TEST(Colors, ArithmeticClampsEachChannel) {
    EXPECT_EQ(_rgb2Argb(0x0099FF, 0.5), 0x7F0099FFu);
    // Excess bits are dropped here, 0x112 becoming 0x12, whereas sum below stops at 0xFF.
    EXPECT_EQ(colorsToARGB(0x112, 0x34, 0x56, 0x180), 0x80123456u);
    EXPECT_EQ(_getColorTo(0, 0xFF8040, 0.5), 0x7F4020u);
    EXPECT_EQ(_getColorTo(0xFF8040, 0x102030, 1), 0x102030u);
    EXPECT_EQ(sum(0xF01010, 0x202020), 0xFF3030u);
    EXPECT_EQ(sub(0x203040, 0x302010), 0x001030u);
    // Unlike sub, this adds the channels and takes off 0x100: 0x80 + 0x81 gives 1, and 0xFF + 0xFF
    // gives 0xFE.
    EXPECT_EQ(subtract(0x8080FF, 0x8081FF), 0x0001FEu);
}

TEST(Colors, HexStringIsPaddedToTheGivenLength) {
    EXPECT_EQ(_getNumberAsHexString(255, 4, "#"), "#00FF");
    // The length is a minimum, so longer numbers aren't cut.
    EXPECT_EQ(_getNumberAsHexString(0x00FF00, 1, "#"), "#FF00");
}
