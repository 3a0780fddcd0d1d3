/*
 * Checks a battle's view against its simulation, using a headless battle as the reference. The
 * same level, difficulty, player and seed go into both, so any difference in the final hash comes
 * from showing the battle. The other tests compare the displayed objects with the world after each
 * tick and advance the view by frames alone.
 */
#include <gtest/gtest.h>

#include "tools/picture/shown_battle.h"
#include "world/entities/entity.h"

using namespace qor;

namespace {

const ShownBattle::Options BATTLE{.level = "camp1lev5", .difficulty = "normal"};
constexpr int TICKS = 8000;

}  // namespace

TEST(BattleView, DoesNotChangeTheSimulation) {
    IBattleView noView;
    HeadlessBattle withoutView(BATTLE.level, BATTLE.difficulty, 30, noView);
    const auto players = withoutView.createScriptedPlayers(BATTLE.player, BATTLE.seed);
    // The players think after each tick, so their orders take effect from the following tick on.
    while (withoutView.ticks() < TICKS) {
        withoutView.tick();
        for (const auto& player : players) player->think();
    }
    // Each quality gets a fresh battle, while the reference is simulated just once.
    for (const std::string_view quality : {Quality::LOW, Quality::MEDIUM, Quality::HIGH, Quality::ULTRA}) {
        ShownBattle::Options options = BATTLE;
        options.quality = quality;
        ShownBattle withView(options);
        while (withView.run().ticks() < TICKS) {
            withView.tick();
            deleteReleased();
        }
        EXPECT_EQ(withView.run().world().hash(), withoutView.world().hash()) << quality;
    }
}

TEST(BattleView, ShowsExactlyTheUnitsTowersAndBuildingSitesOfTheBattle) {
    ShownBattle battle(BATTLE);
    const auto* clickable = dynamic_cast<const Container*>(battle.stage().children()[GRAPHICS_GUI_CLICK]);
    size_t maxObjects = 0;
    while (battle.run().ticks() < TICKS) {
        battle.tick();
        deleteReleased();
        size_t objects = 0;
        for (const Owner* owner : battle.run().world()._getOwners()) {
            // Building sites are only counted, whereas units and towers are also looked up one by
            // one.
            objects += owner->_getBuildingTowers().size();
            for (const auto* list : {&owner->_getUnits(), &owner->_getTowers()})
                for (const Entity* entity : *list) {
                    // Sold entities may still be in the owner's lists, but must no longer be
                    // clickable.
                    if (entity->_isSold()) continue;
                    ++objects;
                    const GEntity* gentity = battle.view()._getGEntity(*entity);
                    ASSERT_TRUE(gentity) << "at tick " << battle.run().ticks();
                }
        }
        ASSERT_EQ(clickable->children().size(), objects) << "at tick " << battle.run().ticks();
        maxObjects = std::max(maxObjects, objects);
    }
    // Proves that the comparison was made with a well-filled battlefield and not with an empty
    // one.
    EXPECT_GT(maxObjects, 30u);
}

// While the battle waits for the other player, there are displayed frames but no ticks.
TEST(BattleView, BasesAreAnimatedWhileTheBattleWaits) {
    ShownBattle battle(BATTLE);
    battle.tick();
    ResourcesContainer& resources = battle.run().human()._getResources();
    resources._setLifes(resources._lifes() / 2);
    const auto& effects = dynamic_cast<const Container&>(*battle.stage().children()[EFFECT_EARTH]);
    const size_t before = effects.children().size();
    // No tick happens here, so new effects can only come from _frame().
    for (int i = 0; i < 30; ++i) battle.view()._frame();
    EXPECT_GT(effects.children().size(), before);
}
