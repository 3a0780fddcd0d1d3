/*
 * Checks when commands run, wait, fail and clean up, alone, in groups and as answers to signals.
 * Nearly every command appends a word to one shared trace, so a single string shows both what
 * happened and in which order. The fixture puts the trace, the timers and the answer signal into
 * an injector, from which the commands take them. Time passes only through pass(), so time-outs
 * are exact.
 */
#include <gtest/gtest.h>

#include "base/clock.h"
#include "base/errors.h"
#include "framework/command_group.h"
#include "framework/command_map.h"

using namespace qor;

namespace {

using Trace = std::string;
struct SignalAnswer : Signal<bool> {};
struct SignalAsked : Signal<int> {};
struct Missing {};

struct Say {
    explicit Say(Injector& in) : trace(in.get<Trace>()) {}
    void execute(const char* word) { trace += word; }
    Trace& trace;
};
struct Throw {
    void execute() { throw DataError("broken"); }
};
// Fails while it is being made, before execute can run.
struct NeedMissing {
    explicit NeedMissing(Injector& in) { in.get<Missing>(); }
    void execute() {}
};
// Adds the rule that NeedMissing lacks. This helps a later step only if steps are made when their
// turn comes, not when they are added.
struct MapMissing {
    explicit MapMissing(Injector& i) : in(i) {}
    void execute() { in.singleton<Missing>(); }
    Injector& in;
};

// Waits for the answer, for a second at most.
struct Wait : AsyncCommand {
    using AsyncCommand::AsyncCommand;
    void execute() {
        startTimeout(1000);
        m_in.get<SignalAnswer>().add(*this, &Wait::hear);
    }
    void hear(bool good) {
        // Written before complete, because that call already cleans up and runs the steps that
        // follow.
        m_in.get<Trace>() += "answer ";
        complete(good);
    }
    void _timedOut_asyncCommand() override { m_in.get<Trace>() += "late "; }
    void _removeListeners() override { m_in.get<Trace>() += "clean "; }
};

// Throws when it is already listening and its timer runs, so the failure has to clean up both.
struct WaitAndThrow : Wait {
    using Wait::Wait;
    void execute() {
        Wait::execute();
        throw DataError("broken");
    }
};
// The result is settled before the exception, which therefore must not turn the success into a
// failure.
struct CompleteAndThrow : AsyncCommand {
    using AsyncCommand::AsyncCommand;
    void execute() {
        complete(true);
        throw DataError("broken");
    }
};

template <class Group>
struct Grouped : Group {
    Grouped(Injector& in, OnFailure mode) : Group(in, mode) {}
    // Adds no space after the word, so an inner chain's end runs into the next word, as in
    // "failedend".
    void _onComplete(bool success) override {
        this->m_in.template get<Trace>() += success ? "done" : "failed";
    }
};
// Puts the given steps between "start " and "end ", in the order of the template arguments. "end "
// is missing from the trace if the chain stops early.
template <OnFailure mode, class... Steps>
struct Chain : Grouped<SequenceCommand> {
    explicit Chain(Injector& in) : Grouped(in, mode) {}
    void execute() {
        add<Say>("start ");
        (add<Steps>(), ...);
        add<Say>("end ");
        start();
    }
};
// Wait is still running when Throw fails; "never " shows whether later commands are started after
// that.
struct Both : Grouped<ParallelCommand> {
    explicit Both(Injector& in) : Grouped(in, OnFailure::stop) {}
    void execute() {
        add<Wait>();
        add<Throw>();
        add<Say>("never ");
        start();
    }
};

struct Commanding : testing::Test {
    Commanding() {
        in.value(trace);
        in.value(timers);
    }
    // Deletes released commands while the trace and the timers they may use still exist.
    ~Commanding() override { releaseNow(); }
    template <class C>
    Trace run() {
        trace.clear();
        commands.run<C>();
        return trace;
    }
    void pass(int milliseconds) {
        // Moving the clock triggers nothing by itself; the timers look at it in frame().
        clock.advance(milliseconds);
        timers.frame();
    }
    Trace trace;
    Clock clock{Clock::byHand};
    Timers timers{clock};
    Injector in;
    CommandMap commands{in};
    SignalAnswer& answer = in.singletonNow<SignalAnswer>();
};

constexpr OnFailure STOP = OnFailure::stop, RUN_ALL = OnFailure::runAll;

}  // namespace

