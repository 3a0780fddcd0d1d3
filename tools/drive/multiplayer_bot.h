#pragma once

#include <random>

#include "tools/drive/driver.h"

namespace qor {

// Plays battles against other players of the server. Starting from any screen of the game, it logs in, joins
// or opens a game and starts the battle, in which a scripted player gives the orders.
class MultiplayerBot {
public:
    MultiplayerBot(Driver& driver, const std::string& name)
        : m_driver(driver), m_name(name), m_seed(name.begin(), name.end()), m_random(m_seed) {}

    void takeNextStep();  // call every few frames

private:
    int randomBelow(size_t count) { return static_cast<int>(m_random() % count); }
    bool tryToPress(const std::string& at);  // returns false if `at` can't be pressed
    void logIn();
    void findGame();
    void fight();

    Driver& m_driver;
    const std::string m_name;
    std::seed_seq m_seed;
    std::mt19937 m_random;
    bool m_hasScriptedPlayer = false;
};

}  // namespace qor
