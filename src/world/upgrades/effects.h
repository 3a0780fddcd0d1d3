#pragma once

#include "world/core/action.h"
#include "world/entities/special_effects.h"
#include "world/upgrades/rpg_records.h"

namespace qor {

class BaseEntityFactory;

// Every tower of the owner sees farther: those that stand and those to come.
struct RangeBoostSettings : IRpgSettings {
    void own(Fields& fields) override { fields.required(bonus); }

    std::shared_ptr<Bonus> bonus;
};

struct UnlockControlPanelSettings : IRpgSettings {
    void own(Fields& fields) override { fields(factoryName); }

    std::string factoryName;
};

// A message to the players.
struct UserNotificationSettings : IRpgSettings {
    static constexpr int CLASSICAL_BOTH_CHAT_SCREENS = 0;   // any other type is shown nowhere
    static constexpr const char* OWNER_NAME = "$tarunde$";  // stands for the owner's name
    static constexpr const char* SENDER_EMPTY = "$empty$";

    void own(Fields& fields) override;

    bool toOwner = false;
    bool toOponents = false;
    std::string soundId;
    std::string messageText;
    uint32_t messageColor = 1;
    int messageType = CLASSICAL_BOTH_CHAT_SCREENS;
    std::string messageSender;
};

// Places an effect on what a factory makes from now on, or on an entity that exists. The placer is one of a
// few, known by name.
struct PlacerSettings : IRpgSettings {
    void own(Fields& fields) override;

    std::string factoryName;
    std::shared_ptr<Bonus> bonus;
    std::shared_ptr<ISpecialEffect> effect;  // for critical hits
    std::string placer;
    virtual const char* prefix() const = 0;  // of its placers' names
};
struct RpgSettingsForPlacerOnFactory : PlacerSettings {
    void _placeEffect(BaseEntityFactory& factory) const;
    const char* prefix() const override { return "Placer"; }
};
struct RpgSettingsForPlacerOnEntity : PlacerSettings {
    void _placeEffect(Entity& entity) const;
    const char* prefix() const override { return "EntityPlacer"; }
};

// What an upgrade does for its side. Throws DataError when there is no such effect or the settings don't suit
// it.
using Effect = std::function<void(Owner&)>;
Effect effectOf(const RpgActionPair& pair);

}  // namespace qor
