#pragma once

#include <cstdint>

namespace qor {

// Peers must agree on a battle to the last bit, and the C library's functions differ from processor to
// processor: these don't. They are right to about one unit in the last place.
double sine(double radians);
double cosine(double radians);
double arcTangent2(double y, double x);

constexpr double PI = 3.14159265358979323846;

// The battle's dice: the same on every peer. Each draw is one step.
class Random {
public:
    explicit Random(uint64_t seed = 1);

    double real();                         // from 0 to below 1
    int between(int lowest, int highest);  // both included
    uint32_t next();

    uint64_t state() const { return m_state; }

private:
    uint64_t m_state;
};

}  // namespace qor
