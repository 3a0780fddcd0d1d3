#pragma once

#include <random>
#include <set>

#include "display/stage.h"

namespace qor {

// Presses, drags and types by chance, with the mouse, two fingers and keys; mostly where something can be
// pressed. The same seed does the same.
class RandomInput {
public:
    RandomInput(Stage& stage, unsigned seed) : m_stage(stage), m_dice(seed) {}

    int act();  // one thing; the answer is for how many frames they rest then

private:
    int any(int count) { return static_cast<int>(m_dice() % static_cast<unsigned>(count)); }
    Point somewhere();
    void mouse();
    void finger();
    void key();

    Stage& m_stage;
    std::mt19937 m_dice;
    std::set<int> m_keys, m_fingers;  // that are down
    int m_pointer = 0;                // the finger that is the pointer too
};

}  // namespace qor
