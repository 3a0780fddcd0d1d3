#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "display/symbol.h"

namespace qor {
namespace {

// The game asks for drawings by name, some of them in screens that open late.
TEST(DrawingsTest, EveryNamedDrawingHasItsFrames) {
    std::ifstream list("assets/symbols.txt");
    int drawings = 0;
    for (std::string line; std::getline(list, line);) {
        std::istringstream words(line);
        std::string name;
        int frames = 0;
        if (!(words >> name >> frames)) continue;
        ++drawings;
        ASSERT_TRUE(hasSymbol(name)) << name;
        EXPECT_GE(symbol(name)->frames(), frames) << name;
    }
    EXPECT_GT(drawings, 200);
}

}  // namespace
}  // namespace qor
