/*
 * Starts a scope at most once, and ends it by undoing its rules before silencing its objects.
 */
#include "framework/context.h"

namespace qor {

void Context::start() {
    if (m_state != waiting) return;
    m_state = started;
    startup();
}

void Context::silence() {
    if (std::exchange(m_state, ended) == started) dispose();
    mediators.end();
    commands.end();
    injector.silence();
    Releasable::silence();
}

}  // namespace qor
