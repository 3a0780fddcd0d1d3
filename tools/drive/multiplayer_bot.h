#pragma once

#include <random>

#include "tools/drive/driver.h"

namespace qor {

// Fights whoever plays on the server too. Wherever in the game he is, and whatever comes between, he logs in,
// joins a game or opens one, and begins it; a scripted player fights for him.
class MultiplayerBot {
public:
    MultiplayerBot(Driver& driver, const std::string& name)
        : m_driver(driver), m_name(name), m_seed(name.begin(), name.end()), m_dice(m_seed) {}

    void act();  // one step further

private:
    int any(size_t count) { return static_cast<int>(m_dice() % count); }
    bool press(const std::string& at);  // false: it can't be pressed now
    void logIn();
    void findGame();
    void fight();

    Driver& m_driver;
    const std::string m_name;
    std::seed_seq m_seed;
    std::mt19937 m_dice;
    bool m_isHelped = false;
};

}  // namespace qor
