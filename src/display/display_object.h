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

// Anything that can be shown. The display list never owns it, except by Container::keep: it lives in its
// owner, and leaves the list when it ends.
class DisplayObject : public Releasable {
public:
    double x = 0, y = 0;  // never rounded; only drawing goes to whole pixels
    double scaleX = 1, scaleY = 1;
    double rotation = 0;  // degrees, clockwise, about its origin
    double alpha = 1;
    bool visible = true;
    Blend blend = Blend::normal;
    ColorTransform tint;
    std::string name;
    std::optional<ColorMatrix> filter;

    Signal<> addedToStage, removedFromStage;  // on the stage, from the stage

    DisplayObject();
    ~DisplayObject() override;
    void detach() override;

    Container* parent() const { return m_parent; }
    Stage* stage() const { return m_stage; }
    int index() const { return m_index; }  // among its siblings
    void removeFromParent();               // if it has one
    void moveTo(Point to) { x = to.x, y = to.y; }
    void moveTo(const std::same_as<IntPoint> auto& to) { x = to._x, y = to._y; }

    // To the parent's coordinates.
    Matrix matrix() const { return rotation == 0 ? Matrix{scaleX, 0, 0, scaleY, x, y} : turnedMatrix(); }
    Matrix toRoot() const;  // to those of the topmost container, the stage as a rule
    Point localToStage(Point own) const { return toRoot()(own); }
    Point stageToLocal(Point at) const { return toRoot().inverse()(at); }

    // The box around all content: in its own coordinates, and in the parent's.
    virtual Rectangle localBounds() const = 0;
    Rectangle bounds() const { return matrix()(localBounds()); }
    double width() const { return bounds().width; }
    double height() const { return bounds().height; }
    void resize(double width, double height);  // by scaling
    void setWidth(double width);
    void setHeight(double height);

    // The mask is not drawn any more; it limits what is seen and hit to its rectangle. Without a parent it
    // stands in the coordinates of this object's parent. Null: no mask.
    void setMask(DisplayObject* mask);
    DisplayObject* mask() const { return m_mask.get(); }
    bool isMask() const { return m_masked && m_masked->m_mask == this; }
    Rectangle maskArea() const;  // in the parent's coordinates; only with a mask

    // Draws the content, in own coordinates.
    virtual void paint(Painter& painter, const RenderState& state) const = 0;

protected:
    // On the stage (a pointer) or off it (null). Containers pass it on.
    virtual void setStage(Stage* stage);

private:
    friend class Container;
    friend class Painter;

    Matrix turnedMatrix() const;

    Container* m_parent = nullptr;
    Stage* m_stage = nullptr;
    int m_index = -1;
    WeakRef<DisplayObject> m_mask, m_masked;
    mutable std::unique_ptr<Layer> m_layer;  // the kept picture, where one is needed
};

}  // namespace qor
