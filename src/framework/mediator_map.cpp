/*
 * Gives views their mediators and takes them away again. arrived() finds the maker by the view's
 * exact class, and left() and end() take pairs out through remove().
 */
#include "framework/mediator_map.h"

namespace qor {

void MediatorMap::arrived(Releasable& view) {
    const auto maker = m_makers.find(typeid(view));
    if (maker != m_makers.end()) add(view, maker->second);
}

void MediatorMap::left(Releasable& view) {
    remove([&](const Pair& pair) { return pair.address == &view; });
}

void MediatorMap::end() {
    m_makers.clear();
    remove([](const Pair&) { return true; });
}

void MediatorMap::add(Releasable& view, Maker maker) {
    // Pairs of ended views go first, since a new view may have the same address and would seem to
    // have its mediator already.
    remove([](const Pair& pair) { return !pair.view; });
    for (const Pair& pair : m_pairs)
        if (pair.address == &view) return;
    Own<Mediator> made = maker(m_in, view);
    Mediator& mediator = *made;
    m_pairs.push_back({&view, view, std::move(made)});
    mediator.registered();
}

template <class Which>
void MediatorMap::remove(Which which) {
    std::vector<Pair> gone;  // removed() may add and remove others
    for (Pair& pair : m_pairs)
        if (which(pair)) gone.push_back(std::move(pair));
    std::erase_if(m_pairs, [](const Pair& pair) { return !pair.mediator; });
    for (const Pair& pair : gone)
        if (pair.view) pair.mediator->removed();
}

}  // namespace qor
