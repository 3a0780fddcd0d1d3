#pragma once

#include "campaign/progress.h"

namespace qor {

// When a level may be played: a formula over the results so far. Each rule can demand its opposite.
struct IPredecessor : OrderedRecord {
    virtual bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const = 0;
};

// A difficulty of a level.
struct PrescendingObject : OrderedRecord {
    PrescendingObject(std::string level = {}, std::string difficulty = {})
        : levelId(std::move(level)), difficultyId(std::move(difficulty)) {}
    bool _isAboutThis(const PlayedLevelInfo& played) const {
        return played.levelId == levelId && played.difficulty == difficultyId;
    }
    void own(Fields& fields) override;

    std::string levelId, difficultyId;
};

// It has been won.
struct Predecessor : IPredecessor {
    explicit Predecessor(std::shared_ptr<PrescendingObject> which = nullptr, bool passed = true)
        : level(std::move(which)), shouldBePassed(passed) {}
    bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const override;
    void own(Fields& fields) override;

    std::shared_ptr<PrescendingObject> level;
    bool shouldBePassed;
};

struct CombinedPredecessor : IPredecessor {
    CombinedPredecessor(std::vector<std::shared_ptr<IPredecessor>> parts, bool passed)
        : rules(std::move(parts)), shouldBePassed(passed) {}
    void own(Fields& fields) override;

    std::vector<std::shared_ptr<IPredecessor>> rules;
    bool shouldBePassed;
};
// All rules hold.
struct PredecessingConjunction : CombinedPredecessor {
    explicit PredecessingConjunction(std::vector<std::shared_ptr<IPredecessor>> parts = {},
                                     bool passed = true)
        : CombinedPredecessor(std::move(parts), passed) {}
    bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const override;
};
// One of the rules holds.
struct PredecessingDisjunction : CombinedPredecessor {
    explicit PredecessingDisjunction(std::vector<std::shared_ptr<IPredecessor>> parts = {},
                                     bool passed = true)
        : CombinedPredecessor(std::move(parts), passed) {}
    bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const override;
};

struct PredecessorEmpty : IPredecessor {
    bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>&) const override { return true; }
    void own(Fields& fields) override { fields.version(0); }
};

}  // namespace qor
