#pragma once

#include "framework/injector.h"

namespace qor {

// Stands between one view and the rest of the program. Its constructor takes the injector and the view.
class Mediator : public Releasable {
public:
    virtual void registered() {}
    // The view has left the stage, or the context ends.
    virtual void removed() {}
};

// Says which views get which mediators. A view is anything that can be let go; its exact class counts.
class MediatorMap : public Listener {
public:
    explicit MediatorMap(Injector& in) : m_in(in) { in.value(*this); }

    template <class View, class Made>
    void map() {
        m_makers[typeid(View)] = &produce<View, Made>;
    }

    // Follows the announcements of views that reach the stage and leave it, containers first.
    template <class View>
    void watch(Signal<View&>& reached, Signal<View&>& gone) {
        reached.add(*this, &MediatorMap::arrived);
        gone.add(*this, &MediatorMap::left);
    }
    // Also for views that stood there before, and for those that ask themselves: none gets a second mediator.
    void arrived(Releasable& view);
    void left(Releasable& view);

    // By hand, for a view on the stage or off it. It should leave by left() before it is let go: a mediator
    // whose view has ended goes without a call of removed().
    template <class Made, class View>
    void add(View& view) {
        add(view, &produce<View, Made>);
    }

    void end();

private:
    using Maker = Own<Mediator> (*)(Injector&, Releasable&);
    struct Pair {
        const Releasable* address;  // tells a view that leaves in its destructor
        Ref<Releasable> view;
        Own<Mediator> mediator;
    };

    template <class View, class Made>
    static Own<Mediator> produce(Injector& in, Releasable& view) {
        return make<Made>(in, static_cast<View&>(view));
    }

    void add(Releasable& view, Maker maker);
    template <class Which>
    void remove(Which which);

    Injector& m_in;
    std::map<std::type_index, Maker> m_makers;
    std::vector<Pair> m_pairs;
};

}  // namespace qor
