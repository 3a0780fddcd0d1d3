#pragma once

#include "world/core/action.h"
#include "world/entities/special_effects.h"
#include "world/upgrades/rpg_records.h"

namespace qor {

class BaseEntityFactory;

// Increases the range of all present and future towers of the side.
struct RangeBoostSettings : IRpgSettings {
    void serialize(Fields& fields) override { fields.required(bonus); }

    std::shared_ptr<Bonus> bonus;
};

struct UnlockControlPanelSettings : IRpgSettings {
    void serialize(Fields& fields) override { fields(factoryName); }

    std::string factoryName;
};

struct UserNotificationSettings : IRpgSettings {
    static constexpr int CLASSICAL_BOTH_CHAT_SCREENS = 0;  // the only message type that is displayed
    // Placeholder for the name of the player who caused the message.
    static constexpr const char* OWNER_NAME = "$tarunde$";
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
    std::shared_ptr<ISpecialEffect> effect;  // only used if `placer` ends with "Critical"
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

using Effect = std::function<void(Owner&)>;
// Throws DataError if the effect is unknown or `pair.settings` has the wrong type.
Effect effectOf(const RpgActionPair& pair);

}  // namespace qor
