/*
 * Tests the mathematical functions, random numbers, angles and plane geometry. Sine, cosine and
 * arc tangent are compared with the C library within a tolerance, and a digest over their bits
 * demands identical results on all machines. The remaining tests use small figures whose results
 * can be worked out by hand, with stress on the borders: half turns, touching shapes, and points
 * beyond the end of a segment.
 */
#include "base/maths.h"

#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <limits>

#include "base/angles.h"
#include "base/errors.h"
#include "base/geometry.h"

using namespace qor;

namespace {

constexpr double INFINITE = std::numeric_limits<double>::infinity();

// Returns the error in units in the last place.
double errorInUlps(double actual, double expected) {
    // Also covers equal infinities, whose difference would not be a number.
    if (actual == expected) return 0;
    return std::fabs(actual - expected) /
           (std::nextafter(std::fabs(expected), INFINITE) - std::fabs(expected));
}

// A checksum over the exact bits of numbers.
struct Digest {
    // Works on the bits, so even 0 and -0 differ, and the multiplication makes the order of the
    // values count.
    void add(double value) { sum = (sum ^ std::bit_cast<uint64_t>(value)) * 0x100000001b3ULL; }
    uint64_t sum = 0xcbf29ce484222325ULL;
};

}  // namespace

// The results are compared with those of the C library, which may differ slightly between machines. The
// digest must be the same everywhere.
TEST(Maths, FunctionsAreAccurateAndReturnTheSameBitsOnEveryMachine) {
    Digest digest;
    double worst = 0;
    const auto check = [&](double actual, double expected) {
        digest.add(actual);
        worst = std::max(worst, errorInUlps(actual, expected));
    };
    // Has to yield the same sequence in each run. The digest depends on it, and also on the
    // number, order and ranges of the calls below.
    Random random;
    for (int i = 0; i < 200000; ++i) {
        // Two of three angles lie within 6.5 of zero, about one turn; the third may be as far as
        // 2500, which tests the reduction of large angles.
        const double angle = (random.real() - 0.5) * (i % 3 ? 13 : 5000);
        check(sine(angle), std::sin(angle));
        check(cosine(angle), std::cos(angle));
        // For even i, x stays within 1.5 of zero, which makes most directions steep.
        const double y = (random.real() - 0.5) * 3000, x = (random.real() - 0.5) * (i % 2 ? 3000 : 3);
        check(arcTangent2(y, x), std::atan2(y, x));
    }
    EXPECT_LE(worst, 2.0);
    EXPECT_EQ(digest.sum, 16848108139537041359u);
}

TEST(Maths, ArcTangentHandlesZeroAndInfinityLikeTheCLibrary) {
    for (const double x : {0.0, -0.0, 1.0, -1.0, INFINITE, -INFINITE})
        for (const double y : {0.0, -0.0, 1.0, -1.0, INFINITE, -INFINITE}) {
            EXPECT_EQ(arcTangent2(y, x), std::atan2(y, x)) << y << ", " << x;
            // Needed besides the comparison above, for which 0 and -0 are equal.
            EXPECT_EQ(std::signbit(arcTangent2(y, x)), std::signbit(std::atan2(y, x))) << y << ", " << x;
        }
}

TEST(RandomTest, BetweenIncludesBothBounds) {
    Random random;
    int seen = 0;
    // Sets one bit for each number from -2 to 2; all five together give 31.
    for (int i = 0; i < 200; ++i) seen |= 1 << (random.between(-2, 2) + 2);
    EXPECT_EQ(seen, 31);
    EXPECT_EQ(Random().between(7, 7), 7);
}

TEST(Angles, AngleIsMeasuredClockwiseFromUp) {
    const struct {
        IntPoint to;
        double bearing;
    } cases[] = {{{0, -5}, 0}, {{5, -5}, 45}, {{5, 0}, 90}, {{0, 5}, 180}, {{-5, 0}, 270}, {{0, 0}, 180}};
    for (const auto& c : cases) EXPECT_EQ(_getAngle({0, 0}, c.to), c.bearing);
    EXPECT_NEAR(_angleToPoint(90).x, 1, 1e-15);
    EXPECT_NEAR(_angleToPoint(0).y, -1, 1e-15);
}

TEST(Angles, DifferenceIsTheShortestRotation) {
    const struct {
        double from, to, turn;
    } cases[] = {{350, 10, 20}, {10, 350, -20}, {0, 180, -180}, {180, 0, 180}, {0, 200, -160}, {90, 90, 0}};
    // From 350 to 10 the difference of -340 becomes 20. Exactly half a turn gets the sign opposite
    // to the plain difference: 0 to 180 gives -180.
    for (const auto& c : cases) EXPECT_EQ(_getAnglesDiff(c.from, c.to), c.turn) << c.from << " to " << c.to;
    // The second argument is a turn, not a target: 350 + 20 * 0.5 = 360, which becomes 0.
    EXPECT_EQ(_getRotationAngle(350, 20, 0.5), 0);
    EXPECT_EQ(_getRotationAngle(10, -20, 1), 350);
    EXPECT_EQ(_anglePosition(190), -170);
    // Stays as it is, although 190 was brought to -170.
    EXPECT_EQ(_anglePosition(-270), -270);
}

