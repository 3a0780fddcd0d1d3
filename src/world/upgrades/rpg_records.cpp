#include "world/upgrades/rpg_records.h"

#include <algorithm>

#include "world/config/battle_config.h"
#include "world/upgrades/effects.h"
#include "world/upgrades/rpg_logic.h"

namespace qor {

bool RpgNeedLevel::_isCompleted(const RpgLogic& rpg) const {
    return rpg._getCurrentLevel() && rpg._getCurrentLevel()->level >= level;
}

bool RpgNeedXP::_isCompleted(const RpgLogic& rpg) const { return rpg._getReachedXP() >= experience; }

std::string RpgNeedXP::_getDesctiprion() const {
    return "You need to reach level " + std::to_string(experience) + " to be able to buy this item.";
}

void RpgNeedPurchasedItem::write(amf::Output& out) const {
    out.writeText(groupId);
    out.writeText(itemId);
}

void RpgNeedPurchasedItem::read(amf::Input& in) {
    groupId = in.readText();
    itemId = in.readText();
}

bool RpgNeedPurchasedItem::_isCompleted(const RpgLogic& rpg) const {
    const auto& bought = rpg._getPurchasedUpgrades();
    return std::any_of(bought.begin(), bought.end(), [this](const auto* item) { return item->id == itemId; });
}

bool RpgRequirement::_isCompleted(const RpgLogic& rpg) const {
    return std::all_of(needs.begin(), needs.end(), [&](const auto& need) { return need->_isCompleted(rpg); });
}

void RpgPrice::write(amf::Output& out) const {
    for (const int value : {gold, skillPoints, neededXP}) out.writeInt(value);
}

void RpgPrice::read(amf::Input& in) {
    for (int* value : {&gold, &skillPoints, &neededXP}) *value = in.readInt();
}

void RpgActionPair::write(amf::Output& out) const {
    out.writeText(actionClassAlias);
    out.writeObject(settings);
}

void RpgActionPair::read(amf::Input& in) {
    actionClassAlias = in.readText();
    settings = in.readObject<IRpgSettings>();
}

void RpgUpgradeBacis::write(amf::Output& out) const {
    out.writeObjects(requirements);
    out.writeObjects(prices);
    out.writeText(iconId);
    out.writeText(id);
    out.writeText(groupId);
    out.writeObjects(effects);
    out.writeText(description);
}

void RpgUpgradeBacis::read(amf::Input& in) {
    requirements = in.readObjects<RpgRequirement>();
    prices = in.readObjects<RpgPrice>();
    iconId = in.readText();
    id = in.readText();
    groupId = in.readText();
    effects = in.readObjects<RpgActionPair>();
    description = in.readText();
    if (prices.empty()) throw DataError("upgrade '" + id + "' has no price");
}

void RpgUpgradeGroup::write(amf::Output& out) const {
    out.writeText(groupId);
    out.writeInt(category);
    out.writeObjects(upgrades);
}

void RpgUpgradeGroup::read(amf::Input& in) {
    groupId = in.readText();
    category = in.readInt();
    upgrades = in.readObjects<RpgUpgradeBacis>();
}

RpgUpgradeBacis* RpgUpgradeGroup::_getCurrentUpgrade() const {
    return currentIndex < upgrades.size() ? upgrades[currentIndex].get() : nullptr;
}

void RpgRewardBasic::write(amf::Output& out) const {
    for (const int value : {skillPoints, gold, lives}) out.writeInt(value);
    out.writeText(description);
}

void RpgRewardBasic::read(amf::Input& in) {
    for (int* value : {&skillPoints, &gold, &lives}) *value = in.readInt();
    description = in.readText();
}

void RpgLevelTemplate::write(amf::Output& out) const {
    out.writeObject(xpRequirement);
    out.writeObjects(otherRequirements);
    out.writeObjects(rewards);
    out.writeInt(level);
    out.writeText(statusDescription);
}

void RpgLevelTemplate::read(amf::Input& in) {
    xpRequirement = in.readObject<RpgNeedXP>();
    otherRequirements = in.readObjects<RpgRequirement>();
    rewards = in.readObjects<RpgRewardBasic>();
    level = in.readInt();
    statusDescription = in.readText();
}

bool RpgLevelTemplate::_isCompleted(const RpgLogic& rpg) const {
    return xpRequirement->_isCompleted(rpg) ||
           std::any_of(otherRequirements.begin(), otherRequirements.end(),
                       [&](const auto& requirement) { return requirement->_isCompleted(rpg); });
}

template <class T>
static void add(const char* name) {
    amf::aliases().add<T>(RPG_ALIAS + name, name);
}

void registerRpgAliases() {
    add<LevelTemplatesKeeper>("LevelTemplatesKeeper");
    add<RpgLevelTemplate>("RpgLevelTemplate");
    add<RpgRewardBasic>("RpgRewardBasic");
    add<RpgUpgradeGroup>("RpgUpgradeGroup");
    add<RpgUpgradeBacis>("RpgUpgradeBacis");
    add<RpgPrice>("RpgPrice");
    add<RpgRequirement>("RpgRequirement");
    add<RpgNeedLevel>("RpgNeedLevel");
    add<RpgNeedXP>("RpgNeedXP");
    add<RpgNeedPurchasedItem>("RpgNeedPurchasedItem");
    add<RpgActionPair>("RpgActionPair");
    add<RangeBoostSettings>("RangeBoostSettings");
    add<UserNotificationSettings>("UserNotificationSettings");
    add<UnlockControlPanelSettings>("UnlockControlPanelSettings");
    add<RpgSettingsForPlacerOnEntity>("RpgSettingsForPlacerOnEntity");
    add<RpgSettingsForPlacerOnFactory>("RpgSettingsForPlacerOnFactory");
}

}  // namespace qor
