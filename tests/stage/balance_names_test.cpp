/*
 * Reads two battle configurations and looks up the build animation, the destruction sound and the
 * weapon sounds of each type in the game's own lists.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "base/files.h"
#include "sound/sound_names.h"
#include "stage/looks/animations.h"
#include "world/config/battle_config.h"

using namespace qor;

// The battle asks for these only when somebody fires or dies: a misspelt one would stay unseen for long.
TEST(BalanceNames, ArePicturesAndSoundsThatExist) {
    const auto sound = [](const std::string& id) {
        // Exactly one match is required, so an id that is listed twice fails too.
        EXPECT_EQ(std::ranges::count(_getAllSoundNames(), id), 1) << id;
    };
    for (const char* file : {"/config/BattleConfig-2011-12-16.dat", "/config/Tutorial-2011-11-15.dat"}) {
        const auto config = readBattleConfig(readFile(dataFolder() + file));
        for (const auto& type : config->settings) {
            SCOPED_TRACE(type->factoryName);
            const GraphicalDescriptionSettings& picture = *type->graphical;
            EXPECT_TRUE(_getBuildAnimation(picture.buildAnimationId)) << picture.buildAnimationId;
            sound(picture.destroySoundId);
            for (const auto& weapon : type->fire) {
                // An attack has a fly shot, a free shot or neither. In the last case it must be a
                // kamikaze attack, because the cast to a reference throws for any other class.
                const AttackFactoryAbstract& attack = *weapon->parts.attackFactory;
                if (const FlyShotDefinition* rocket = attack._getFlyShotDefinition()) {
                    sound(rocket->soundId);
                    sound(rocket->explosionSoundId);
                } else if (const FreeShotDefinition* beam = attack._getFreeShotDefinition()) {
                    sound(beam->soundId);
                } else {
                    sound(dynamic_cast<const AttackFactoryKamikaze&>(attack).soundId);
                }
            }
        }
    }
    // The configuration is static state, which would otherwise remain for later tests in the same
    // process.
    GameConfig::reset();
}
