#pragma once

#include "campaign/progress.h"

namespace qor {

// When a level may be played: a formula over the results so far. Each rule can demand its opposite.
struct IPredecessor : amf::Record {
    virtual bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const = 0;
};

// A difficulty of a level.
struct PrescendingObject : amf::Record {
    PrescendingObject(std::string level = {}, std::string difficulty = {})
        : levelId(std::move(level)), difficultyId(std::move(difficulty)) {}
    void write(amf::Output& out) const override;
    void read(amf::Input& in) override;
    bool _isAboutThis(const PlayedLevelInfo& played) const {
        return played.levelId == levelId && played.difficulty == difficultyId;
    }

    std::string levelId, difficultyId;
};

// It has been won.
struct Predecessor : IPredecessor {
    explicit Predecessor(std::shared_ptr<PrescendingObject> which = nullptr, bool passed = true)
        : level(std::move(which)), shouldBePassed(passed) {}
    void write(amf::Output& out) const override;
    void read(amf::Input& in) override;
    bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const override;

    std::shared_ptr<PrescendingObject> level;
    bool shouldBePassed;
};

struct CombinedPredecessor : IPredecessor {
    CombinedPredecessor(std::vector<std::shared_ptr<IPredecessor>> parts, bool passed)
        : rules(std::move(parts)), shouldBePassed(passed) {}
    void write(amf::Output& out) const override;
    void read(amf::Input& in) override;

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
    void write(amf::Output& out) const override { out.writeInt(0); }
    void read(amf::Input& in) override { in.readInt(); }
    bool _isFulfilled(const std::vector<std::shared_ptr<LevelResult>>&) const override { return true; }
};

}  // namespace qor
