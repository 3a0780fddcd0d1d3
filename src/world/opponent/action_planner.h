#pragma once

#include "world/core/logical_world.h"
#include "world/opponent/mission.h"

namespace qor {

// Plays a side by its script. It binds itself to the computer's side, known by its name, or to the other one.
class ActionPlanner : public IActionInitializer {
public:
    static constexpr const char* COMPUTER_NAME = "Player2";

    enum Side { COMPUTER, HUMAN };
    ActionPlanner(Side side, Script script);

    void _offerOwners(const std::vector<Owner*>& owners) override;
    bool _execute() override;

private:
    void start();

    Side m_side;
    Script m_script;
    Owner* m_owner = nullptr;
    bool m_started = false;
    size_t m_nextAction = 0;
    size_t m_nextWave = 0;
};

// What the battle's world begins with.
std::vector<std::shared_ptr<IActionInitializer>> initializersOf(Mission mission);

}  // namespace qor
