/*
 * Keeps an ordered list of children and passes drawing and stage changes down to them. Each child
 * stores its parent and its position in m_children, so a change to the list must be followed by
 * updateIndexes() for the positions that moved. Ownership is kept apart from the order: m_owned
 * holds the children that came through addOwned(). Stage signals can run code that changes the
 * list, so links and indexes are updated before a child is told about its new stage.
 */
#include "display/container.h"

#include "base/errors.h"
#include "display/painter.h"
#include "display/stage.h"

namespace qor {

// The links are cut here because m_children and this class's setStage() are no longer available
// when the base destructor runs.
Container::~Container() {
    invalidate();
    removeFromParent();
    removeAll();
}

void Container::detach() {
    Interactive::detach();
    // A child that is destroyed with `kept` calls remove() on this container. m_owned must be
    // empty by then, or remove() would search a list whose elements are being destroyed.
    const auto kept = std::move(m_owned);
    m_owned.clear();
}

void Container::add(DisplayObject& child, int index) {
    if (child.m_parent == this) {
        const int last = static_cast<int>(m_children.size()) - 1;
        const int from = child.m_index, to = index < 0 ? last : std::min(index, last);
        const auto at = m_children.begin();
        // Moving A from 0 to 2 in A B C D gives B C A D, and only the indexes 0 to 2 have to be
        // renumbered.
        if (from < to)
            std::rotate(at + from, at + from + 1, at + to + 1);
        else
            std::rotate(at + to, at + from, at + from + 1);
        updateIndexes(std::min(from, to), std::max(from, to) + 1);
        return;
    }
    const auto* inner = dynamic_cast<const Container*>(&child);
    // A cycle would make every walk up the parents endless, such as those in contains() and
    // toRoot().
    if (inner && inner->contains(*this)) throw ArgumentError("a container can't contain itself");

    child.removeFromParent();
    // The size is read after the removal, because listeners called by it can change m_children.
    const size_t place =
        index < 0 ? m_children.size() : std::min(static_cast<size_t>(index), m_children.size());
    m_children.insert(m_children.begin() + place, &child);
    child.m_parent = this;
    updateIndexes(place, m_children.size());
    if (stage()) child.setStage(stage());
}

void Container::remove(DisplayObject& child) {
    if (child.m_parent != this) throw ArgumentError("the object to remove isn't a child of this container");
    m_children.erase(m_children.begin() + child.m_index);
    updateIndexes(child.m_index, m_children.size());
    child.m_parent = nullptr;
    child.m_index = -1;

    Own<DisplayObject> kept;  // destroyed after `removedFromStage` was emitted
    const auto owner = std::find_if(m_owned.rbegin(), m_owned.rend(),
                                    [&](const Own<DisplayObject>& own) { return own.get() == &child; });
    if (owner != m_owned.rend()) {
        kept = std::move(*owner);
        // base() of a reverse iterator points one element past its own, so it takes std::next() to
        // erase the owner itself.
        m_owned.erase(std::next(owner).base());
    }
    if (child.m_stage) child.setStage(nullptr);
}

void Container::addAt(DisplayObject& child, Point at) {
    child.moveTo(at);
    add(child);
}

void Container::removeAll() {
    while (!m_children.empty()) remove(*m_children.back());
}

void Container::updateIndexes(size_t from, size_t to) {
    for (size_t i = from; i < to; ++i) m_children[i]->m_index = static_cast<int>(i);
}

DisplayObject* Container::child(std::string_view wanted) const {
    for (DisplayObject* child : m_children)
        if (child->name == wanted) return child;
    return nullptr;
}

bool Container::contains(const DisplayObject& object) const {
    const DisplayObject* at = &object;
    while (at && at != this) at = at->parent();
    return at;
}

void Container::cropWidth(double share) {
    // Otherwise localBounds() would return the old viewport, and cropping a width of 200 to half
    // twice would give 50 instead of 100.
    viewport.reset();
    const Rectangle whole = localBounds();
    viewport = Rectangle{0, 0, whole.width * share, whole.height};
}

Rectangle Container::localBounds() const {
    if (viewport) return {0, 0, viewport->width, viewport->height};
    Rectangle all;
    for (const DisplayObject* child : m_children) all = united(all, child->bounds());
    return all;
}

void Container::paint(Painter& painter, const RenderState& state) const {
    if (!viewport) {
        for (const DisplayObject* child : m_children) painter.draw(*child, state);
        return;
    }
    RenderState inside = state;
    inside.clip =
        state.clip & roundedToPixels(state.matrix(Rectangle{0, 0, viewport->width, viewport->height}));
    if (inside.clip.empty()) return;
    // With a viewport at x = 50, content at x = 60 is drawn at 10. The clip above uses the
    // unshifted matrix, because the visible part starts at the container's origin.
    inside.matrix = state.matrix * Matrix::translation(-viewport->x, -viewport->y);
    for (const DisplayObject* child : m_children) painter.draw(*child, inside);
}

// Signal listeners can change the list of children, or destroy this container.
void Container::setStage(Stage* to) {
    const WeakRef<Container> self = this;
    // On removal `to` is null, so the old stage must be read before Interactive::setStage()
    // replaces it.
    Stage* const where = to ? to : stage();
    Interactive::setStage(to);
    if (self && where && stage() == to) (to ? where->containerAdded : where->containerRemoved)(*this);
    for (size_t i = 0; self && stage() == to && i < m_children.size();) {
        DisplayObject* const child = m_children[i];
        if (child->stage() == to) {
            ++i;
            continue;
        }
        child->setStage(to);
        // The list has changed at this position, so the search starts again. Children that already
        // have the right stage are skipped above and aren't told twice.
        if (self && (i >= m_children.size() || m_children[i] != child)) i = 0;
    }
}

}  // namespace qor
