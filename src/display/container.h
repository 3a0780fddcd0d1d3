#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "display/interactive.h"

namespace qor {

// Later children are drawn over earlier ones.
class Container : public Interactive {
public:
    bool childrenPointerEnabled = true;
    // If set, only this part of the content is visible and receives pointer events. Its top left corner is
    // drawn at the container's origin.
    std::optional<Rectangle> viewport;
    // Shows only the left part of the content, for example of a progress bar. `share` is from 0 to 1.
    void cropWidth(double share);

    ~Container() override;
    void detach() override;

    // Inserts `child` at `index`, or on top if `index` is negative. If the object is a child already, only
    // its index changes.
    void add(DisplayObject& child, int index = -1);
    void addAt(DisplayObject& child, Point at);
    void remove(DisplayObject& child);  // throws ArgumentError if it isn't a child
    void removeAll();

    // Takes ownership of the child. The child is destroyed when it is removed.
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
    // Returns true for the container itself and everything in it, at any depth.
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
