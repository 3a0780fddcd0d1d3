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
void* operator new(size_t size, const std::nothrow_t&) noexcept {  // sorting takes this one
    ++allocations;
    return std::malloc(size);
}
// Inlined into a test they would look as if they freed what another function made.
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace qor {
namespace {

struct ShotCounter : IBattleView {
    void _drawAction(const std::shared_ptr<IAction>&) override { ++shots; }
    int shots = 0;
};

}  // namespace

// Moving, aiming, turning and being hit need no memory, but for new shots and new ways.
TEST(Allocations, ComeWithNewThingsOnly) {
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
