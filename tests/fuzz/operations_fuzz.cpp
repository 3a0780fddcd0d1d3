// Orders of strangers are refused or carried out, and the battle goes on.
#include <cstdlib>

#include "lockstep/orders.h"
#include "tools/peers/peer.h"

using namespace qor;

namespace {

std::shared_ptr<IOperation> make(uint8_t kind) {
    switch (kind % 11) {
        case 0:
            return std::make_shared<OperationTowerBuild>();
        case 1:
            return std::make_shared<OperationProduceUnit>();
        case 2:
            return std::make_shared<OperationProducePause>();
        case 3:
            return std::make_shared<OperationProduceResume>();
        case 4:
            return std::make_shared<OperationProduceCancel>();
        case 5:
            return std::make_shared<OperationSellEntity>();
        case 6:
            return std::make_shared<OperationTowerToggleMode>();
        case 7:
            return std::make_shared<OperationTowerUpgrade>();
        case 8:
            return std::make_shared<OperationBuyUpgrade>();
        case 9:
            return std::make_shared<OperationUpgradePurchase>();
        default:
            return std::make_shared<OperationPortalSend>();
    }
}

// With a tower of each side, and units that wait.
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
        const auto timed = amf::copy(operation);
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
    if (size == 0) return 0;
    try {
        const auto operation = make(data[0]);
        amf::Input in({data + 1, size - 1});
        operation->read(in);
        battle->run(*operation);
        battle->wait(data[0] / 11);
    } catch (const DataError&) {
        // refused
    }
    return 0;
}
