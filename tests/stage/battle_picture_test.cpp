/*
 * Plays one scripted battle with and without a picture and checks that the two stay in step. The
 * first test compares the final worlds, the second compares the picture with the world after each
 * tick, and the third draws frames without ticks. Loops that tick a ShownBattle also call
 * deleteReleased(), so that released objects don't pile up.
 */
#include <gtest/gtest.h>

#include "tools/picture/shown_battle.h"
#include "world/entities/entity.h"

using namespace qor;

namespace {

const ShownBattle::Options BATTLE{.level = "camp1lev5", .difficulty = "normal"};
constexpr int TICKS = 8000;

}  // namespace

TEST(BattlePicture, NeverChangesTheBattle) {
    IBattleView blind;
    HeadlessBattle unseen(BATTLE.level, BATTLE.difficulty, 30, blind);
    // The players get the same seed as the shown battles below, since the hashes can only agree if
    // the same moves are made.
    const auto players = unseen.createScriptedPlayers(BATTLE.player, BATTLE.seed);
    while (unseen.ticks() < TICKS) {
        unseen.tick();
        for (const auto& player : players) player->think();
    }
    for (const std::string_view quality : {Quality::LOW, Quality::MEDIUM, Quality::HIGH, Quality::ULTRA}) {
        ShownBattle::Options options = BATTLE;
        options.quality = quality;
        ShownBattle seen(options);
        while (seen.run().ticks() < TICKS) {
            seen.tick();
            deleteReleased();
        }
        // One hash stands for the whole world after 8000 ticks, so a failure tells the quality but
        // not the tick at which the battles parted.
        EXPECT_EQ(seen.run().world().hash(), unseen.world().hash()) << quality;
    }
}

// Everything that stands on the battlefield is seen there, and nothing else.
TEST(BattlePicture, ShowsWhatThereIs) {
    ShownBattle battle(BATTLE);
    const auto* clickable = dynamic_cast<const Container*>(battle.stage().children()[GRAPHICS_GUI_CLICK]);
    size_t most = 0;
    while (battle.run().ticks() < TICKS) {
        battle.tick();
        deleteReleased();
        size_t there = 0;
        for (const Owner* owner : battle.run().world()._getOwners()) {
            there += owner->_getBuildingTowers().size();
            for (const auto* list : {&owner->_getUnits(), &owner->_getTowers()})
                for (const Entity* entity : *list) {
                    if (entity->_isSold()) continue;
                    ++there;
                    const GEntity* picture = battle.picture()._getGEntity(*entity);
                    ASSERT_TRUE(picture) << "at tick " << battle.run().ticks();
                }
        }
        // Equal numbers also rule out leftovers: a picture that outlived its sold or destroyed
        // entity would make the container larger than the count.
        ASSERT_EQ(clickable->children().size(), there) << "at tick " << battle.run().ticks();
        most = std::max(most, there);
    }
    // Without this, a battle in which nothing was built would pass.
    EXPECT_GT(most, 30u);
}

// While the battle waits for another player, what burns there goes on.
TEST(BattlePicture, HeadquartersNeedNoTicks) {
    ShownBattle battle(BATTLE);
    battle.tick();
    ResourcesContainer& resources = battle.run().human()._getResources();
    resources._setLifes(resources._lifes() / 2);
    const auto& effects = dynamic_cast<const Container&>(*battle.stage().children()[EFFECT_EARTH]);
    // Taken after the loss of lives, so that only effects added by the frames below count.
    const size_t before = effects.children().size();
    for (int i = 0; i < 30; ++i) battle.picture()._frame();
    EXPECT_GT(effects.children().size(), before);
}
