#pragma once

#include "base/config.h"
#include "world/opponent/arguments.h"
#include "world/opponent/mission.h"
#include "world/upgrades/effects.h"

// The functions that a mission can call. They act for the side that runs the script. Calls in a mission leave
// out the first parameter:
//
//     script.actions.push_back({100, bindAction(giveUnits, "Tank", 10)});
//
// Functions that return void run at `ActionContext::tick`. The others are called beforehand, and return an
// action for that tick. Each new function needs a row in the table of mission_actions.cpp.
namespace qor {

class BaseEntityFactory;

using Positive = Bounded<1, 1'000'000>;
using Amount = Bounded<0, 1'000'000>;
using FireMode = Bounded<-1, 9>;

using ActionPtr = std::shared_ptr<IAction>;

constexpr int BY_DISTANCE = 0, BY_TYPE_AND_DISTANCE = 4;  // indices in SEARCH_ORDERS
// Adds up to `towers` enemy towers to the waypoints of a lane: the first ones in the given `order`, such as
// BY_DISTANCE. An order by type begins with towers of the factory `preferred`, and leaves out all others if
// `preferredOnly` is true. `walkableOnly` leaves out towers on tiles that block ground units.
void searchEnemyTower(const ActionContext&, const std::string& preferred, Bounded<0, 1000> towers, int order,
                      bool preferredOnly, const std::string& lane, const std::string& wave, bool walkableOnly,
                      bool defenderOnRight);
// Adds the enemy's mines to the waypoints of a lane, the least defended mine first.
void addEnemyMines(const ActionContext&, const std::string& lane, const std::string& wave);
// Moves all units of `lane` that haven't been sent yet to one lane, chosen at random from `candidates`.
void chooseRandomLane(const ActionContext&, const std::string& lane, const std::string& wave,
                      const std::vector<std::string>& candidates);

// These functions change all entities that a factory creates from now on. changeStrength() sets their armour
// so that they withstand as much damage as if they had `hitPoints`.
void changeStrength(const ActionContext&, const std::string& factory, Positive hitPoints);
void changeHealth(const ActionContext&, const std::string& factory, Positive hitPoints);
void changeSpeed(const ActionContext&, const std::string& factory, Positive speed);
void changeDamage(const ActionContext&, const std::string& factory, std::pair<Amount, Amount> minAndMax);
void changeFireRate(const ActionContext&, const std::string& factory,
                    Bounded<1, GameConfig::AMOUNT_OF_ACTIONSTACKS_IN_WORLD> ticks);
void addArmor(const ActionContext&, const std::string& factory, const std::vector<Bonus>& bonuses);
using Moment = Bounded<0, EntityActionKeepers::FINISH_ACTIONS>;
void addReaction(const ActionContext&, const std::string& factory,
                 const std::pair<Moment, MissionAction>& reaction);

// Later actions can refer to the tower by its `name`.
ActionPtr buildTower(const ActionContext&, const std::string& factory, GridPoint cell,
                     const Reactions& reactions, const std::string& name);
ActionPtr placeTower(const ActionContext&, const std::string& factory, GridPoint cell, FireMode mode,
                     Amount damage);
// Sells the tower called `name`, or the tower on the cell if `name` is empty.
void sellTower(const ActionContext&, GridPoint cell, const std::string& name);
void toggleMode(const ActionContext&, GridPoint cell, FireMode mode);

void giveUnits(const ActionContext&, const std::string& factory, Bounded<0, 1000> count);
void sendUnitAlone(const ActionContext&, const std::string& factory, const Lane& lane);
void sendNamedUnit(const ActionContext&, const std::string& factory, const Lane& lane,
                   const std::string& name);
// If `gold` is negative, the player never loses more than they have.
void addResources(const ActionContext&, Bounded<-1'000'000, 1'000'000> gold, Amount experience);

void notifyPlayers(const ActionContext&, const UserNotificationSettings& message);
void notifyTutorial(const ActionContext&, const std::string& message);
void notifyTutorialOfEvent(const ActionContext&, int event, const std::string& factory);
void notifyTowerLogic(const ActionContext&, int event);  // `event` is a TowerLogic::Event
void playerLost(const ActionContext&, bool computerWon);
// Does nothing, but some mission files contain it.
void addBonusFromKills(const ActionContext&, Amount);
ActionPtr loseWithoutUnits(const ActionContext&);  // the side loses once all its units are gone

// Returns null and logs an error if the lane has no waypoints.
Entity* sendUnit(Owner& owner, BaseEntityFactory& factory, const Lane& lane, int tick);

// Throws DataError if no action has this name, or if the arguments don't fit.
ActionTemplate actionTemplateByName(const std::string& name, std::vector<amf::Value> arguments);
ActionTemplate actionTemplateByFunction(void (*function)(), const std::vector<amf::Value>& arguments);

template <class Result, class... Parameters>
ActionTemplate bindAction(Result (*function)(const ActionContext&, Parameters...),
                          const std::type_identity_t<std::decay_t<Parameters>>&... arguments) {
    return actionTemplateByFunction(reinterpret_cast<void (*)()>(function), {amf::valueOf(arguments)...});
}
ActionTemplate showMessage(std::string text);

}  // namespace qor
