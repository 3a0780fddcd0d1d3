#include "base/release.h"

#include <gtest/gtest.h>

using namespace qor;

namespace {

struct Part : Releasable {
    explicit Part(int& count) : alive(count) { ++alive; }
    ~Part() override { --alive; }
    int& alive;
};

// A button that stands in a menu, whose click removes the menu.
struct Menu : Part {
    explicit Menu(int& count) : Part(count), button(make<Part>(count)) {}
    Own<Part> button;
    Signal<> clicked;
    Own<Menu>* home = nullptr;
    int heard = 0;
    void close() {
        home->reset();
        ++heard;  // still there: the running handler goes on to its end
    }
    void hear() { ++heard; }
};

}  // namespace

TEST(Release, AnObjectLetGoInItsOwnCallbackIsSilentAtOnceAndFreedLater) {
    int alive = 0;
    Own<Menu> menu = make<Menu>(alive);
    Menu& seen = *menu;
    menu->home = &menu;
    const Ref<Menu> link = menu.get();
    menu->clicked.add(*menu, &Menu::close);
    menu->clicked.add(*menu, &Menu::hear);

    menu->clicked();
    EXPECT_EQ(seen.heard, 1);  // the second listener is cut
    EXPECT_FALSE(link);
    EXPECT_EQ(alive, 2);

    releaseNow();
    EXPECT_EQ(alive, 0);  // with the parts that it owned
}

// Whatever owns parts, on the stack or inside another, they end before what it was made of.
TEST(Release, PartsEndBeforeWhatStandsAboveThem) {
    struct Says : Releasable {
        Says(std::string& to, const char* what) : text(to), word(what) {}
        ~Says() override { text += word; }
        std::string& text;
        const char* const word;
    };
    struct House {
        explicit House(std::string& to)
            : ground(to, "ground"), wall(make<Says>(to, "wall ")), roof(make<Says>(to, "roof ")) {}
        Says ground;
        Own<Says> wall, roof;
    };
    std::string said;
    { const House house(said); }
    EXPECT_EQ(said, "roof wall ground");

    struct Town : Releasable {
        explicit Town(std::string& to) : house(to) {}
        House house;
    };
    said.clear();
    Own<Town> town = make<Town>(said);
    guarded([&] { town.reset(); });
    EXPECT_EQ(said, "");
    releaseNow();
    EXPECT_EQ(said, "roof wall ground");
}
