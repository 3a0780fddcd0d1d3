#pragma once

#include "world/core/action.h"
#include "world/entities/special_effects.h"
#include "world/upgrades/rpg_records.h"

namespace qor {

class BaseEntityFactory;

// Increases the range of all towers of the side, also of those that are built later.
struct RangeBoostSettings : IRpgSettings {
    void serialize(Fields& fields) override { fields.required(bonus); }

    std::shared_ptr<Bonus> bonus;
};

struct UnlockControlPanelSettings : IRpgSettings {
    void serialize(Fields& fields) override { fields(factoryName); }

    std::string factoryName;
};

// A message to the players.
struct UserNotificationSettings : IRpgSettings {
    static constexpr int CLASSICAL_BOTH_CHAT_SCREENS = 0;   // messages of other types aren't displayed
    static constexpr const char* OWNER_NAME = "$tarunde$";  // placeholder for the owner's name
    static constexpr const char* SENDER_EMPTY = "$empty$";

    void serialize(Fields& fields) override;

    bool toOwner = false;
    bool toOponents = false;
    std::string soundId;
    std::string messageText;
    uint32_t messageColor = 1;
    int messageType = CLASSICAL_BOTH_CHAT_SCREENS;
    std::string messageSender;
};

// Changes one property of an entity, such as its armour or speed. `placer` names the property.
struct PlacerSettings : IRpgSettings {
    void serialize(Fields& fields) override;

    std::string factoryName;
    std::shared_ptr<Bonus> bonus;
    std::shared_ptr<ISpecialEffect> effect;  // only for critical hits
    std::string placer;
    virtual const char* prefix() const = 0;  // all valid values of `placer` begin with it
};
struct RpgSettingsForPlacerOnFactory : PlacerSettings {
    void _placeEffect(BaseEntityFactory& factory) const;
    const char* prefix() const override { return "Placer"; }
};
struct RpgSettingsForPlacerOnEntity : PlacerSettings {
    void _placeEffect(Entity& entity) const;
    const char* prefix() const override { return "EntityPlacer"; }
};

// Returns the function that applies an upgrade's effect to a side. Throws DataError if the effect is unknown
// or doesn't fit its settings.
using Effect = std::function<void(Owner&)>;
Effect effectOf(const RpgActionPair& pair);

}  // namespace qor
