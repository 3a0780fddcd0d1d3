#pragma once

#include "campaign/progress.h"

namespace qor {

// A rule that decides from the player's results whether a level is unlocked. If a rule has `shouldBePassed`
// set to false, its condition must not be met.
struct IPredecessor : OrderedRecord {
    virtual bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const = 0;
};

// Names a level and one of its difficulties.
struct PrescendingObject : OrderedRecord {
    PrescendingObject(std::string level = {}, std::string difficulty = {})
        : levelId(std::move(level)), difficultyId(std::move(difficulty)) {}
    bool _isAboutThis(const PlayedLevelInfo& played) const {
        return played.levelId == levelId && played.difficulty == difficultyId;
    }
    void serialize(Fields& fields) override;

    std::string levelId, difficultyId;
};

// Requires that a level was won.
struct Predecessor : IPredecessor {
    explicit Predecessor(std::shared_ptr<PrescendingObject> which = nullptr, bool passed = true)
        : level(std::move(which)), shouldBePassed(passed) {}
    bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const override;
    void serialize(Fields& fields) override;

    std::shared_ptr<PrescendingObject> level;
    bool shouldBePassed;
};

struct CombinedPredecessor : IPredecessor {
    CombinedPredecessor(std::vector<std::shared_ptr<IPredecessor>> parts, bool passed)
        : rules(std::move(parts)), shouldBePassed(passed) {}
    void serialize(Fields& fields) override;

    std::vector<std::shared_ptr<IPredecessor>> rules;
    bool shouldBePassed;
};
// Requires that all given rules are fulfilled.
struct PredecessingConjunction : CombinedPredecessor {
    explicit PredecessingConjunction(std::vector<std::shared_ptr<IPredecessor>> parts = {},
                                     bool passed = true)
        : CombinedPredecessor(std::move(parts), passed) {}
    bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const override;
};
// Requires that at least one of the given rules is fulfilled.
struct PredecessingDisjunction : CombinedPredecessor {
    explicit PredecessingDisjunction(std::vector<std::shared_ptr<IPredecessor>> parts = {},
                                     bool passed = true)
        : CombinedPredecessor(std::move(parts), passed) {}
    bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const override;
};

// For levels that are always unlocked.
struct PredecessorEmpty : IPredecessor {
    bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>&) const override { return true; }
    void serialize(Fields& fields) override { fields.version(0); }
};

}  // namespace qor
