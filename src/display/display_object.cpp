/*
 * Places an object within its parent and converts between its own coordinates, its parent's and
 * those of the topmost container. Sizes aren't stored: setting one changes the scale relative to
 * localBounds(). The parent's list is changed only through Container::remove(), which also resets
 * the links in the object.
 */
#include "display/display_object.h"

#include "base/maths.h"
#include "display/container.h"
#include "display/painter.h"

namespace qor {

DisplayObject::DisplayObject() = default;

DisplayObject::~DisplayObject() {
    invalidate();
    removeFromParent();
}

void DisplayObject::detach() {
    Releasable::detach();
    removeFromParent();
}

void DisplayObject::removeFromParent() {
    if (m_parent) m_parent->remove(*this);
}

Matrix DisplayObject::rotatedMatrix() const {
    // Avoid rounding errors at multiples of 90 degrees, so that pictures stay sharp.
    const double turn = std::fmod(rotation, 360), angle = turn * PI / 180;
    double s = std::sin(angle), c = std::cos(angle);
    // At 90 degrees the cosine comes out as about 6e-17 instead of 0.
    if (std::fmod(turn, 90) == 0) {
        s = std::round(s);
        c = std::round(c);
    }
    return {c * scaleX, s * scaleX, -s * scaleY, c * scaleY, x, y};
}

Matrix DisplayObject::toRoot() const {
    Matrix to = matrix();
    for (const Container* around = m_parent; around; around = around->parent()) {
        // An object at x = 60, in a container at 100 whose viewport starts at 50, ends up at 60 -
        // 50 + 100 = 110. The topmost container's own matrix is left out, but its viewport counts.
        if (around->viewport) to = Matrix::translation(-around->viewport->x, -around->viewport->y) * to;
        if (around->parent()) to = around->matrix() * to;
    }
    return to;
}

void DisplayObject::resize(double width, double height) {
    setWidth(width);
    setHeight(height);
}

void DisplayObject::setWidth(double width) {
    const double own = localBounds().width;
    // Empty content has no width to scale from, so the scale stays as it is.
    if (own > 0) scaleX = width / own;
}

void DisplayObject::setHeight(double height) {
    const double own = localBounds().height;
    if (own > 0) scaleY = height / own;
}

void DisplayObject::setMask(DisplayObject* mask) {
    // Clearing the old link first lets the same mask be set again.
    if (m_mask) m_mask->m_maskedObject = nullptr;
    m_mask = mask;
    if (mask) mask->m_maskedObject = this;
}

Rectangle DisplayObject::maskArea() const {
    const DisplayObject& mask = *m_mask;
    if (!mask.parent() || mask.parent() == m_parent) return mask.bounds();
    const Rectangle area = mask.toRoot()(mask.localBounds());
    // The product without this object's matrix converts the parent's coordinates to the root's,
    // and its inverse leads back: with a parent at x = 100, 130 becomes 30.
    return m_parent ? (toRoot() * matrix().inverse()).inverse()(area) : area;
}

void DisplayObject::setStage(Stage* stage) {
    // m_stage is set first, so that listeners see the new value.
    m_stage = stage;
    (stage ? addedToStage : removedFromStage)();
}

}  // namespace qor
