/*
 * Wraps plain functions as actions, where the function's result decides whether the action runs
 * again; actionOnce() adds a result of false.
 */
#include "world/core/action.h"

namespace qor {
namespace {

class FunctionAction : public IAction {
public:
    FunctionAction(int tick, int period, std::function<bool()> work)
        : IAction(tick), m_period(period), m_work(std::move(work)) {}

    bool _execute() override {
        // With first tick 10 and period 5, the work runs at 10, 15 and 20, as long as it returns
        // true.
        m_tick += m_period;
        return m_work();
    }

private:
    int m_period;
    std::function<bool()> m_work;
};

}  // namespace

std::shared_ptr<IAction> actionOnce(int tick, std::function<void()> work) {
    return std::make_shared<FunctionAction>(tick, 0, [work = std::move(work)] {
        work();
        return false;
    });
}

std::shared_ptr<IAction> actionEvery(int period, int firstTick, std::function<bool()> work) {
    return std::make_shared<FunctionAction>(firstTick, period, std::move(work));
}

}  // namespace qor
