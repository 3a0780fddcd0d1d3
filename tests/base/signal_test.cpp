#include "base/signal.h"

#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>
#include <string>

using namespace qor;

namespace {

struct Ear : Listener {
    Ear(std::string& into, char letter) : heard(into), name(letter) {}
    void hear() {
        heard += name;
        if (then) then();
    }
    std::string& heard;
    char name;
    std::function<void()> then;
};

struct SignalTest : testing::Test {
    std::string heard;
    Signal<> signal;
    Ear a{heard, 'a'}, b{heard, 'b'}, c{heard, 'c'};
};

}  // namespace

TEST_F(SignalTest, CallsEachListenerOnceInTheOrderOfAdding) {
    signal.add(a, &Ear::hear);
    signal.add(b, &Ear::hear);
    signal.add(a, &Ear::hear);
    signal();
    signal.remove(a, &Ear::hear);
    signal();
    EXPECT_EQ(heard, "abb");
}

TEST_F(SignalTest, ReachesThoseWhoListenedWhenTheDispatchBegan) {
    signal.add(a, &Ear::hear);
    signal.add(b, &Ear::hear);
    a.then = [&] {
        signal.remove(b, &Ear::hear);
        signal.add(c, &Ear::hear);
    };
    signal();
    EXPECT_EQ(heard, "ab");
    signal();
    EXPECT_EQ(heard, "abac");
}

TEST_F(SignalTest, NeverCallsADeadListener) {
    auto dying = std::make_unique<Ear>(heard, 'd');
    signal.add(a, &Ear::hear);
    signal.add(*dying, &Ear::hear);
    a.then = [&] { dying.reset(); };
    signal();
    signal();
    EXPECT_EQ(heard, "aa");
}

TEST_F(SignalTest, CallsAOneShotListenerOnceEvenWhenNested) {
    signal.addOnce(a, &Ear::hear);
    signal.add(b, &Ear::hear);
    a.then = [&] { signal(); };
    signal();
    EXPECT_EQ(heard, "abb");
    signal.addOnce(a, &Ear::hear);
    a.then = nullptr;
    signal();
    EXPECT_EQ(heard, "abbba");
}

TEST_F(SignalTest, SurvivesItsOwnEnd) {
    auto owned = std::make_unique<Signal<>>();
    owned->add(a, &Ear::hear);
    owned->addOnce(b, &Ear::hear);
    a.then = [&] { owned.reset(); };
    (*owned)();
    EXPECT_EQ(heard, "ab");
}

TEST_F(SignalTest, AFailingListenerStopsNobodyWhereTheSignalIsSafe) {
    struct Handler : Listener {
        void handle(UncaughtError& error) {
            told += error.kind + " " + error.message;
            error.handled = true;
        }
        std::string told;
    } handler;
    uncaughtError.add(handler, &Handler::handle);
    SafeSignal<> safe;
    for (Signal<>* each : {&signal, static_cast<Signal<>*>(&safe)}) {
        each->add(a, &Ear::hear);
        each->add(b, &Ear::hear);
    }
    a.then = [] { throw std::runtime_error("broken"); };
    EXPECT_THROW(signal(), std::runtime_error);
    safe();
    EXPECT_EQ(heard, "aab");
    EXPECT_EQ(handler.told, "std::runtime_error broken");
}
