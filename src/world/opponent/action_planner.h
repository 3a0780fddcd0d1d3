#pragma once

#include "world/core/logical_world.h"
#include "world/opponent/mission.h"

namespace qor {

// Plays a side by a script, from its first tick on. It binds itself to the side of a name: the computer's.
class ActionPlanner : public OrderedRecord, public IActionInitializer {
public:
    static constexpr const char* COMPUTER_NAME = "Player2";
    static constexpr int FIRST_TICK = 2;

    // Throws DataError when the script could not be played.
    explicit ActionPlanner(Script script = {});

    void own(Fields& fields) override;
    void _offerOwners(const std::vector<Owner*>& owners) override;
    bool _execute() override;
    const Script& _getScript() const { return m_script; }

protected:
    virtual bool plays(const Owner& owner) const;

private:
    void prepare();
    void start();

    std::string m_playerName = COMPUTER_NAME;
    Script m_script;
    Owner* m_owner = nullptr;
    bool m_started = false;
    size_t m_nextAction = 0;
    size_t m_nextWave = 0;
};

// Binds itself to the side that has another name.
class HumanPlanner : public ActionPlanner {
public:
    using ActionPlanner::ActionPlanner;

protected:
    bool plays(const Owner& owner) const override { return !ActionPlanner::plays(owner); }
};

// What the battle's world begins with.
std::vector<std::shared_ptr<IActionInitializer>> initializersOf(Mission mission);

}  // namespace qor
