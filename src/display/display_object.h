#pragma once

#include <concepts>
#include <optional>
#include <string>

#include "base/release.h"
#include "display/color.h"
#include "display/matrix.h"

namespace qor {

class Container;
class Layer;
class Painter;
class Stage;
struct RenderState;

// Base class of everything that can be drawn. Containers own only children that were added with addOwned(). A
// destroyed object removes itself from its parent.
class DisplayObject : public Releasable {
public:
    double x = 0, y = 0;  // in the parent's coordinates
    double scaleX = 1, scaleY = 1;
    double rotation = 0;  // degrees, clockwise around the origin
    double alpha = 1;
    bool visible = true;
    Blend blend = Blend::normal;
    ColorTransform tint;
    std::string name;
    std::optional<ColorMatrix> filter;

    Signal<> addedToStage, removedFromStage;

    DisplayObject();
    ~DisplayObject() override;
    void detach() override;

    Container* parent() const { return m_parent; }
    Stage* stage() const { return m_stage; }
    int index() const { return m_index; }  // among the parent's children; -1 without a parent
    void removeFromParent();               // does nothing without a parent
    void moveTo(Point to) { x = to.x, y = to.y; }
    void moveTo(const std::same_as<IntPoint> auto& to) { x = to._x, y = to._y; }

    // Converts the object's coordinates to its parent's.
    Matrix matrix() const { return rotation == 0 ? Matrix{scaleX, 0, 0, scaleY, x, y} : rotatedMatrix(); }
    // Converts the object's coordinates to those of the topmost container, usually the stage.
    Matrix toRoot() const;
    Point localToStage(Point own) const { return toRoot()(own); }
    Point stageToLocal(Point at) const { return toRoot().inverse()(at); }

    // The bounding box of the content, in the object's own coordinates.
    virtual Rectangle localBounds() const = 0;
    // The bounding box in the parent's coordinates.
    Rectangle bounds() const { return matrix()(localBounds()); }
    double width() const { return bounds().width; }
    double height() const { return bounds().height; }
    // These three functions scale the object.
    void resize(double width, double height);
    void setWidth(double width);
    void setHeight(double height);

    // Hides the part of this object outside the bounding box of `mask`, also from pointer events. The mask
    // itself isn't drawn. If the mask has no parent, its position is in the coordinates of this object's
    // parent. Null removes the mask.
    void setMask(DisplayObject* mask);
    DisplayObject* mask() const { return m_mask.get(); }
    bool isMask() const { return m_maskedObject && m_maskedObject->m_mask == this; }
    Rectangle maskArea() const;  // in the parent's coordinates; requires a mask

    // Draws the content in the object's own coordinates.
    virtual void paint(Painter& painter, const RenderState& state) const = 0;

protected:
    // Called with the stage when the object is added to it, and with null when the object is removed.
    virtual void setStage(Stage* stage);

private:
    friend class Container;
    friend class Painter;

    Matrix rotatedMatrix() const;

    Container* m_parent = nullptr;
    Stage* m_stage = nullptr;
    int m_index = -1;
    WeakRef<DisplayObject> m_mask, m_maskedObject;
    mutable std::unique_ptr<Layer> m_layer;  // cached picture, for objects with a filter or blend mode
};

}  // namespace qor
