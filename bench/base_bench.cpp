#include <benchmark/benchmark.h>

#include <array>

#include "base/log.h"
#include "base/signal.h"

namespace {

using namespace qor;

struct Counter : Listener {
    void hear(int by) { count += by; }
    int count = 0;
};

void signal_dispatch_10(benchmark::State& state) {
    std::array<Counter, 10> counters;
    Signal<int> signal;
    for (Counter& counter : counters) signal.add(counter, &Counter::hear);
    for (auto _ : state) {
        signal(1);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(signal_dispatch_10);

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
