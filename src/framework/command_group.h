#pragma once

#include "framework/command.h"

namespace qor {

enum class OnFailure { stop, runAll };

// Commands that make up one. Its execute() adds the steps and calls start(); _onComplete() hears the result,
// which is a success when all steps succeeded. A step is made when its turn comes: what it needs may come
// from the steps before it. An error in a step is its failure.
class CommandGroup : public AsyncCommand {
public:
    CommandGroup(Injector& in, OnFailure mode) : AsyncCommand(in), m_mode(mode) {}
    void silence() override;

protected:
    // The values are kept for the step's execute(); std::ref() hands on a reference.
    template <class C, class... Args>
    void add(Args... args) {
        m_steps.push_back(
            [this, args...](Commands::Done done) mutable { m_commands.start<C>(std::move(done), args...); });
    }
    virtual void start() = 0;
    // Hears the result before whoever waits for the group.
    virtual void _onComplete(bool /*success*/) {}

    void run(size_t step);
    void end();
    virtual void stepEnded(bool success) = 0;

    const OnFailure m_mode;
    std::vector<std::function<void(Commands::Done)>> m_steps;
    Commands m_commands{m_in};
    bool m_failed = false;
};

// One step after another. OnFailure::stop leaves out the steps after a failed one.
class SequenceCommand : public CommandGroup {
public:
    using CommandGroup::CommandGroup;

protected:
    void start() override;

private:
    void stepEnded(bool success) override;

    size_t m_next = 0;
};

// All steps at once, begun in order. With OnFailure::stop the first failure is the result at once; steps that
// run by then go on by themselves.
class ParallelCommand : public CommandGroup {
public:
    using CommandGroup::CommandGroup;

protected:
    void start() override;

private:
    void stepEnded(bool success) override;

    size_t m_left = 0;
};

}  // namespace qor
