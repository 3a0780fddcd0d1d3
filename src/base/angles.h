#pragma once

#include "base/point.h"

namespace qor {

// Returns a bearing: a direction on the screen in degrees. 0 is up, 90 right, 180 down, 270 left.
double _getAngle(double dx, double dy);
double _getAngle(IntPoint from, IntPoint to);

// Converts the result of arcTangent2(dx, dy) into a bearing.
double _radiansToDegree180(double radians);
// Returns the unit vector in the direction `bearing`.
Point _angleToPoint(double bearing);
// Like _angleToPoint, but rounds `bearing` down to a multiple of `step` degrees, and multiplies x and y by
// `radii`.
Point _angleToPointInElipse(int bearing, Point radii, int step = 1);

// Removes full turns from an angle. The result is greater than -360 and at most 180 degrees.
double _anglePosition(double bearing);
// Returns the shortest rotation between two bearings: positive if clockwise, from -180 to 180 degrees.
double _getAnglesDiff(double from, double to);
// Returns the bearing after a part (0 to 1) of a rotation by `turn` degrees, which began at the bearing
// `from`.
double _getRotationAngle(double from, double turn, double part);

// Returns the frame of a sprite sheet that shows the object facing `bearing`. Frame 1 faces up, the others
// follow clockwise. The bearing is first rounded down to a multiple of `step` degrees.
int _getFrame(int bearing, int step, int frames);

}  // namespace qor
