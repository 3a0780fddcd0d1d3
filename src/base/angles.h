#pragma once

#include "base/point.h"

namespace qor {

// A bearing is a direction on the screen in degrees: 0 is up, 90 right, 180 down, 270 left.

// Returns the bearing of the vector (dx, dy).
double _getAngle(double dx, double dy);
double _getAngle(IntPoint from, IntPoint to);

// Converts the result of arcTangent2(dx, dy) into a bearing.
double _radiansToDegree180(double radians);
// Returns the unit vector that points in the direction `bearing`.
Point _angleToPoint(double bearing);
// Returns the point of an ellipse around the origin in the direction `bearing`, which is first rounded down
// to a multiple of `step` degrees.
Point _angleToPointInElipse(int bearing, Point radii, int step = 1);

// Normalizes an angle to (-360, 180] degrees. Angles from -360 to -180 aren't changed.
double _anglePosition(double bearing);
// Returns the shortest rotation between two bearings: positive if clockwise, from -180 to 180 degrees.
double _getAnglesDiff(double from, double to);
// Returns the bearing after the fraction `part` of a rotation by `turn` degrees.
double _getRotationAngle(double from, double turn, double part);

// Returns which frame of a rotating object's sprite sheet shows the object facing `bearing`. Frames are
// counted from 1 and run clockwise; frame 1 faces up. The bearing is first rounded down to a multiple of
// `step` degrees.
int _getFrame(int bearing, int step, int frames);

}  // namespace qor
