/*
 * Follows the ids in the tables of looks to the things they name, so that an unknown picture or
 * animation fails here. The fixture loads the pictures and one battle config. One test goes from
 * the animations to their pictures. The other two start at the units and towers of the config and
 * go on to their body pictures and to the animations of their shots.
 */
#include <gtest/gtest.h>

#include "base/files.h"
#include "stage/looks/animations.h"
#include "stage/looks/entities.h"
#include "stage/looks/shots.h"
#include "stage/pictures/render_manager.h"
#include "world/config/battle_config.h"

namespace qor {
namespace {

// Checks the ids in src/stage/looks. A misspelt id would only be noticed during a battle.
struct LooksTest : testing::Test {
    LooksTest() { pictures._load(); }
    ~LooksTest() override { GameConfig::reset(); }

    static void hasAnimation(std::string_view id) { EXPECT_TRUE(_getAnimationSettings(id)) << id; }

    RenderManager pictures;
    const std::shared_ptr<EmptyBattleConfig> balance =
        readBattleConfig(readFile(dataFolder() + "/config/BattleConfig-2011-12-16.dat"));
};

TEST_F(LooksTest, AllPicturesOfAnimationsExist) {
    for (const auto& [id, animation] : allAnimations())
        for (const ComplexElement& element : animation.elements) {
            EXPECT_TRUE(pictures._hasRender(element.picture, "1")) << id << ": " << element.picture;
            // The start frame may equal the number of frames but not exceed it.
            EXPECT_LE(element.startFrame, pictures._getRenderPrototype(element.picture, "1")->totalFrames());
        }
}

TEST_F(LooksTest, AllPicturesOfUnitsAndTowersExist) {
    for (const auto& type : balance->settings) {
        const GEntitySettings& look = *_getGEntitySettings(type->graphical->lookId);
        // The picture's name is the id of the look plus the part: a look "X" needs "X_comp" and
        // "X_shadow", and "X_comp_top" only if hasTop is set.
        std::vector<std::string> parts{"_comp", "_shadow"};
        if (look.hasTop) parts.push_back("_comp_top");
        for (const std::string& part : parts)
            EXPECT_TRUE(pictures._hasRender(std::string(look.id) + part, "1")) << look.id << part;
    }
}

TEST_F(LooksTest, AllAnimationsOfShotsExist) {
    for (const auto& type : balance->settings)
        for (const auto& weapon : type->fire) {
            // An attack that is neither a fly shot nor a free shot is passed over.
            const AttackFactoryAbstract& attack = *weapon->parts.attackFactory;
            if (const FlyShotDefinition* rocket = attack._getFlyShotDefinition()) {
                const FlyShotSettings& shot = *_getFlycShotSettings(rocket->id);
                for (const std::string_view id : {shot.launch, shot.fly, shot.explosion}) hasAnimation(id);
            } else if (const FreeShotDefinition* beam = attack._getFreeShotDefinition()) {
                const FreeShotSettings& shot = *_getFreeShotSettings(beam->id);
                for (const std::string_view id : {shot.start, shot.end}) hasAnimation(id);
                // A beam may do without a main animation, but its start and end are checked even
                // if their ids are empty.
                if (!shot.main.empty()) hasAnimation(shot.main);
            }
        }
}

}  // namespace
}  // namespace qor