TEST(Angles, FrameOfARotatedPictureIsRoundedDown) {
    EXPECT_EQ(_getFrame(359, 11, 32), 32);
    EXPECT_EQ(_getFrame(0, 11, 32), 1);
    EXPECT_EQ(_getFrame(280, 1, 45), 35);
}

TEST(Geometry, SegmentsIntersectIfTheyCrossOrTouch) {
    const Line floor{{0, 0}, {10, 0}};
    EXPECT_EQ(_lineLineColistion(floor, {{5, -5}, {5, 5}}, true), (Point{5, 0}));
    EXPECT_EQ(_lineLineColistion(floor, {{10, -5}, {10, 5}}, true), (Point{10, 0}));
    // With true the point must lie on both segments. With false they count as endless lines, which
    // meet at {11, 0}; parallel ones still give nothing.
    EXPECT_EQ(_lineLineColistion(floor, {{11, -5}, {11, 5}}, true), std::nullopt);
    EXPECT_EQ(_lineLineColistion(floor, {{11, -5}, {11, 5}}, false), (Point{11, 0}));
    EXPECT_EQ(_lineLineColistion(floor, {{0, 1}, {10, 1}}, false), std::nullopt);
}

TEST(Geometry, DistanceToASegmentIsEmptyBeyondItsEnds) {
    EXPECT_EQ(_getDistancePointToLine({0, 0}, {10, 0}, {5, 3}), 3);
    // The point lies before the start of the segment, so there is no distance unless the last
    // argument asks for that to the nearest end.
    EXPECT_EQ(_getDistancePointToLine({0, 0}, {10, 0}, {-2, 0}), std::nullopt);
    EXPECT_EQ(_getDistancePointToLine({0, 0}, {10, 0}, {-2, 0}, true), 2);
    // A segment without length has no direction, but must still give a result.
    EXPECT_EQ(_getDistancePointToLine({4, 4}, {4, 4}, {4, 4}), 0);
}

TEST(Geometry, SegmentEntersAndLeavesACircle) {
    const Circle circle{{53, 193}, 24};
    const auto through = _lineIntersectCircleWithInfo(circle, {{18, 193}, {368, 193}});
    // The line runs through the centre, so it enters at 53 - 24 = 29 and leaves at 53 + 24 = 77.
    EXPECT_EQ(through._enter, (Point{29, 193}));
    EXPECT_EQ(through._exit, (Point{77, 193}));
    const auto into = _lineIntersectCircleWithInfo(circle, {{18, 193}, {53, 193}});
    EXPECT_EQ(into._enter, (Point{29, 193}));
    EXPECT_FALSE(into._exit);
    // 169 = 193 - 24, so the line just touches the circle, which doesn't count as an intersection.
    const auto touching = _lineIntersectCircleWithInfo(circle, {{18, 169}, {368, 169}});
    EXPECT_FALSE(touching._intersects() || touching._inside);
    EXPECT_TRUE(_lineIntersectCircleWithInfo({{0, 0}, 24}, {{-5, 0}, {5, 0}})._inside);
}

TEST(Geometry, PolygonUpdatesItsLinesAndBoundingBoxWhenItMoves) {
    PseudoPolygon polygon({100, 50}, {{-3.5, 0}, {10.2, 0}, {0, 7.9}});
    // The rectangle has whole numbers: with -3.5, 10.2 and 7.9 cut to -3, 10 and 7, it starts at
    // 100 - 3 = 97 and is 13 wide and 7 high.
    EXPECT_EQ(polygon._getRectangle(), (Rectangle{97, 50, 13, 7}));
    polygon._setPosition(200, 80);
    EXPECT_EQ(polygon._getAllLines().size(), 3u);
    // The last line leads back to the first corner, 200 - 3.5 = 196.5.
    EXPECT_EQ(polygon._getAllLines()[2].b, (Point{196.5, 80}));
    EXPECT_THROW(PseudoPolygon({0, 0}, {{0, 0}, {1, 1}}), ArgumentError);
}

TEST(Geometry, RotatedRectanglesCollideIfTheyOverlapOrTouch) {
    const auto box = [](double x, double y) { return Rectangle{x, y, 10, 10}.corners(); };
    // The boxes share just the corner {10, 10}, which is enough.
    EXPECT_TRUE(_rectangleRectangleCollision(box(0, 0), box(10, 10)));
    EXPECT_FALSE(_rectangleRectangleCollision(box(0, 0), box(11, 0)));
    const std::array<Point, 4> diamond{Point{15, -6}, Point{26, 5}, Point{15, 16}, Point{4, 5}};
    EXPECT_TRUE(_rectangleRectangleCollision(box(0, 0), diamond));
    // This box ends at x = -2, left of the diamond, which starts at 4.
    EXPECT_FALSE(_rectangleRectangleCollision(box(-12, -12), diamond));
}
