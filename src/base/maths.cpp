#include "base/maths.h"

#include <cmath>
#include <limits>

namespace qor {
namespace {

// Pi / 2 = HALF_PI_1 + HALF_PI_2 + HALF_PI_3. The first two have few significant bits, so that their products
// with small integers are exact.
constexpr double HALF_PI_1 = 0x1.921fb54400000p+0;
constexpr double HALF_PI_2 = 0x1.0b4611a600000p-34;
constexpr double HALF_PI_3 = 0x1.3198a2e037073p-69;
constexpr double HALF_PI = 0x1.921fb54442d18p+0;
constexpr double HALF_PI_REST = 0x1.1a62633145c07p-54;  // pi / 2 - HALF_PI

// Arc tangents of 0/8 to 8/8. The second number of each pair is the rounding error of the first.
constexpr double ARC_TANGENTS[9][2] = {
    {0, 0},
    {0x1.fd5ba9aac2f6ep-4, -0x1.cd37686760c17p-59},
    {0x1.f5b75f92c80ddp-3, 0x1.8ab6e3cf7afbdp-57},
    {0x1.6f61941e4def1p-2, -0x1.c63aae6f6e918p-56},
    {0x1.dac670561bb4fp-2, 0x1.a2b7f222f65e2p-56},
    {0x1.1e00babdefeb4p-1, -0x1.928df287a668fp-58},
    {0x1.4978fa3269ee1p-1, 0x1.2419a87f2a458p-56},
    {0x1.700a7c5784634p-1, -0x1.8c34d25aadef6p-56},
    {HALF_PI / 2, HALF_PI_REST / 2},
};

// An angle, divided into quarter turns and a remainder of at most an eighth of a turn: `rest` plus its tiny
// rounding error `tail`.
struct ReducedAngle {
    int quarter;
    double rest;
    double tail;
};

ReducedAngle reduce(double x) {
    if (std::fabs(x) > 1e6) x = std::fmod(x, 4 * HALF_PI);
    const double n = std::floor(x / HALF_PI + 0.5);
    const double first = x - n * HALF_PI_1;
    const double second = n * HALF_PI_2;
    const double rest = first - second;
    return {static_cast<int>(static_cast<int64_t>(n) & 3), rest, ((first - rest) - second) - n * HALF_PI_3};
}

// Returns the sine of x + tail by a Taylor series. |x| is at most pi / 4; `tail` is the tiny rounding error
// of x.
double sineOfSmall(double x, double tail) {
    const double z = x * x;
    const double series =
        -1.0 / 6 +
        z * (1.0 / 120 +
             z * (-1.0 / 5040 +
                  z * (1.0 / 362880 +
                       z * (-1.0 / 39916800 + z * (1.0 / 6227020800.0 + z * (-1.0 / 1307674368000.0))))));
    return x + (x * z * series + tail);
}

// Returns the cosine of x + tail. See sineOfSmall() for the parameters.
double cosineOfSmall(double x, double tail) {
    const double z = x * x;
    const double series =
        1.0 / 24 +
        z * (-1.0 / 720 +
             z * (1.0 / 40320 +
                  z * (-1.0 / 3628800 +
                       z * (1.0 / 479001600 + z * (-1.0 / 87178291200.0 + z * (1.0 / 20922789888000.0))))));
    const double half = 0.5 * z;
    const double w = 1 - half;
    return w + (((1 - w) - half) + (z * z * series - x * tail));
}

}  // namespace

double sine(double radians) {
    if (!std::isfinite(radians)) return std::numeric_limits<double>::quiet_NaN();
    const ReducedAngle r = reduce(radians);
    const double value = r.quarter & 1 ? cosineOfSmall(r.rest, r.tail) : sineOfSmall(r.rest, r.tail);
    return r.quarter & 2 ? -value : value;
}

double cosine(double radians) {
    if (!std::isfinite(radians)) return std::numeric_limits<double>::quiet_NaN();
    const ReducedAngle r = reduce(radians);
    const double value = r.quarter & 1 ? sineOfSmall(r.rest, r.tail) : cosineOfSmall(r.rest, r.tail);
    return r.quarter == 1 || r.quarter == 2 ? -value : value;
}

double arcTangent2(double y, double x) {
    if (std::isnan(x) || std::isnan(y)) return std::numeric_limits<double>::quiet_NaN();
    double flat = std::fabs(x), steep = std::fabs(y);
    if (std::isinf(flat) || std::isinf(steep)) {
        flat = std::isinf(flat);
        steep = std::isinf(steep);
    }
    const double large = flat < steep ? steep : flat;
    const double small = flat < steep ? flat : steep;

    double high = 0, low = 0;
    if (small > 0) {
        const int eighths = static_cast<int>(small / large * 8 + 0.5);
        const double c = eighths / 8.0;
        const double r = (small - c * large) / (large + c * small);
        const double z = r * r;
        const double series =
            -1.0 / 3 + z * (1.0 / 5 + z * (-1.0 / 7 + z * (1.0 / 9 + z * (-1.0 / 11 + z * (1.0 / 13)))));
        high = ARC_TANGENTS[eighths][0];
        low = ARC_TANGENTS[eighths][1] + (r + r * z * series);
    }
    double angle = high + low;
    if (flat < steep) {
        low = HALF_PI_REST - low;
        high = HALF_PI - high;
        angle = high + low;
    }
    if (std::signbit(x)) angle = (2 * HALF_PI - high) + (2 * HALF_PI_REST - low);
    return std::copysign(angle, y);
}

// A permuted congruential generator (PCG-XSH-RR).
Random::Random(uint64_t seed) : m_state(0) {
    next();
    m_state += seed;
    next();
}

uint32_t Random::next() {
    const uint64_t old = m_state;
    m_state = old * 6364136223846793005ULL + 1442695040888963407ULL;
    const uint32_t mixed = static_cast<uint32_t>(((old >> 18) ^ old) >> 27);
    const int turn = static_cast<int>(old >> 59);
    return (mixed >> turn) | (mixed << (-turn & 31));
}

double Random::real() { return next() / 4294967296.0; }

int Random::between(int lowest, int highest) {
    const uint64_t size = static_cast<uint64_t>(static_cast<int64_t>(highest) - lowest + 1);
    return static_cast<int>(lowest + static_cast<int64_t>((next() * size) >> 32));
}

}  // namespace qor
