/*
 * Defines the conditions for unlocking levels as a tree of rules that share one question,
 * _isFulfilled(). A Predecessor tests for a single win, the conjunction and disjunction combine
 * other rules, and PredecessorEmpty is fulfilled whatever the results are. Rules keep no state
 * about the player, so the caller passes the results each time.
 */
#pragma once

#include "campaign/progress.h"

namespace qor {

// A condition for unlocking a level, which depends on the player's results. In derived classes, a false
// `shouldBePassed` inverts the condition.
struct IPredecessor : OrderedRecord {
    virtual bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const = 0;
};

// A level and difficulty that the player must win to unlock another level.
struct PrescendingObject : OrderedRecord {
    PrescendingObject(std::string level = {}, std::string difficulty = {})
        : levelId(std::move(level)), difficultyId(std::move(difficulty)) {}
    // Both texts must be equal. Here an empty difficulty isn't a wildcard, unlike in
    // _isDificultyCompleted(), so an old result without a difficulty doesn't count as a win on
    // "hard".
    bool _isAboutThis(const PlayedLevelInfo& played) const {
        return played.levelId == levelId && played.difficulty == difficultyId;
    }
    void serialize(Fields& fields) override;

    std::string levelId, difficultyId;
};

struct Predecessor : IPredecessor {
    explicit Predecessor(std::shared_ptr<PrescendingObject> which = nullptr, bool passed = true)
        : level(std::move(which)), shouldBePassed(passed) {}
    bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const override;
    void serialize(Fields& fields) override;

    std::shared_ptr<PrescendingObject> level;
    bool shouldBePassed;
};

// Still abstract: it gives both combinations the same fields and the same serialize(), and they
// differ only in how they join the answers.
struct CombinedPredecessor : IPredecessor {
    CombinedPredecessor(std::vector<std::shared_ptr<IPredecessor>> parts, bool passed)
        : rules(std::move(parts)), shouldBePassed(passed) {}
    void serialize(Fields& fields) override;

    // Parts may be combined rules themselves. None may be null, since they are called without a
    // check.
    std::vector<std::shared_ptr<IPredecessor>> rules;
    bool shouldBePassed;
};
// If one of two parts is fulfilled, this is false, or true when inverted: "not both".
struct PredecessingConjunction : CombinedPredecessor {
    explicit PredecessingConjunction(std::vector<std::shared_ptr<IPredecessor>> parts = {},
                                     bool passed = true)
        : CombinedPredecessor(std::move(parts), passed) {}
    bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const override;
};
// When inverted, this is fulfilled only if none of its parts is.
struct PredecessingDisjunction : CombinedPredecessor {
    explicit PredecessingDisjunction(std::vector<std::shared_ptr<IPredecessor>> parts = {},
                                     bool passed = true)
        : CombinedPredecessor(std::move(parts), passed) {}
    bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const override;
};

// For levels that are unlocked from the start.
struct PredecessorEmpty : IPredecessor {
    bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>&) const override { return true; }
    void serialize(Fields& fields) override { fields.version(0); }
};

}  // namespace qor
