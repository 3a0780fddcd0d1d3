#pragma once

#include "base/point.h"

namespace qor {

// Directions are bearings: degrees clockwise from screen-up. 0 is up, 90 right, 180 down, 270 left.
double _getAngle(double dx, double dy);
double _getAngle(IntPoint from, IntPoint to);

// An arc tangent of (dx, dy) as a bearing.
double _radiansToDegree180(double radians);
// The unit vector of a bearing.
Point _angleToPoint(double bearing);
// The place that a bearing has on an ellipse around the origin, in steps of whole degrees.
Point _angleToPointInElipse(int bearing, Point radii, int step = 1);

// Into (-360, 180]; negative angles stay.
double _anglePosition(double bearing);
// The shorter turn, clockwise positive. A half turn goes against the sign of the difference.
double _getAnglesDiff(double from, double to);
// The bearing after a part of a turn.
double _getRotationAngle(double from, double turn, double part);

// Which of the frames, counted from 1, shows a bearing; the first faces up and they run clockwise.
int _getFrame(int bearing, int step, int frames);

}  // namespace qor
