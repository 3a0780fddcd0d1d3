/*
 * Records when a battle plays its sounds and checks that those of the bases come back at fixed
 * intervals. The recorder takes the place of the sound engine and reads the tick from the battle,
 * which must therefore be assigned before the first tick.
 */
#include <gmock/gmock.h>

#include "tools/picture/shown_battle.h"
#include "world/map/map_logic.h"

using namespace qor;

namespace {

// Records the tick of each sound, by id and position.
class SoundRecorder : public ISoundEngine {
public:
    void _addSound(std::string_view id, std::optional<Point> position) override {
        // Whichever of the three ids is played, it is filed under one key.
        if (id == "Tazba_surovin" || id == "Zakladna_1" || id == "Zakladna_2") id = "base";
        ticksOfSounds[{std::string(id), position->x, position->y}].push_back(battle->run().ticks());
    }

    std::map<std::tuple<std::string, double, double>, std::vector<int>> ticksOfSounds;
    ShownBattle* battle = nullptr;
};

}  // namespace

TEST(BattleSounds, BasesRepeatTheirSounds) {
    SoundRecorder recorder;
    ShownBattle battle({.level = "camp1lev5", .difficulty = "easy"}, &recorder);
    recorder.battle = &battle;
    while (battle.run().ticks() < 730) {
        battle.tick();
        deleteReleased();
    }
    int bases = 0;
    for (const auto& position : battle.run().world()._getMapLogic()._getMapDefinition().positions) {
        if (!position->hasBase()) continue;
        ++bases;
        const double x = position->basePosition._x + 40, y = position->basePosition._y;
        // The intervals are 61 ticks here, 102 for "Reaktor" and 720 for "base", whose repetition
        // at tick 725 is why the battle runs to 730.
        EXPECT_THAT(recorder.ticksOfSounds[std::tuple("Radar", x, y + 300)],
                    testing::ElementsAre(47, 108, 169, 230, 291, 352, 413, 474, 535, 596, 657, 718));
        EXPECT_THAT(recorder.ticksOfSounds[std::tuple("Reaktor", x, y + 30)],
                    testing::ElementsAre(5, 107, 209, 311, 413, 515, 617, 719));
        EXPECT_THAT(recorder.ticksOfSounds[std::tuple("base", x, y + 30)], testing::ElementsAre(5, 725));
    }
    // Makes sure that the checks in the loop were reached.
    EXPECT_EQ(bases, 2);
}
