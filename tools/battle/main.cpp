#include <chrono>
#include <cstdio>

#include "tools/battle/run.h"

using namespace qor;

int main(int argc, char** argv) {
    IBattleView view;
    BattleRun run(argv[1], argv[2], 30, view);
    struct Print : Listener {
        BattleRun& run;
        explicit Print(BattleRun& r) : run(r) { r._said.add(*this, &Print::said); }
        void said(const std::string& text) {
            std::printf("%6d  %s  lives %d gold %.0f units %zu\n", run.ticks(), text.c_str(),
                        run.human()._getResources()._lifes(), run.human()._getResources()._gold(),
                        run.computer()._getOwner()._getUnits().size());
        }
    } print(run);
    const auto start = std::chrono::steady_clock::now();
    while (run.result() == BattleRun::RUNNING && run.ticks() < 60000) run.tick();
    const std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
    std::printf("result %d after %d ticks, world %016lx, %.0f ticks/s\n", run.result(), run.ticks(),
                run.world().hash(), run.ticks() / took.count());
}
