#pragma once

#include "world/core/bonus.h"
#include "world/opponent/mission.h"

namespace qor {

class BaseEntityFactory;

// Everything that missions can do besides sending waves. Factories, cells and names are those of the side
// that plays the script.
using MakeAction = std::function<std::shared_ptr<IAction>(const Occasion&)>;

// The first towers by one order, then in another: the wave's units will pass them on this lane.
struct TowerSearch {
    enum Order { DISTANCE, HEALTH, TYPE };  // the nearest, the weakest, the preferred first

    int towers = 0;
    std::vector<Order> orders{DISTANCE};
    std::string preferred = "TowerFactoryParez";
    bool preferredOnly = false;  // where their type counts
    bool anyTile = false;        // else only towers on ground that units can walk on
    bool defenderOnRight = false;
};
MakeAction searchEnemyTower(std::string lane, TowerSearch search);
// The lane leads over the opponent's towers on income places, the least guarded first.
MakeAction addUsedEconomicPlaces(std::string lane);
// Units of the wave that are still to come leave the lane for one that is drawn.
MakeAction drawLane(std::string lane, std::vector<std::string> candidates);

// What a factory makes from now on.
MakeAction changeStrength(std::string factory, int hitPoints);  // lasts as long, with the same health
MakeAction changeHealth(std::string factory, int hitPoints);
MakeAction changeSpeed(std::string factory, int speed);
MakeAction changeDamage(std::string factory, int min, int max);
MakeAction changeFireRate(std::string factory, int ticks);
MakeAction addArmor(std::string factory, int percent);
MakeAction reportEvents(std::string factory);  // to the screen: begun, ready, destroyed, at the finish

// Towers. A name lets the mission find one again.
MakeAction buildTower(std::string factory, GridPoint cell, std::string name = {});
MakeAction placeTower(std::string factory, GridPoint cell, int fireMode = 0, int damage = 0);
MakeAction sellTower(GridPoint cell);
MakeAction sellTower(std::string name);
MakeAction toggleMode(GridPoint cell, int fireMode);

MakeAction giveUnits(std::string factory, int count);
MakeAction sendUnitAlone(std::string factory, Lane lane, std::string name = {});
MakeAction addResources(int gold, int experience);

MakeAction showMessage(std::string text);
MakeAction announce(std::string message);  // to the screen's tutorial
MakeAction playerLost(bool computerWon);
MakeAction loseWithoutUnits();  // looks again and again whether any are left

// Puts a unit on the first place of a lane. None, and a word in the log, when the lane leads nowhere.
Entity* sendUnit(Owner& owner, BaseEntityFactory& factory, const Lane& lane, int tick);

}  // namespace qor
