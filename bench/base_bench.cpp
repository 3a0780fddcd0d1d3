/*
 * Measures the cost of one signal that reaches ten listeners, and of one debug message when no
 * target for the log is set here. Both loops change something in each pass, so that the compiler
 * can't drop the work.
 */
#include <benchmark/benchmark.h>

#include <array>

#include "base/log.h"
#include "base/signal.h"

namespace {

using namespace qor;

struct Counter : Listener {
    void add(int amount) { count += amount; }
    int count = 0;
};

void signal_10_listeners(benchmark::State& state) {
    std::array<Counter, 10> counters;
    Signal<int> signal;
    for (Counter& counter : counters) signal.add(counter, &Counter::add);
    for (auto _ : state) {
        signal(1);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(signal_10_listeners);

void log_without_target(benchmark::State& state) {
    constexpr Logger LOG{"bench"};
    int number = 0;
    for (auto _ : state) {
        LOG.debug("{0} of {1}", number, "many");
        benchmark::DoNotOptimize(++number);
    }
}
BENCHMARK(log_without_target);

}  // namespace
