#include "base/memory.h"

#include <malloc.h>
#include <unistd.h>

#include <cmath>
#include <fstream>

#include "base/log.h"

namespace qor {
namespace {

constexpr Logger logger("base.Memory");

constexpr double MUCH = 210, MEGABYTE = 1 << 20;

}  // namespace

double privateMemory() {
    double size = 0, resident = 0, shared = 0;  // in pages
    std::ifstream("/proc/self/statm") >> size >> resident >> shared;
    return (resident - shared) * static_cast<double>(sysconf(_SC_PAGESIZE)) / MEGABYTE;
}

void _logSystemMemory(std::string_view note) {
    const double own = privateMemory();
    if (own <= MUCH) return;
    const struct mallinfo2 heap = mallinfo2();
    const auto megabytes = [](size_t bytes) { return std::lround(static_cast<double>(bytes) / MEGABYTE); };
    logger.warn("privateMemory {0} MB, totalMemory {1} MB, freeMemory {2} MB ({3})", std::lround(own),
                megabytes(heap.arena + heap.hblkhd), megabytes(heap.fordblks), note);
}

}  // namespace qor
