/*
 * Checks when released objects disappear. An object that is released during a callback loses its
 * owner, its weak references and its signal connections at once, but its destructor runs only in
 * deleteReleased(). Objects that own others destroy them in reverse order of declaration, whether
 * deletion is immediate or deferred.
 */
#include "base/release.h"

#include <gtest/gtest.h>

using namespace qor;

namespace {

struct Part : Releasable {
    explicit Part(int& count) : alive(count) { ++alive; }
    ~Part() override { --alive; }
    int& alive;
};

// A menu that is released when it is clicked.
struct Menu : Part {
    // A menu counts twice in `alive`: once for its own base class and once for the button.
    explicit Menu(int& count) : Part(count), button(make<Part>(count)) {}
    Own<Part> button;
    Signal<> clicked;
    // Points to the variable that owns this menu. It must be set before `clicked` is emitted,
    // because close() dereferences it.
    Own<Menu>* owner = nullptr;
    int calls = 0;
    void close() {
        owner->reset();
        ++calls;  // the menu must still exist here
    }
    void onClick() { ++calls; }
};

}  // namespace

TEST(Release, ObjectReleasedInItsOwnCallbackIsDetachedAtOnceAndDeletedLater) {
    int alive = 0;
    Own<Menu> menu = make<Menu>(alive);
    // `menu` is null after the release, so the test needs this reference to read `calls`.
    Menu& released = *menu;
    menu->owner = &menu;
    const WeakRef<Menu> reference = menu.get();
    menu->clicked.add(*menu, &Menu::close);
    menu->clicked.add(*menu, &Menu::onClick);

    menu->clicked();
    EXPECT_EQ(released.calls, 1);  // onClick() isn't called any more
    EXPECT_FALSE(reference);
    EXPECT_EQ(alive, 2);

    deleteReleased();
    EXPECT_EQ(alive, 0);  // the button was deleted too
}

TEST(Release, OwnedMembersAreDestroyedInReverseOrder) {
    struct Part : Releasable {
        Part(std::string& log, const char* text) : destroyed(log), name(text) {}
        ~Part() override { destroyed += name; }
        std::string& destroyed;
        const char* const name;
    };
    struct House {
        explicit House(std::string& log)
            : ground(log, "ground"), wall(make<Part>(log, "wall ")), roof(make<Part>(log, "roof ")) {}
        Part ground;
        Own<Part> wall, roof;
    };
    std::string destroyed;
    { const House house(destroyed); }
    EXPECT_EQ(destroyed, "roof wall ground");

    struct Town : Releasable {
        explicit Town(std::string& log) : house(log) {}
        House house;
    };
    destroyed.clear();
    Own<Town> town = make<Town>(destroyed);
    // callSafely() counts as a callback, so reset() only detaches the town and the log stays empty
    // until deleteReleased().
    callSafely([&] { town.reset(); });
    EXPECT_EQ(destroyed, "");
    deleteReleased();
    EXPECT_EQ(destroyed, "roof wall ground");
}
