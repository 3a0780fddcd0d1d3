#pragma once

#include <cstdint>

namespace qor {

// Unlike the C library, these functions return the same bits on every machine, so that all peers calculate
// the same battle.
double sine(double radians);
double cosine(double radians);
double arcTangent2(double y, double x);

constexpr double PI = 3.14159265358979323846;

// A deterministic random number generator. Each call of real(), between() or next() advances it by one step.
class Random {
public:
    explicit Random(uint64_t seed = 1);

    double real();                         // at least 0, less than 1
    int between(int lowest, int highest);  // includes both bounds
    uint32_t next();

    uint64_t state() const { return m_state; }

private:
    uint64_t m_state;
};

}  // namespace qor
