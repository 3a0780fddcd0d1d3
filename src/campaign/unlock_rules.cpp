/*
 * Decides whether a level is unlocked by evaluating a tree of rules against the player's results.
 * Leaves search for a matching win, and combined rules ask their parts.
 */
#include "campaign/unlock_rules.h"

#include <algorithm>

namespace qor {

void PrescendingObject::serialize(Fields& fields) {
    fields.version(1);
    fields(levelId, difficultyId);
}

void Predecessor::serialize(Fields& fields) {
    fields.version(0);
    // _isFulfilled() dereferences `level`.
    fields.required(level);
    fields(shouldBePassed);
}

void CombinedPredecessor::serialize(Fields& fields) {
    fields.version(0);
    fields(shouldBePassed, rules);
}

bool Predecessor::_isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const {
    const bool won = std::any_of(results.begin(), results.end(), [this](const auto& result) {
        return result->successful && level->_isAboutThis(*result->played);
    });
    // Without a win, a rule with a false `shouldBePassed` is fulfilled, as false equals false.
    return won == shouldBePassed;
}

bool PredecessingConjunction::_isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const {
    // With no rules, all_of() is true, so an empty conjunction is fulfilled unless inverted.
    return std::all_of(rules.begin(), rules.end(),
                       [&](const auto& rule) { return rule->_isFulfilled(results); }) == shouldBePassed;
}

bool PredecessingDisjunction::_isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const {
    // With no rules, any_of() is false, so an empty disjunction is fulfilled only if inverted.
    return std::any_of(rules.begin(), rules.end(),
                       [&](const auto& rule) { return rule->_isFulfilled(results); }) == shouldBePassed;
}

}  // namespace qor
