#pragma once

#include "base/config.h"
#include "world/opponent/arguments.h"
#include "world/opponent/mission.h"
#include "world/upgrades/effects.h"

// The actions of missions, besides sending waves. They act for the side that runs the script. Missions
// contain these functions with their arguments, but without the context:
//
//     script.actions.push_back({100, bindAction(giveUnits, "Tank", 10)});
//
// Functions without a result are called at the context's tick. Each new function needs a row in the table of
// mission_actions.cpp.
namespace qor {

class BaseEntityFactory;

using Positive = Bounded<1, 1'000'000>;
using Amount = Bounded<0, 1'000'000>;
using FireMode = Bounded<-1, 9>;

using ActionPtr = std::shared_ptr<IAction>;

constexpr int BY_DISTANCE = 0, BY_TYPE_AND_DISTANCE = 4;  // indices of SEARCH_ORDERS
// Adds waypoints at enemy towers to a lane of the wave: at the first `towers` in one of the SEARCH_ORDERS.
// `preferred` is the factory of the towers that come first when sorting by type. With `preferredOnly`, other
// types are left out then. With `walkableOnly`, towers on tiles that block ground units are left out.
void searchEnemyTower(const ActionContext&, const std::string& preferred, Bounded<0, 1000> towers, int order,
                      bool preferredOnly, const std::string& lane, const std::string& wave, bool walkableOnly,
                      bool defenderOnRight);
// Adds waypoints at the enemy's mines to a lane of the wave, the least defended mine first.
void addEnemyMines(const ActionContext&, const std::string& lane, const std::string& wave);
// Moves all units of a lane that haven't been sent yet to a random lane among `candidates`.
void chooseRandomLane(const ActionContext&, const std::string& lane, const std::string& wave,
                      const std::vector<std::string>& candidates);

// Functions that change all entities which a factory creates from now on. changeStrength() changes their
// armour, so that they withstand as much damage as if they had these hit points.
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

// Building, selling and switching towers. If a tower gets a name, later actions can refer to it.
ActionPtr buildTower(const ActionContext&, const std::string& factory, GridPoint cell,
                     const Reactions& reactions, const std::string& name);
ActionPtr placeTower(const ActionContext&, const std::string& factory, GridPoint cell, FireMode mode,
                     Amount damage);
// Sells the tower with this name. If `name` is empty, sells the tower on the cell.
void sellTower(const ActionContext&, GridPoint cell, const std::string& name);
void toggleMode(const ActionContext&, GridPoint cell, FireMode mode);

void giveUnits(const ActionContext&, const std::string& factory, Bounded<0, 1000> count);
void sendUnitAlone(const ActionContext&, const std::string& factory, const Lane& lane);
void sendNamedUnit(const ActionContext&, const std::string& factory, const Lane& lane,
                   const std::string& name);
// Negative gold is taken from the side, but never more than it has.
void addResources(const ActionContext&, Bounded<-1'000'000, 1'000'000> gold, Amount experience);

void notifyPlayers(const ActionContext&, const UserNotificationSettings& message);
void notifyTutorial(const ActionContext&, const std::string& message);
void notifyTutorialOfEvent(const ActionContext&, int event, const std::string& factory);
void notifyTowerLogic(const ActionContext&, int event);  // an event of the context's entity
void playerLost(const ActionContext&, bool computerWon);
// Does nothing: kills aren't counted. It only exists because mission files may contain it.
void addBonusFromKills(const ActionContext&, Amount);
ActionPtr loseWithoutUnits(const ActionContext&);  // the side loses once all its units are gone

// Places a new unit at the start of the lane. Returns null and logs an error if the lane has no waypoints.
Entity* sendUnit(Owner& owner, BaseEntityFactory& factory, const Lane& lane, int tick);

// Throws DataError if there is no such action, or if the arguments don't fit.
ActionTemplate actionTemplateByName(const std::string& name, std::vector<amf::Value> arguments);
ActionTemplate actionTemplateByFunction(void (*function)(), const std::vector<amf::Value>& arguments);

template <class Result, class... Parameters>
ActionTemplate bindAction(Result (*function)(const ActionContext&, Parameters...),
                          const std::type_identity_t<std::decay_t<Parameters>>&... arguments) {
    return actionTemplateByFunction(reinterpret_cast<void (*)()>(function), {amf::valueOf(arguments)...});
}
ActionTemplate showMessage(std::string text);

}  // namespace qor
