#pragma once

#include "framework/command.h"

namespace qor {

// Says which signals run which commands: each dispatch makes a new command, in this scope, and runs it with
// the signal's values. Each scope has one map, and its commands find it in the injector to run others.
class CommandMap : public Commands {
public:
    explicit CommandMap(Injector& in) : Commands(in), m_in(in) { in.value(*this); }

    // With this scope's own instance of the signal, which it gets if it has none; the parent's is another.
    template <class S, class C>
    void map() {
        map<C>(own<S>());
    }
    template <class S, class C>
    void mapOnce() {
        mapOnce<C>(own<S>());
    }
    template <class S, class C>
    void unmap() {
        if (m_in.hasOwn<S>()) unmap<C>(own<S>());
    }

    // With a given instance.
    template <class C, class... Args>
    void map(Signal<Args...>& signal) {
        signal.add(row<C, Args...>(), &Row<C, Args...>::run);
    }
    template <class C, class... Args>
    void mapOnce(Signal<Args...>& signal) {
        signal.addOnce(row<C, Args...>(), &Row<C, Args...>::run);
    }
    template <class C, class... Args>
    void unmap(Signal<Args...>& signal) {
        signal.remove(row<C, Args...>(), &Row<C, Args...>::run);
    }

    // Ends all rules and all commands that wait.
    void end() {
        m_rows.clear();
        cancelAll();
    }

private:
    // Listens to every signal that runs C. A signal holds a listener once, and so each pair.
    template <class C, class... Args>
    struct Row : Releasable {
        explicit Row(Commands& runner) : commands(runner) {}
        void run(Args... args) { commands.run<C>(args...); }
        Commands& commands;
    };

    template <class S>
    S& own() {
        if (!m_in.hasOwn<S>()) m_in.singleton<S>();
        return m_in.get<S>();
    }
    template <class C, class... Args>
    Row<C, Args...>& row() {
        Own<Releasable>& row = m_rows[typeid(Row<C, Args...>)];
        if (!row) row = make<Row<C, Args...>>(*this);
        return static_cast<Row<C, Args...>&>(*row);
    }

    Injector& m_in;
    std::map<std::type_index, Own<Releasable>> m_rows;
};

}  // namespace qor
