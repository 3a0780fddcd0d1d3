/*
 * Checks the order of calls in a signal, and what happens if listeners change, destroy or re-emit
 * it while it is being emitted. The recorders append their letters to one shared string, so each
 * expected text shows who was called and when. A recorder's `then` runs in the middle of an
 * emission and makes the change that is being tested.
 */
#include "base/signal.h"

#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>
#include <string>

using namespace qor;

namespace {

// Appends its name to `calls` when the signal is emitted, then calls `then`.
struct Recorder : Listener {
    Recorder(std::string& log, char letter) : calls(log), name(letter) {}
    void record() {
        calls += name;
        if (then) then();
    }
    std::string& calls;
    char name;
    std::function<void()> then;
};

// `calls` must be declared before the recorders, because they keep a reference to it.
struct SignalTest : testing::Test {
    std::string calls;
    Signal<> signal;
    Recorder a{calls, 'a'}, b{calls, 'b'}, c{calls, 'c'};
};

}  // namespace

TEST_F(SignalTest, ListenersAreCalledOnceInTheOrderInWhichTheyWereAdded) {
    signal.add(a, &Recorder::record);
    signal.add(b, &Recorder::record);
    // The second add() of the same listener and method has no effect. The first emission gives
    // "ab" and the second, without a, gives "b".
    signal.add(a, &Recorder::record);
    signal();
    signal.remove(a, &Recorder::record);
    signal();
    EXPECT_EQ(calls, "abb");
}

TEST_F(SignalTest, ChangesDuringACallTakeEffectTheNextTime) {
    signal.add(a, &Recorder::record);
    signal.add(b, &Recorder::record);
    a.then = [&] {
        // b is still called in the running emission, and c isn't called until the next one, which
        // gives "ac".
        signal.remove(b, &Recorder::record);
        signal.add(c, &Recorder::record);
    };
    signal();
    EXPECT_EQ(calls, "ab");
    signal();
    EXPECT_EQ(calls, "abac");
}

TEST_F(SignalTest, DestroyedListenerIsNotCalled) {
    auto destroyed = std::make_unique<Recorder>(calls, 'd');
    signal.add(a, &Recorder::record);
    signal.add(*destroyed, &Recorder::record);
    // Unlike a removed listener, a destroyed one is skipped even in the running emission, since
    // calling it would access freed memory.
    a.then = [&] { destroyed.reset(); };
    signal();
    signal();
    EXPECT_EQ(calls, "aa");
}

TEST_F(SignalTest, OneShotListenerIsCalledOnceEvenIfItEmitsTheSignal) {
    signal.addOnce(a, &Recorder::record);
    signal.add(b, &Recorder::record);
    // a is removed before it is called; otherwise this would recurse without end. The inner
    // emission calls b, then the outer one does: "abb".
    a.then = [&] { signal(); };
    signal();
    EXPECT_EQ(calls, "abb");
    // a now comes after b, so the last emission appends "ba".
    signal.addOnce(a, &Recorder::record);
    a.then = nullptr;
    signal();
    EXPECT_EQ(calls, "abbba");
}

TEST_F(SignalTest, ListenerCanDestroyTheSignal) {
    auto owned = std::make_unique<Signal<>>();
    owned->add(a, &Recorder::record);
    owned->addOnce(b, &Recorder::record);
    // b is still called after the signal is gone, so an emission must not depend on the signal
    // object.
    a.then = [&] { owned.reset(); };
    (*owned)();
    EXPECT_EQ(calls, "ab");
}

TEST_F(SignalTest, SafeSignalCallsOtherListenersAfterAnException) {
    struct Handler : Listener {
        void handle(UncaughtError& error) {
            received += error.kind + " " + error.message;
            error.handled = true;
        }
        std::string received;
    } handler;
    uncaughtError.add(handler, &Handler::handle);
    SafeSignal<> safe;
    // The cast gives both elements the same type, which the list needs.
    for (Signal<>* each : {&signal, static_cast<Signal<>*>(&safe)}) {
        each->add(a, &Recorder::record);
        each->add(b, &Recorder::record);
    }
    a.then = [] { throw std::runtime_error("broken"); };
    // The plain signal passes the exception on and stops after "a". The safe one reports it to
    // uncaughtError and continues, which adds "ab".
    EXPECT_THROW(signal(), std::runtime_error);
    safe();
    EXPECT_EQ(calls, "aab");
    EXPECT_EQ(handler.received, "std::runtime_error broken");
}
