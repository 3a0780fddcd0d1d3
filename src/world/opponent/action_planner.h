#pragma once

#include "world/core/logical_world.h"
#include "world/opponent/mission.h"

namespace qor {

// Runs the script of the computer's side.
class ActionPlanner : public OrderedRecord, public IActionInitializer {
public:
    static constexpr const char* COMPUTER_NAME = "Player2";
    static constexpr int FIRST_TICK = 2;

    // Throws DataError if the script is invalid.
    explicit ActionPlanner(Script script = {});

    void serialize(Fields& fields) override;
    void _offerOwners(const std::vector<Owner*>& owners) override;
    bool _execute() override;
    const Script& _getScript() const { return m_script; }

protected:
    virtual bool controls(const Owner& owner) const;

private:
    void validateAndSort();
    void start();

    std::string m_playerName = COMPUTER_NAME;
    Script m_script;
    Owner* m_owner = nullptr;
    bool m_started = false;
    size_t m_nextAction = 0;
    size_t m_nextWave = 0;
};

// Runs a script for the human player's side.
class HumanPlanner : public ActionPlanner {
public:
    using ActionPlanner::ActionPlanner;

protected:
    bool controls(const Owner& owner) const override { return !ActionPlanner::controls(owner); }
};

// Returns the actions that run the mission's scripts, for the constructor of LogicalWorld.
std::vector<std::shared_ptr<IActionInitializer>> initializersOf(Mission mission);

}  // namespace qor
