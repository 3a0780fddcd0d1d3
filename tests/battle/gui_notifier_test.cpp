/*
 * Checks how the notifier passes events of the simulation on to panels. It is created for the
 * player "Left" and handed to a small battle, whose orders reach the panels as signals. One broken
 * panel must not keep events from others, and events addressed to the other player must not
 * arrive.
 */
#include "battle/gui_notifier.h"

#include <gmock/gmock.h>

#include "world/battle_fixture.h"
#include "world/orders/tower_orders.h"

namespace qor {
namespace {

// Records what it receives. A broken panel throws before it records anything.
struct Panel : Listener {
    void onOrder(const std::shared_ptr<IGuiAction>& order) {
        if (throws) throw std::runtime_error("a panel is broken");
        orders.push_back(order);
    }
    void onLine(const std::string& text) { lines.push_back(text); }

    bool throws = false;
    std::vector<std::shared_ptr<IGuiAction>> orders;
    std::vector<std::string> lines;
};

// The simulation drops its reference to a finished order, but panels can still read the order.
TEST(GuiNotifier, APanelThatThrowsDoesNotKeepAnUpgradeFromOthers) {
    GuiNotifier notifier("Left");
    Panel broken, panel;
    broken.throws = true;
    // The broken panel is added first, so its exception comes before the other panel's turn.
    for (Panel* each : {&broken, &panel}) notifier._guiNotifActionFinished.add(*each, &Panel::onOrder);

    // The battle keeps a pointer to the notifier, which is declared earlier and thus destroyed
    // later.
    SmallBattle battle({towerType("Small", 80), towerType("Big", 200)}, 30, nullptr, &notifier);
    const Upgrade upgrade = [] {
        Upgrade made;
        made.upgradeFactoryId = "Big";
        return made;
    }();
    battle.order<ActionUpgrade>(battle.tower(*battle.left, "Small", {5, 5}), upgrade, false, "id");
    battle.tick(5);

    // Ends the test if the order didn't arrive, because the next line reads the first element.
    ASSERT_EQ(panel.orders.size(), 1u);
    EXPECT_EQ(panel.orders[0]->_getTransactionId(), "id");
}

TEST(GuiNotifier, EventsThatOnlyConcernTheOpponentAreLeftOut) {
    GuiNotifier notifier("Left");
    SmallBattle battle({towerType("Tower", 80)}, 30, nullptr, &notifier);
    Panel panel;
    // Both signals write into the same list, so one comparison checks filter and order together.
    notifier._guiCoordAskedWriteToConsole.add(panel, &Panel::onLine);
    notifier._guiNotifActionUnlockItem.add(panel, &Panel::onLine);
    IGuiNotifier& world = notifier;
    // Without a named recipient, a line is shown to everyone.
    world._writeToConsole("to all");
    world._writeToConsole("to you", "Left");
    world._writeToConsole("to him", "Right");
    world._unlockControlPanelItem("your tower", battle.left->_getOwner());
    world._unlockControlPanelItem("his tower", battle.right->_getOwner());
    EXPECT_THAT(panel.lines, testing::ElementsAre("to all", "to you", "your tower"));
}

}  // namespace
}  // namespace qor
