/*
 * Lets asynchronous commands end once, by their result, a timeout or cancellation, while a
 * Commands list owns the running ones. complete() first stops the timer and listeners, then
 * reports to the callback given to hold().
 */
#include "framework/command.h"

#include "base/clock.h"

namespace qor {

void AsyncCommand::startTimeout(double milliseconds) {
    if (m_over) return;
    m_timers = &m_in.get<Timers>();
    m_timers->clear(m_timer);
    m_timer = m_timers->timeout(milliseconds, [this] {
        _timedOut_asyncCommand();
        complete(false);
    });
}

void AsyncCommand::complete(bool success) {
    if (m_over) return;
    stop();
    Commands::abandon(*this);
    if (m_done) m_done(success);
}

void AsyncCommand::silence() {
    stop();
    Releasable::silence();
}

void AsyncCommand::stop() {
    // The flag is set before the clean-up, so a second or nested call does nothing.
    if (std::exchange(m_over, true)) return;
    if (m_timers) m_timers->clear(m_timer);
    _removeListeners();
}

void Commands::hold(Own<AsyncCommand> command, Done done) {
    command->m_holder = this;
    command->m_done = std::move(done);
    m_running.push_back(std::move(command));
}

void Commands::drop(const AsyncCommand& command) {
    cancel([&](const AsyncCommand& running) { return &running == &command; });
}

void Commands::cancel(const std::function<bool(const AsyncCommand&)>& which) {
    std::vector<Own<AsyncCommand>> gone;  // their clean-up may run and cancel others
    for (Own<AsyncCommand>& command : m_running)
        if (which(*command)) gone.push_back(std::move(command));
    // Removes the null pointers left by the moves before `gone` is destroyed, whose clean-up may
    // use this list again.
    std::erase(m_running, nullptr);
}

void Commands::adopt(Commands& others) {
    // The null replaces each command's previous callback.
    for (Own<AsyncCommand>& command : std::exchange(others.m_running, {})) hold(std::move(command), nullptr);
}

}  // namespace qor
