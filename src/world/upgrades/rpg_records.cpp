/*
 * Decides whether levels and requirements are completed, and validates upgrade records as they are
 * read. The conditions only query `RpgLogic` and change nothing. Needs within a requirement are
 * combined with "and", while the requirements of a level are alternatives.
 */
#include "world/upgrades/rpg_records.h"

#include <algorithm>

#include "world/config/battle_config.h"
#include "world/upgrades/effects.h"
#include "world/upgrades/rpg_logic.h"

namespace qor {

bool RpgNeedLevel::_isCompleted(const RpgLogic& rpg) const {
    // Before the first level this is false for any needed level, even for 0.
    return rpg._getCurrentLevel() && rpg._getCurrentLevel()->level >= level;
}

bool RpgNeedXP::_isCompleted(const RpgLogic& rpg) const { return rpg._getReachedXP() >= experience; }

std::string RpgNeedXP::_getDesctiprion() const {
    return "You need to reach level " + std::to_string(experience) + " to be able to buy this item.";
}

bool RpgNeedPurchasedItem::_isCompleted(const RpgLogic& rpg) const {
    const auto& purchased = rpg._getPurchasedUpgrades();
    return std::any_of(purchased.begin(), purchased.end(),
                       [this](const auto* item) { return item->id == itemId; });
}

bool RpgRequirement::_isCompleted(const RpgLogic& rpg) const {
    // A requirement without needs counts as completed, since `all_of` is true for an empty list.
    return std::all_of(needs.begin(), needs.end(), [&](const auto& need) { return need->_isCompleted(rpg); });
}

void RpgActionPair::serialize(Fields& fields) {
    fields(actionClassAlias);
    fields.required(settings);
    if (fields.reading()) effectOf(*this);  // throws now if the effect is unknown, and not later in a battle
}

void RpgUpgradeBacis::serialize(Fields& fields) {
    fields(requirements, prices, iconId, id, groupId, effects, description);
    // `RpgLogic` takes `prices.front()` without a check, which would be undefined for an empty
    // list.
    if (fields.reading() && prices.empty()) throw DataError("upgrade '" + id + "' has no price");
}

RpgUpgradeBacis* RpgUpgradeGroup::_getCurrentUpgrade() const {
    // After the last purchase `currentIndex` equals the number of upgrades, which gives null.
    return currentIndex < upgrades.size() ? upgrades[currentIndex].get() : nullptr;
}

void RpgLevelTemplate::serialize(Fields& fields) {
    fields.required(xpRequirement);
    fields(otherRequirements, rewards, level, statusDescription);
}

bool RpgLevelTemplate::_isCompleted(const RpgLogic& rpg) const {
    // The experience alone is enough. With no other requirements `any_of` is false, so then only
    // the experience counts.
    return xpRequirement->_isCompleted(rpg) ||
           std::any_of(otherRequirements.begin(), otherRequirements.end(),
                       [&](const auto& requirement) { return requirement->_isCompleted(rpg); });
}

void registerRpgAliases() {
    // The registry is shared by the whole program, so records of these types can be found by alias
    // once this has run.
    amf::Aliases& all = amf::aliases();
    all.addAll<LevelTemplatesKeeper, RpgLevelTemplate, RpgRewardBasic, RpgUpgradeGroup, RpgUpgradeBacis,
               RpgPrice, RpgRequirement, RpgNeedLevel, RpgNeedXP, RpgNeedPurchasedItem, RpgActionPair,
               RangeBoostSettings, UserNotificationSettings, UnlockControlPanelSettings,
               RpgSettingsForPlacerOnEntity, RpgSettingsForPlacerOnFactory>(RPG_ALIAS);
}

}  // namespace qor
