// Sends random bytes as orders. They must be refused or carried out, and the battle must continue.
#include <cstdlib>

#include "lockstep/orders.h"
#include "tools/peers/peer.h"

using namespace qor;

namespace {

// Each side has a tower, and units that are ready to be sent.
struct Battle {
    Battle() {
        for (Player* player : {&peer.me(), &peer.enemy()}) {
            const Owner& owner = player->_getOwner();
            const GridPoint place{player == &peer.me() ? 14 : 64, 8};
            run(OperationTowerBuild(owner, place, *player->_getTowerFactories().front(), "x"));
            run(OperationProduceUnit(owner, *player->_getUnitFactories().front(), "x"));
        }
        wait(200);
    }
    void run(const IOperation& operation) {
        const auto timed = amf::deepCopy(operation);
        timed->tick = tick + 1;
        if (auto action = timed->_decode(peer.world())) peer.world()._addDispatcherAction(std::move(action));
        wait(1);
    }
    void wait(int ticks) {
        peer.world()._setStopTick(tick + ticks);
        for (; ticks > 0; --ticks, ++tick) peer.world()._tickWorld();
        if (!peer.error().empty()) std::abort();
    }

    Peer peer{1, 1, {}, 1};
    int tick = 0;
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static std::unique_ptr<Battle> battle;
    static int age = 0;
    if (!battle || ++age % 200 == 0) battle = std::make_unique<Battle>();
    static const Operations KINDS = amf::aliases().createAll<IOperation>();
    if (size == 0) return 0;
    try {
        IOperation& operation = *KINDS[data[0] % KINDS.size()];
        amf::Input in({data + 1, size - 1});
        operation.read(in);
        battle->run(operation);
        battle->wait(data[0] / static_cast<int>(KINDS.size()));
    } catch (const DataError&) {
        // the bytes are no valid orders
    }
    return 0;
}
