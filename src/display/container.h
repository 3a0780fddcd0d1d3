#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "display/interactive.h"

namespace qor {

// Holds other display objects. Later children are drawn over earlier ones.
class Container : public Interactive {
public:
    bool childrenPointerEnabled = true;
    // If set, only this part of the content is visible, can be hit and counts for the bounds. Its top left
    // corner is drawn at the container's origin.
    std::optional<Rectangle> viewport;
    // Shows only the left part of the content, for example of a progress bar. `share` is 0 to 1.
    void cropWidth(double share);

    ~Container() override;
    void detach() override;

    // Inserts the child at an index, or on top of all others if the index is negative. If it is a child
    // already, only its index changes, and it doesn't leave the stage.
    void add(DisplayObject& child, int index = -1);
    void addAt(DisplayObject& child, Point at);  // moves the child to `at` and adds it on top
    void remove(DisplayObject& child);           // throws ArgumentError if it isn't a child of this container
    void removeAll();

    // Adds a child and takes ownership of it. The child is destroyed when it is removed.
    template <class T>
    T& addOwned(Own<T> child, int index = -1) {
        T& kept = *child;
        m_owned.push_back(std::move(child));
        add(kept, index);
        return kept;
    }
    template <class T>
    T& addOwnedAt(Own<T> child, Point at) {
        child->moveTo(at);
        return addOwned(std::move(child));
    }

    std::span<DisplayObject* const> children() const { return m_children; }
    DisplayObject* child(std::string_view name) const;  // null if no child has this name
    // Returns true for the container itself and for everything in it, at any depth.
    bool contains(const DisplayObject& object) const;

    Rectangle localBounds() const override;
    void paint(Painter& painter, const RenderState& state) const override;

protected:
    void setStage(Stage* stage) override;

private:
    friend class DisplayObject;
    void updateIndexes(size_t from, size_t to);

    std::vector<DisplayObject*> m_children;
    std::vector<Own<DisplayObject>> m_owned;
};

}  // namespace qor
