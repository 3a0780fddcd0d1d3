#pragma once

#include "base/signal.h"
#include "world/core/bonus.h"

namespace qor {

class IGuiNotifier;
class Player;

class ResourcesContainer : public BonusUser {
public:
    ResourcesContainer(int gold, int lives, double income);

    double _gold() const { return m_gold; }
    void _setGold(double gold) { set(m_gold, gold, _goldChanged); }
    // Emits no signal, because running productions deduct gold in every tick.
    void _setRealGold(double gold) { m_gold = gold; }
    int _experiences() const { return m_experiences; }
    void _setExperiences(int value) { set(m_experiences, value, _xpChanged); }
    int _skillPoints() const { return m_skillPoints; }
    void _setSkillPoints(int value) { set(m_skillPoints, value, _skillPointsChanged); }
    int _lifes() const { return m_lifes; }
    int _totalLifes() const { return m_totalLifes; }  // at the start of the battle
    void _setLifes(int lives) {
        if (lives >= 0) set(m_lifes, lives, _lifesChanged);
    }
    double _income() const { return m_income; }    // gold per reference tick (1/30 s)
    double _outcome() const { return m_outcome; }  // gold that running productions want to spend per tick
    void _setOutcome(double outcome) { m_outcome = outcome; }

    BonusManager& _getBonusManager() { return m_incomeManager; }
    void _setCurrentValue(int value) override;

    SafeSignal<double> _goldChanged, _incomeChanged;
    SafeSignal<int> _xpChanged, _skillPointsChanged, _lifesChanged;

private:
    template <class T>
    static void set(T& field, T value, const Signal<T>& changed) {
        if (field == value) return;
        field = value;
        changed(value);
    }

    double m_gold;
    int m_experiences = 0;
    int m_skillPoints = 0;
    int m_lifes;
    int m_totalLifes;
    double m_income = 0;
    double m_outcome = 0;
    BonusManager m_incomeManager;
};

class ResourceLogic {
public:
    ResourceLogic(ResourcesContainer& resources, IGuiNotifier& notifier, Player& player)
        : m_resources(resources), m_notifier(notifier), m_player(player) {}

    void _increaseResources();  // pays the income of 24 ticks
    void _addGold(double amount) { m_resources._setGold(m_resources._gold() + amount); }
    void _substractGold(double amount) { m_resources._setRealGold(m_resources._gold() - amount); }
    void _refundGold(double amount) { m_resources._setRealGold(m_resources._gold() + amount); }
    bool _hasEnoughtGold(double amount) const { return m_resources._gold() >= amount; }
    void _addExperiences(int amount) { m_resources._setExperiences(m_resources._experiences() + amount); }
    void _addCurrentOutcome(double amount) { m_resources._setOutcome(m_resources._outcome() + amount); }
    // If no lives are left, tells the screen that the player has lost.
    void _removeLifes(int count);

    int _getTotalGoldMinded() const;  // income since the start of the battle
    ResourcesContainer& _getResourceContainer() const { return m_resources; }

private:
    ResourcesContainer& m_resources;
    IGuiNotifier& m_notifier;
    Player& m_player;
    double m_totalGoldMinded = 0;
};

}  // namespace qor
