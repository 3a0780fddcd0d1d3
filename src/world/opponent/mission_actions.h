#pragma once

#include "base/config.h"
#include "world/opponent/arguments.h"
#include "world/opponent/mission.h"
#include "world/upgrades/effects.h"

// Everything that missions can do besides sending waves, for the side that plays the script: factories, cells
// and names are its own. Missions name one of these functions, with what it is told besides the occasion:
//
//     script.actions.push_back({100, does(giveUnits, "Tank", 10)});
//
// What returns nothing is done at the occasion's tick. A new one gets a row in the table of
// mission_actions.cpp.
namespace qor {

class BaseEntityFactory;

using Positive = Bounded<1, 1'000'000>;
using Amount = Bounded<0, 1'000'000>;
using FireMode = Bounded<-1, 9>;

using MadeAction = std::shared_ptr<IAction>;

// Units of the wave will pass some of the opponent's towers on this lane: the first by an order (see
// SEARCH_ORDERS), where their type counts only preferred ones if that is wanted.
constexpr int BY_DISTANCE = 0, BY_TYPE_AND_DISTANCE = 4;
void searchEnemyTower(const Occasion&, const std::string& preferred, Bounded<0, 1000> towers, int order,
                      bool preferredOnly, const std::string& lane, const std::string& wave, bool walkableOnly,
                      bool defenderOnRight);
// The lane leads over the opponent's towers on income places, the least guarded first.
void addUsedEconomicPlaces(const Occasion&, const std::string& lane, const std::string& wave);
// Units of the wave that are still to come leave the lane for one that is drawn.
void drawLane(const Occasion&, const std::string& lane, const std::string& wave,
              const std::vector<std::string>& candidates);

// What a factory makes from now on.
void changeStrength(const Occasion&, const std::string& factory, Positive hitPoints);  // lasts like so many
void changeHealth(const Occasion&, const std::string& factory, Positive hitPoints);
void changeSpeed(const Occasion&, const std::string& factory, Positive speed);
void changeDamage(const Occasion&, const std::string& factory, std::pair<Amount, Amount> range);  // min, max
void changeFireRate(const Occasion&, const std::string& factory,
                    Bounded<1, GameConfig::AMOUNT_OF_ACTIONSTACKS_IN_WORLD> ticks);
void addArmor(const Occasion&, const std::string& factory, const std::vector<Bonus>& bonuses);
using Moment = Bounded<0, EntityActionKeepers::FINISH_ACTIONS>;
void addReaction(const Occasion&, const std::string& factory,
                 const std::pair<Moment, MissionAction>& reaction);  // at which moment, and what

// Towers. A name lets the mission find one again.
MadeAction buildTower(const Occasion&, const std::string& factory, GridPoint cell, const Reactions& reactions,
                      const std::string& name);
MadeAction placeTower(const Occasion&, const std::string& factory, GridPoint cell, FireMode mode,
                      Amount damage);
void sellTower(const Occasion&, GridPoint cell, const std::string& name);  // the name counts, if there is one
void toggleMode(const Occasion&, GridPoint cell, FireMode mode);

void giveUnits(const Occasion&, const std::string& factory, Bounded<0, 1000> count);
void sendUnitAlone(const Occasion&, const std::string& factory, const Lane& lane);
void sendNamedUnit(const Occasion&, const std::string& factory, const Lane& lane, const std::string& name);
// Less than 0 takes gold away, as far as there is any.
void addResources(const Occasion&, Bounded<-1'000'000, 1'000'000> gold, Amount experience);

void notifyPlayers(const Occasion&, const UserNotificationSettings& message);
void announce(const Occasion&, const std::string& message);                // to the screen's tutorial
void reportEvent(const Occasion&, int event, const std::string& factory);  // likewise
void notifyTowerLogic(const Occasion&, int event);  // of the entity to which something has happened
void playerLost(const Occasion&, bool computerWon);
void payForKills(const Occasion&, Amount);  // never yet: missions may name it, but nothing counts kills
MadeAction loseWithoutUnits(const Occasion&);  // looks again and again whether any are left

// Puts a unit on the first place of a lane. None, and a word in the log, when the lane leads nowhere.
Entity* sendUnit(Owner& owner, BaseEntityFactory& factory, const Lane& lane, int tick);

// Throws DataError when there is no such action or these arguments don't fit.
MakeAction makeByName(const std::string& name, std::vector<amf::Value> arguments);
MakeAction makeByFunction(void (*function)(), const std::vector<amf::Value>& arguments);

template <class Result, class... Parameters>
MakeAction does(Result (*function)(const Occasion&, Parameters...),
                const std::type_identity_t<std::decay_t<Parameters>>&... arguments) {
    return makeByFunction(reinterpret_cast<void (*)()>(function), {amf::valueOf(arguments)...});
}
MakeAction showMessage(std::string text);

}  // namespace qor