TEST_F(Commanding, AChainMakesEachStepInItsTurnAndFailsAsItsModeSays) {
    EXPECT_EQ((run<Chain<STOP, Throw>>()), "start failed");
    EXPECT_EQ((run<Chain<RUN_ALL, Throw>>()), "start end failed");
    // Must stand before the next check, which gives the injector a rule for Missing that stays.
    EXPECT_EQ((run<Chain<STOP, NeedMissing>>()), "start failed");
    EXPECT_EQ((run<Chain<STOP, MapMissing, NeedMissing>>()), "start end done");
    // The inner chain stops at its failure; the outer one goes on to its own "end " but still
    // reports that a step failed.
    EXPECT_EQ((run<Chain<RUN_ALL, Chain<STOP, Throw>>>()), "start start failedend failed");
    EXPECT_EQ((run<Chain<STOP, CompleteAndThrow, Wait>>()), "start ");
    answer(true);
    EXPECT_EQ(trace, "start answer clean end done");
    EXPECT_EQ((run<Chain<STOP, WaitAndThrow>>()), "start clean failed");
    answer(true);
    EXPECT_EQ(trace, "start clean failed");
}

TEST_F(Commanding, AChainWaitsAndGoesOnInsideTheAnswer) {
    EXPECT_EQ((run<Chain<STOP, Wait, Wait>>()), "start ");
    answer(true);
    EXPECT_EQ(trace, "start answer clean ");  // the second step hears the next answer only
    // One millisecond less than the time-out, and the second step's time began only with its own
    // start.
    pass(999);
    answer(true);
    EXPECT_EQ(trace, "start answer clean answer clean end done");
    pass(1000);
    answer(false);
    EXPECT_EQ(trace, "start answer clean answer clean end done");
}

TEST_F(Commanding, ATimeOutIsAFailureAndALateAnswerIsNotHeard) {
    run<Chain<STOP, Wait>>();
    pass(1000);
    answer(true);
    EXPECT_EQ(trace, "start late clean failed");
}

TEST_F(Commanding, AChainCancelledWhileItWaitsEndsWithoutAResult) {
    using Waiting = Chain<RUN_ALL, Wait>;
    run<Waiting>();
    // Neither "end " nor a result may follow, although RUN_ALL would go on after a mere failure.
    commands.cancel<Waiting>();
    answer(true);
    pass(1000);
    EXPECT_EQ(trace, "start clean ");
}

TEST_F(Commanding, TheFirstFailureEndsParallelCommandsButNotTheOthersWork) {
    EXPECT_EQ(run<Both>(), "failed");
    // The group is finished, but the waiting command must survive this and still hear the answer.
    releaseNow();
    answer(true);
    EXPECT_EQ(trace, "failedanswer clean ");
}

namespace {

struct AskAgain {
    explicit AskAgain(Injector& in) : asked(in.get<SignalAsked>()), trace(in.get<Trace>()) {}
    void execute(int left) {
        trace += std::to_string(left);
        // Sends the signal again while it is still being sent. A one-shot rule must therefore be
        // gone before its command runs, or the trace would get "210".
        if (left > 0) asked(left - 1);
    }
    SignalAsked& asked;
    Trace& trace;
};
struct Count {
    explicit Count(Injector& in) : trace(in.get<Trace>()) {}
    void execute() { trace += "."; }  // no need of the value
    Trace& trace;
};

}  // namespace

TEST_F(Commanding, RulesRunOncePerPairAndOneShotRulesOnceEvenWhenNested) {
    commands.mapOnce<SignalAsked, AskAgain>();
    commands.map<SignalAsked, Count>();
    commands.map<SignalAsked, Count>();
    SignalAsked& asked = in.get<SignalAsked>();
    // AskAgain writes "2" and asks with 1; Count answers that inner signal and then the outer one.
    // Mapped twice, it still writes only one dot for each.
    asked(2);
    EXPECT_EQ(trace, "2..");
    commands.unmap<SignalAsked, Count>();
    commands.unmap<SignalAsked, Count>();
    asked(2);
    EXPECT_EQ(trace, "2..");

    // A scope that maps the signal's class has an instance of its own.
    Injector inner(&in);
    CommandMap own(inner);
    own.map<SignalAsked, Count>();
    asked(2);
    EXPECT_EQ(trace, "2..");
    inner.get<SignalAsked>()(2);
    EXPECT_EQ(trace, "2...");
    // Maps to this very signal object, not to the class, so the inner scope now hears the outer
    // signal too.
    own.map<Count>(asked);
    asked(2);
    EXPECT_EQ(trace, "2....");
}
