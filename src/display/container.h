#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "display/interactive.h"

namespace qor {

// Holds other objects; their order is the order of drawing.
class Container : public Interactive {
public:
    bool childrenPointerEnabled = true;
    // Only this part of the content is seen, hit and measured; its corner comes to the origin.
    std::optional<Rectangle> viewport;
    void cropWidth(double share);  // of its width, from the left edge: so bars fill

    ~Container() override;
    void detach() override;

    // At an index, or on top. A present child moves there, without leaving the stage.
    void add(DisplayObject& child, int index = -1);
    void addAt(DisplayObject& child, Point at);  // on top
    void remove(DisplayObject& child);           // one that isn't here: ArgumentError
    void removeAll();

    // Adds and owns: the child is let go when it is removed.
    template <class T>
    T& addOwned(Own<T> child, int index = -1) {
        T& kept = *child;
        m_kept.push_back(std::move(child));
        add(kept, index);
        return kept;
    }
    template <class T>
    T& addOwnedAt(Own<T> child, Point at) {
        child->moveTo(at);
        return addOwned(std::move(child));
    }

    std::span<DisplayObject* const> children() const { return m_children; }
    DisplayObject* child(std::string_view name) const;  // null when there is none
    bool contains(const DisplayObject& object) const;   // at any depth, itself included

    Rectangle localBounds() const override;
    void paint(Painter& painter, const RenderState& state) const override;

protected:
    void setStage(Stage* stage) override;

private:
    friend class DisplayObject;
    void renumber(size_t from, size_t to);

    std::vector<DisplayObject*> m_children;
    std::vector<Own<DisplayObject>> m_kept;
};

}  // namespace qor
