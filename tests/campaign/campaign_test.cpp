/*
 * Checks the campaign rules: which levels are open, how results are looked up, and whether
 * progress, levels and maps survive being written and read again. The fixture holds one
 * SingleplayerProgress; finish() adds results to it, and unlockedLevels() judges the first
 * campaign's levels against those results. Both work on the same object, so the order of finish()
 * calls within a test matters. Each test gets a fresh fixture and therefore starts without
 * results.
 */
#include <gtest/gtest.h>

#include "campaign/levels.h"
#include "campaign/maps.h"

namespace qor {
namespace {

class CampaignTest : public testing::Test {
protected:
    // Files the result under "camp1" whatever the level is called, so invented ids such as "a"
    // work for tests that only look at the rules.
    void finish(const std::string& level, const std::string& difficulty, bool won) {
        progress._addResult(
            std::make_shared<LevelResult>(std::make_shared<PlayedLevelInfo>(level, difficulty), won),
            "camp1");
    }
    // Asks only the first difficulty of each level whether its predecessors are fulfilled. The ids
    // come in campaign order, each followed by a space, so an expected string needs the trailing
    // space, too.
    std::string unlockedLevels() const {
        std::string list;
        for (const auto& level : campaigns().front().levels)
            if (level->difficulties.front()->predecessors->_isFulfilled(progress._getAllResults()))
                list += level->id + " ";
        return list;
    }

    SingleplayerProgress progress;
};

TEST_F(CampaignTest, WinningALevelUnlocksTheNext) {
    EXPECT_EQ(unlockedLevels(), "Tutorial ");
    // A lost game is stored as a result as well, but it must not open the next level.
    finish("Tutorial", "easy", false);
    EXPECT_EQ(unlockedLevels(), "Tutorial ");
    finish("Tutorial", "easy", true);
    EXPECT_EQ(unlockedLevels(), "Tutorial camp1lev1 ");
    // The win is on "normal", yet it opens the first difficulty of camp1lev2. Completion of a
    // single difficulty stays separate: "easy" isn't completed by it, while the level as a whole
    // is.
    finish("camp1lev1", "normal", true);
    EXPECT_EQ(unlockedLevels(), "Tutorial camp1lev1 camp1lev2 ");
    EXPECT_TRUE(progress._isDificultyCompleted("camp1lev1", "normal"));
    EXPECT_FALSE(progress._isDificultyCompleted("camp1lev1", "easy"));
    EXPECT_TRUE(progress._isLevelCompleted("camp1lev1"));
}

TEST_F(CampaignTest, UnlockRulesCanBeCombinedAndNegated) {
    finish("a", "easy", true);
    const auto results = progress._getAllResults();
    // Builds a condition on the "easy" difficulty of a level. With `passed` false it is fulfilled
    // as long as that level has not been won.
    const auto won = [](const char* level, bool passed = true) {
        return std::make_shared<Predecessor>(std::make_shared<PrescendingObject>(level, "easy"), passed);
    };
    EXPECT_TRUE(won("b", false)->_isFulfilled(results));
    EXPECT_FALSE(PredecessingConjunction({won("a"), won("b")})._isFulfilled(results));
    // The second argument false negates the whole conjunction: "a" is won and "b" isn't, so the
    // conjunction fails and its negation holds.
    EXPECT_TRUE(PredecessingConjunction({won("a"), won("b")}, false)._isFulfilled(results));
    // Without conditions a conjunction holds and a disjunction doesn't, so the choice between them
    // decides whether an empty list opens a level.
    EXPECT_TRUE(PredecessingConjunction()._isFulfilled(results));
    EXPECT_FALSE(PredecessingDisjunction()._isFulfilled(results));
}

TEST(LevelsTest, HardDifficultyIsAlsoFoundByItsStoredNameNormal) {
    for (const auto& level : campaigns().front().levels) {
        // Addresses are compared, because findLevel() has to return the campaign's own difficulty
        // object and not an equal one.
        EXPECT_EQ(&findLevel(level->id, "easy").difficulty, level->difficulties[0].get());
        for (const char* word : {"hard", "normal"})
            EXPECT_EQ(&findLevel(level->id, word).difficulty, level->difficulties[1].get());
    }
    // The word must match completely; "harder" isn't accepted for "hard".
    EXPECT_THROW(findLevel("camp1lev1", "harder"), ArgumentError);
    EXPECT_THROW(findLevel("camp1lev9", "easy"), ArgumentError);
}

TEST_F(CampaignTest, ProgressLevelsAndMapsAreReadAsTheyWereWritten) {
    registerLevelAliases();
    finish("Tutorial", "easy", true);
    finish("camp1lev1", "normal", false);
    const auto stored = amf::deepCopy(progress);
    // Both results belong to "camp1", so they share one campaign entry.
    EXPECT_EQ(stored->_getCampaignResults().size(), 1u);
    EXPECT_EQ(amf::toBytes(*stored), amf::toBytes(progress));

    for (const auto& level : campaigns().front().levels) {
        const auto read = amf::deepCopy(*level);
        EXPECT_EQ(amf::toBytes(*read), amf::toBytes(*level)) << level->id;
        // Equal bytes wouldn't reveal a field that is missing from both, so a deeply nested value
        // is checked directly.
        EXPECT_GT(read->difficulties.back()->humanSettings->lives, 0);
    }
    // The copy is requested as a MapVO, but the object's real class has to be restored.
    EXPECT_NE(std::dynamic_pointer_cast<RandomMap>(amf::deepCopy<MapVO>(*allMaps().back())), nullptr);
}

TEST_F(CampaignTest, ResultsOfOldVersionsAreReadWithoutDifficulty) {
    registerLevelAliases();
    amf::Output out;
    // The record is built by hand in the order in which read() consumes it, with null in the place
    // of the difficulty.
    out.writeInt(1);
    out.writeText("camp1lev1");
    out.writeValue(nullptr);
    const amf::Bytes bytes = out.take();
    amf::Input in(bytes);
    // Starts with a difficulty so that a value left over by read() would show up as
    // "camp1lev1hard".
    PlayedLevelInfo played("", "hard");
    played.read(in);
    EXPECT_EQ(played.levelId + played.difficulty, "camp1lev1");
}

TEST_F(CampaignTest, EveryLevelHasAMapWithPositionsForBothSides) {
    for (const auto& level : campaigns().front().levels) {
        const auto map = _getMapVOById(level->mapVoId);
        // Ends the test at a missing map, because the next line dereferences it.
        ASSERT_NE(map, nullptr) << level->id;
        // The cast turns a negative position into a huge number, so it fails this check as well.
        EXPECT_LT(static_cast<size_t>(level->placement->humanPosition), map->_positions.size());
        EXPECT_NE(level->placement->humanPosition, level->placement->aiPosition);
    }
    EXPECT_EQ(_getMapVOById(-1), nullptr);
}

}  // namespace
}  // namespace qor
