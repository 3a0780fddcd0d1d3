/*
 * Compares the process's private memory with a limit and, above it, logs that figure together with
 * the allocator's own counts.
 */
#include "base/memory.h"

#include <malloc.h>
#include <unistd.h>

#include <cmath>
#include <fstream>

#include "base/log.h"

namespace qor {
namespace {

constexpr Logger logger("base.Memory");

constexpr double WARNING_LIMIT = 210, MEBIBYTE = 1 << 20;  // WARNING_LIMIT is in mebibytes

}  // namespace

double privateMemory() {
    double size = 0, resident = 0, shared = 0;  // in memory pages
    // If the file can't be read, all three values stay 0, so the result is 0 and no warning
    // follows.
    std::ifstream("/proc/self/statm") >> size >> resident >> shared;
    return (resident - shared) * static_cast<double>(sysconf(_SC_PAGESIZE)) / MEBIBYTE;
}

void _logSystemMemory(std::string_view note) {
    const double used = privateMemory();
    if (used <= WARNING_LIMIT) return;
    const struct mallinfo2 heap = mallinfo2();
    const auto mebibytes = [](size_t bytes) { return std::lround(static_cast<double>(bytes) / MEBIBYTE); };
    // `arena` leaves out blocks that malloc mapped separately, so `hblkhd` is added.
    logger.warn("privateMemory {0} MB, totalMemory {1} MB, freeMemory {2} MB ({3})", std::lround(used),
                mebibytes(heap.arena + heap.hblkhd), mebibytes(heap.fordblks), note);
}

}  // namespace qor
