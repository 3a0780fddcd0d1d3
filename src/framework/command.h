#pragma once

#include <functional>

#include "framework/injector.h"

namespace qor {

class Commands;
class Timers;

// A command that ends later than its execute(): then it calls complete(), once it knows how it went. Answers
// that come after its end don't reach it any more.
class AsyncCommand : public Releasable {
public:
    explicit AsyncCommand(Injector& in) : m_in(in) {}

    // Let go while it waits, it is cancelled: it ends without a result.
    void silence() override;

protected:
    static constexpr double DEFAULT_TIMEOUT = 10'000;

    void complete(bool success);
    // From now on; when the time is over, the command fails.
    void startTimeout(double milliseconds = DEFAULT_TIMEOUT);
    bool over() const { return m_over; }

    virtual void _timedOut_asyncCommand() {}
    // Cleans up after each end, a cancelled command's too.
    virtual void _removeListeners() {}

    Injector& m_in;

private:
    friend class Commands;
    void stop();

    Commands* m_holder = nullptr;
    std::function<void(bool)> m_done;
    Timers* m_timers = nullptr;
    int m_timer = -1;
    bool m_over = false;
};

// Runs commands, and holds those that end later. A command is any class with an execute(); it is made for one
// run, as the injector makes objects. Its execute() takes the values of the run, or none.
class Commands {
public:
    using Done = std::function<void(bool success)>;

    explicit Commands(Injector& in) : m_in(in) {}

    template <class C, class... Args>
    void run(Args&&... args) {
        start<C>({}, args...);
    }
    // Tells when the command has ended. An error in its execute() cancels it and goes to the caller instead.
    template <class C, class... Args>
    void start(Done done, Args&&... args) {
        if constexpr (std::is_base_of_v<AsyncCommand, C>) {
            C& command = *new C(m_in.construct<C>());
            hold(Own<AsyncCommand>(&command), std::move(done));
            try {
                execute(command, args...);
            } catch (...) {
                abandon(command);
                throw;
            }
        } else {
            C command = m_in.construct<C>();
            execute(command, args...);
            if (done) done(true);
        }
    }

    // Ends those of this class that still wait.
    template <class C>
    void cancel() {
        cancel([](const AsyncCommand& command) { return typeid(command) == typeid(C); });
    }
    void cancelAll() {
        cancel([](const AsyncCommand&) { return true; });
    }
    // Lets the others' commands go on here. Nobody waits for them any more.
    void adopt(Commands& others);

private:
    friend class AsyncCommand;

    template <class C, class... Args>
    static void execute(C& command, Args&... args) {
        if constexpr (requires { command.execute(args...); })
            command.execute(args...);
        else
            command.execute();
    }

    void hold(Own<AsyncCommand> command, Done done);
    void drop(const AsyncCommand& command);
    static void abandon(AsyncCommand& command) {
        if (command.m_holder) command.m_holder->drop(command);
    }
    void cancel(const std::function<bool(const AsyncCommand&)>& which);

    Injector& m_in;
    std::vector<Own<AsyncCommand>> m_running;
};

}  // namespace qor
