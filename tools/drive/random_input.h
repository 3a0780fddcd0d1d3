#pragma once

#include <random>
#include <set>

#include "display/stage.h"

namespace qor {

// Sends random input of a mouse, two fingers and a keyboard, mostly to objects that can be pressed. The same
// seed gives the same input.
class RandomInput {
public:
    RandomInput(Stage& stage, unsigned seed) : m_stage(stage), m_random(seed) {}

    int sendNext();  // returns how many frames to wait before the next input

private:
    int randomBelow(int count) { return static_cast<int>(m_random() % static_cast<unsigned>(count)); }
    Point randomPosition();
    void useMouse();
    void useFinger();
    void useKey();

    Stage& m_stage;
    std::mt19937 m_random;
    std::set<int> m_pressedKeys, m_fingers;  // currently pressed
    int m_pointerFinger = 0;                 // the finger that also moves the pointer; 0 if none
};

}  // namespace qor
