#include <gtest/gtest.h>

#include <cstdlib>
#include <new>

#include "full_combat.h"

static int allocations = 0;

void* operator new(size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void* operator new(size_t size, const std::nothrow_t&) noexcept {  // std::stable_sort uses this operator
    ++allocations;
    return std::malloc(size);
}
// If these were inlined into a test, they would seem to free memory that another function allocated.
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace qor {
namespace {

struct ShotCounter : IBattleView {
    void _drawAction(const std::shared_ptr<IAction>&) override { ++shots; }
    int shots = 0;
};

}  // namespace

// Only new shots and new paths may allocate memory: not moving, aiming, turning and being hit.
TEST(Allocations, TicksWithoutNewShotsAllocateNothing) {
    ShotCounter view;
    FullCombat combat(0, &view);
    for (int i = 0; i < 1000; ++i) combat.tick();
    int quiet = 0;
    for (int i = 0; i < 1000; ++i) {
        const int shots = view.shots, before = allocations;
        combat.tick();
        if (view.shots > shots) continue;
        ++quiet;
        ASSERT_EQ(allocations, before);
        ASSERT_TRUE(combat.allFight());
    }
    EXPECT_GT(quiet, 50);
}

}  // namespace qor
