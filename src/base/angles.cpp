/*
 * Converts between screen vectors, where y grows downwards, and bearings, and calculates rotations
 * and sprite frames from bearings.
 */
#include "base/angles.h"

#include "base/maths.h"

namespace qor {

double _getAngle(double dx, double dy) { return _radiansToDegree180(arcTangent2(dx, dy)); }

double _getAngle(IntPoint from, IntPoint to) { return _getAngle(to._x - from._x, to._y - from._y); }

// Down (0, 1) has the arc tangent 0 and becomes 180. Right (1, 0) has PI / 2 and becomes 90.
double _radiansToDegree180(double radians) { return 180 - radians * 180 / PI; }

Point _angleToPoint(double bearing) {
    const double radians = PI - bearing * PI / 180;
    return {sine(radians), cosine(radians)};
}

Point _angleToPointInElipse(int bearing, Point radii, int step) {
    // The integer division rounds: 47 with a step of 15 becomes 45.
    const Point unit = _angleToPoint(bearing / step * step);
    return {unit.x * radii.x, unit.y * radii.y};
}

double _anglePosition(double bearing) {
    const double rest = std::fmod(bearing, 360);
    return rest <= 180 ? rest : rest - 360;
}

double _getAnglesDiff(double from, double to) {
    const double turn = std::fmod(to - from, 360);
    // True for less than half a turn. From 350 to 10, the turn of -340 fails this test and becomes
    // 20.
    if (turn == std::fmod(turn, 180)) return turn;
    return turn < 0 ? turn + 360 : turn - 360;
}

double _getRotationAngle(double from, double turn, double part) {
    // Adding 360 before the outer fmod makes negative angles positive: -30 becomes 330.
    return std::fmod(360 + std::fmod(from + turn * part, 360), 360);
}

// Don't reorder the factors: other rounding errors would select the wrong frame for some bearings.
int _getFrame(int bearing, int step, int frames) {
    // With 24 frames and a step of 15, the bearing 95 is rounded to 90 and gives frame 7.
    const double snapped = bearing / step * step;
    return toInt32(snapped * 100 / 360 * frames / 100 + 1);
}

}  // namespace qor
