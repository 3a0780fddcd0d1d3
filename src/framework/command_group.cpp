/*
 * Runs the steps of a group and turns their results into one. run() hands a step a callback that
 * leads to stepEnded(), which starts what follows or calls end(). There _onComplete() hears the
 * result before complete() passes it on.
 */
#include "framework/command_group.h"

#include "base/log.h"
#include "base/type_name.h"
#include "framework/command_map.h"

namespace qor {
namespace {
constexpr Logger logger("framework.CommandGroup");
}

void CommandGroup::silence() {
    m_commands.cancelAll();
    AsyncCommand::silence();
}

void CommandGroup::run(size_t step) {
    // The copies of this callback share the flag, so a step that reports and then throws counts
    // once.
    const auto done = [this, ended = std::make_shared<bool>(false)](bool success) {
        if (!std::exchange(*ended, true) && !over()) stepEnded(success);
    };
    try {
        m_steps[step](done);
    } catch (const std::exception& error) {
        logger.error("step {0} of {1}: {2}", step + 1, typeName(typeid(*this)), error.what());
        done(false);
    }
}

void CommandGroup::end() {
    try {
        _onComplete(!m_failed);  // may end the whole scope, and cancel this group with it
    } catch (const std::exception& error) {
        logger.error("end of {0}: {1}", typeName(typeid(*this)), error.what());
        m_failed = true;
    }
    complete(!m_failed);
}

void SequenceCommand::start() {
    if (m_next < m_steps.size())
        run(m_next++);
    else
        end();
}

void SequenceCommand::stepEnded(bool success) {
    m_failed |= !success;
    // start() then finds nothing left: with three steps, a failure of the first moves m_next from
    // 1 to 3.
    if (!success && m_mode == OnFailure::stop) m_next = m_steps.size();
    start();
}

void ParallelCommand::start() {
    // Counted in full first, or a step that ends at once would end the group early.
    m_left = m_steps.size();
    if (m_left == 0) end();
    for (size_t step = 0; !over() && step < m_steps.size(); ++step) run(step);
}

void ParallelCommand::stepEnded(bool success) {
    --m_left;
    m_failed |= !success;
    const bool stopped = !success && m_mode == OnFailure::stop;
    if (stopped) m_in.get<CommandMap>().adopt(m_commands);
    if (stopped || m_left == 0) end();
}

}  // namespace qor
