#include "campaign/unlock_rules.h"

#include <algorithm>

namespace qor {

void PrescendingObject::write(amf::Output& out) const {
    out.writeInt(1);
    out.writeText(levelId);
    out.writeText(difficultyId);
}

void PrescendingObject::read(amf::Input& in) {
    in.readInt();
    levelId = in.readText();
    difficultyId = in.readText();
}

void Predecessor::write(amf::Output& out) const {
    out.writeInt(0);
    out.writeObject(level);
    out.writeBool(shouldBePassed);
}

void Predecessor::read(amf::Input& in) {
    in.readInt();
    level = in.readObject<PrescendingObject>();
    shouldBePassed = in.readBool();
}

bool Predecessor::_isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const {
    const bool won = std::any_of(results.begin(), results.end(), [this](const auto& result) {
        return result->successful && level->_isAboutThis(*result->played);
    });
    return won == shouldBePassed;
}

void CombinedPredecessor::write(amf::Output& out) const {
    out.writeInt(0);
    out.writeBool(shouldBePassed);
    out.writeObjects(rules);
}

void CombinedPredecessor::read(amf::Input& in) {
    in.readInt();
    shouldBePassed = in.readBool();
    rules = in.readObjects<IPredecessor>();
}

bool PredecessingConjunction::_isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const {
    return std::all_of(rules.begin(), rules.end(),
                       [&](const auto& rule) { return rule->_isFulfilled(results); }) == shouldBePassed;
}

bool PredecessingDisjunction::_isFulfilled(const std::vector<std::shared_ptr<LevelResult>>& results) const {
    return std::any_of(rules.begin(), rules.end(),
                       [&](const auto& rule) { return rule->_isFulfilled(results); }) == shouldBePassed;
}

}  // namespace qor
