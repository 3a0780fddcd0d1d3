#include <benchmark/benchmark.h>

#include "base/amf/fields.h"

namespace {

using namespace qor;

// A thousand cells, which are written as separate objects. This is the most expensive way, because each
// object repeats the name of its class.
struct Cells {
    Cells() {
        for (int i = 0; i < 1000; ++i)
            list.push_back(std::make_shared<amf::GridPointRecord>(GridPoint{i, i}));
    }
    amf::Bytes write() const {
        amf::Output out;
        out.writeObjects(list);
        return out.take();
    }
    std::vector<std::shared_ptr<amf::GridPointRecord>> list;
};

void amf_write_1000(benchmark::State& state) {
    const Cells cells;
    for (auto _ : state) benchmark::DoNotOptimize(cells.write());
}
BENCHMARK(amf_write_1000)->Unit(benchmark::kMicrosecond);

void amf_read_1000(benchmark::State& state) {
    const amf::Bytes bytes = Cells().write();
    for (auto _ : state) benchmark::DoNotOptimize(amf::Input(bytes).readObjects<amf::GridPointRecord>());
}
BENCHMARK(amf_read_1000)->Unit(benchmark::kMicrosecond);

}  // namespace
