#pragma once

#include <algorithm>
#include <cmath>

#include "base/geometry.h"
#include "base/point.h"

namespace qor {

// An affine transform: x' = a x + c y + tx, y' = b x + d y + ty.
struct Matrix {
    double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
    bool operator==(const Matrix&) const = default;

    static Matrix translation(double x, double y) { return {1, 0, 0, 1, x, y}; }
    static Matrix scaling(double x, double y) { return {x, 0, 0, y, 0, 0}; }

    bool isAxisAligned() const { return b == 0 && c == 0; }
    bool isTranslation() const { return a == 1 && d == 1 && isAxisAligned(); }

    Point operator()(Point p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
    Rectangle operator()(const Rectangle& r) const;  // the bounding box of the transformed rectangle

    Matrix inverse() const;
};

// Applies `inner` first, then `outer`.
inline Matrix operator*(const Matrix& outer, const Matrix& inner) {
    if (outer.isAxisAligned() && inner.isAxisAligned())
        return {outer.a * inner.a,
                0,
                0,
                outer.d * inner.d,
                outer.a * inner.tx + outer.tx,
                outer.d * inner.ty + outer.ty};
    return {outer.a * inner.a + outer.c * inner.b,
            outer.b * inner.a + outer.d * inner.b,
            outer.a * inner.c + outer.c * inner.d,
            outer.b * inner.c + outer.d * inner.d,
            outer.a * inner.tx + outer.c * inner.ty + outer.tx,
            outer.b * inner.tx + outer.d * inner.ty + outer.ty};
}

inline Rectangle Matrix::operator()(const Rectangle& r) const {
    const Point at = (*this)(Point{r.x, r.y});
    const double right = a * r.width, rightY = b * r.width, down = d * r.height, downX = c * r.height;
    return {at.x + std::min(right, 0.0) + std::min(downX, 0.0),
            at.y + std::min(down, 0.0) + std::min(rightY, 0.0), std::abs(right) + std::abs(downX),
            std::abs(down) + std::abs(rightY)};
}

// If the matrix has no inverse, the result maps everything to the origin.
inline Matrix Matrix::inverse() const {
    const double size = a * d - b * c;
    if (size == 0) return {0, 0, 0, 0, 0, 0};
    return {d / size, -b / size, -c / size, a / size, (c * ty - d * tx) / size, (b * tx - a * ty) / size};
}

inline bool isEmpty(const Rectangle& r) { return r.width == 0 && r.height == 0; }

inline Rectangle united(const Rectangle& one, const Rectangle& other) {
    if (isEmpty(one)) return other;
    if (isEmpty(other)) return one;
    const double left = std::min(one.x, other.x), top = std::min(one.y, other.y);
    return {left, top, std::max(one.x + one.width, other.x + other.width) - left,
            std::max(one.y + one.height, other.y + other.height) - top};
}
// The result's width or height is 0 if the rectangles don't overlap.
inline Rectangle intersection(const Rectangle& one, const Rectangle& other) {
    const double left = std::max(one.x, other.x), top = std::max(one.y, other.y);
    return {left, top, std::max(0.0, std::min(one.x + one.width, other.x + other.width) - left),
            std::max(0.0, std::min(one.y + one.height, other.y + other.height) - top)};
}

inline bool contains(const Rectangle& r, Point p) {
    return p.x >= r.x && p.y >= r.y && p.x < r.x + r.width && p.y < r.y + r.height;
}

// `right` and `bottom` are exclusive.
struct PixelRect {
    int left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const PixelRect&) const = default;

    int width() const { return right - left; }
    int height() const { return bottom - top; }
    // Returns a rectangle of the same size at the origin.
    Rectangle size() const { return {0, 0, static_cast<double>(width()), static_cast<double>(height())}; }
    bool empty() const { return right <= left || bottom <= top; }
    PixelRect operator&(const PixelRect& o) const {
        return {std::max(left, o.left), std::max(top, o.top), std::min(right, o.right),
                std::min(bottom, o.bottom)};
    }
};

// Rounds the edges outwards, and clamps them to a million so that they fit into an int.
inline PixelRect enclosingPixels(const Rectangle& r) {
    const auto clamped = [](double v) { return static_cast<int>(std::clamp(v, -1e6, 1e6)); };
    return {clamped(std::floor(r.x)), clamped(std::floor(r.y)), clamped(std::ceil(r.x + r.width)),
            clamped(std::ceil(r.y + r.height))};
}

// Rounds each edge to the nearest pixel.
inline PixelRect roundedToPixels(const Rectangle& r) {
    return enclosingPixels({std::floor(r.x + 0.5), std::floor(r.y + 0.5),
                            std::floor(r.x + r.width + 0.5) - std::floor(r.x + 0.5),
                            std::floor(r.y + r.height + 0.5) - std::floor(r.y + 0.5)});
}

}  // namespace qor
