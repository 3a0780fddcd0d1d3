/*
 * Runs battles without graphics or a real network. A simulated room collects what its player sends
 * until a caller takes it, and holds what it receives for some frames before it delivers it. A
 * headless player connects a battle engine to such a room, or to a real one, and can give random
 * orders that depend only on its seed. A duel moves messages between two peers in one process. The
 * world can also be written as text to find the value in which two worlds differ.
 */
#include "tools/peers/peer.h"

#include <fmt/format.h>

#include <bit>

#include "lockstep/orders.h"
#include "tools/battle/headless_battle.h"
#include "tools/battle/orders.h"
#include "world/config/entity_factory.h"
#include "world/upgrades/rpg_logic.h"

namespace qor {

// There is only one opponent in the room, so a message to them is the same as a broadcast, and its
// bytes are counted there.
void SimulatedRoom::_send(const std::string& farClientId, const std::string& method,
                          const amf::Bytes& payload) {
    if (farClientId != m_opponent) throw ArgumentError("farClientId " + farClientId + " is not connected");
    _broadcast(method, payload);
}

void SimulatedRoom::_broadcast(const std::string& method, const amf::Bytes& payload) {
    m_bytesSent += method.size() + payload.size();
    m_sent.push_back({method, payload});
}

// Leaves an empty list behind, so each message is handed over only once.
std::vector<Message> SimulatedRoom::takeSent() { return std::exchange(m_sent, {}); }

void SimulatedRoom::receiveLater(std::vector<Message> messages) {
    for (Message& message : messages) {
        int frame = m_frame + m_quality.delay + m_random.between(0, m_quality.jitter);
        // Jitter must not change the order of messages. At frame 10 with a delay of 4, a message
        // with 3 frames of jitter is due at 17; if the next one draws 0, it moves from 14 to 17.
        if (!m_delayed.empty()) frame = std::max(frame, m_delayed.back().frame);
        m_delayed.push_back({frame, std::move(message)});
    }
}

void SimulatedRoom::frame() {
    ++m_frame;
    // Frames are still counted during an outage, but nothing is delivered. At `outageEnd`, all
    // messages that have become due arrive together, in order.
    if (m_frame >= m_quality.outageBegin && m_frame < m_quality.outageEnd) return;
    // It is enough to check the first message, because the due frames in the queue never decrease.
    while (!m_delayed.empty() && m_delayed.front().frame <= m_frame) {
        // The message leaves the queue before it is handled, so it can't be delivered twice if the
        // handler throws.
        const Message message = std::move(m_delayed.front().message);
        m_delayed.pop_front();
        _messageReceived(m_opponent, message.method, message.payload);
    }
}

// The host's name must come first in `names` on both sides: the host's module takes the first as
// its own, and the joiner's module gets host and joiner in this order.
HeadlessPlayer::HeadlessPlayer(int side, int map, IRoomProxy& room, const std::array<std::string, 2>& names,
                               uint64_t seed)
    : m_side(side), m_random(seed + 2) {
    GameConfig::reset();
    std::unique_ptr<ISynchronizationModule> module;
    if (side == 0)
        module = std::make_unique<HostSynchronizationModule>(
            room, names[0], std::vector<std::string>{names.begin(), names.end()});
    else
        module = std::make_unique<JoinSynchronizationModule>(room, names[0], names[1]);
    module->_otherBrokeRules.add(*this, &HeadlessPlayer::aborted);
    // The view is static, so it stays valid for as long as an engine can use it, and all players
    // share it.
    static IBattleView noView;
    m_engine = std::make_unique<BattleEngine>(duelSetup(map, names), std::move(module),
                                              Dispatcher::MULTIPLAYER, noView, *this);
    world()._aborted.add(*this, &HeadlessPlayer::aborted);
}

// The world may refuse to advance in a call, so the result comes from comparing the tick numbers.
bool HeadlessPlayer::tick() {
    const int before = world()._getCurrentTick();
    world()._tickWorld();
    return world()._getCurrentTick() != before;
}

// Only the first loss counts. The result is the number of a side: if the joiner, side 1, sees the
// other player lose, it is 0.
void HeadlessPlayer::_playerLost(Player& loser) {
    if (!m_loser) m_loser = &loser == &me() ? m_side : 1 - m_side;
}

// Draws one of 14 cases. Cases 0 to 8 write an order as text from names and cells of the current
// battle; the other five make an operation with raw random values. All choices come from m_random,
// so the same seed and the same course of the battle give the same orders.
void HeadlessPlayer::giveRandomOrder() {
    const MapDimensions& size = *world()._getMapLogic()._getMapDefinition().dimensions;
    const auto any = [this](const auto& list) -> const auto& {
        return list[m_random.between(0, static_cast<int>(list.size()) - 1)];
    };
    const std::vector<Entity*>& towers = me()._getOwner()._getTowers();
    const auto tower = [&] {
        // With an empty list, `any` would have no valid index, so a fixed cell takes the place of
        // a tower.
        if (towers.empty()) return std::string("0 0");
        const GridPoint cell = any(towers)->_getGridTile()->position;
        return fmt::format("{} {}", cell._x, cell._y);
    };
    const auto unit = [&] { return any(me()._getUnitFactories())->_getFactoryName(); };
    const auto cell = [&] {
        return fmt::format("{} {}", m_random.between(0, size.gridWidth - 1),
                           m_random.between(0, size.gridHeight - 1));
    };
    std::string words;
    switch (m_random.between(0, 13)) {
        case 0:
        case 1:
        case 2:
            words = "build " + any(me()._getTowerFactories())->_getFactoryName() + " " + cell();
            break;
        case 3:
        case 4:
            words = "produce " + unit();
            break;
        case 5:
            words = fmt::format("send {} {} 9 via {}", m_random.between(0, 3), unit(), cell());
            break;
        case 6:
            // Three of four draws upgrade and one sells, so towers last long enough to be
            // upgraded.
            words = m_random.between(0, 3) ? "upgrade " + tower() : "sell " + tower();
            break;
        case 7:
            words = fmt::format("mode {} {}", tower(), m_random.between(0, 1));
            break;
        case 8: {
            const RpgUpgradeGroup& group = *any(me()._getRpgLogic()._getUpgradeGroups());
            if (const RpgUpgradeBacis* item = group._getCurrentUpgrade())
                words = "buy " + group.groupId + " " + item->id;
            break;
        }
        default:
            dispatcher()._acceptOperation(*randomOperation());
            return;
    }
    giveOrder(words, me(), dispatcher());
}

// Returns an order of any type with random values, which are often invalid.
std::shared_ptr<IOperation> HeadlessPlayer::randomOperation() {
    // One sample of each type is created once. Each order is a deep copy, so the values below
    // never change the samples.
    static const Operations TYPES = amf::aliases().createAll<IOperation>();
    const auto order = amf::deepCopy(*TYPES[m_random.between(0, static_cast<int>(TYPES.size()) - 1)]);
    // Half of the numbers are from -2 to 3, the others from -2 to 60. So small numbers are
    // frequent, and negative ones occur as well.
    const auto number = [this] { return m_random.between(-2, m_random.between(0, 1) ? 3 : 60); };
    const auto id = [this] { return m_random.between(0, 9) ? "order" : " "; };

    // These checks are no else chain: an order that matches several of these types gets the fields
    // of each.
    if (auto* made = dynamic_cast<OperationOfSide*>(order.get())) made->ownerTxId = number();
    if (auto* made = dynamic_cast<OperationOnTower*>(order.get())) made->entityTxId = number();
    if (auto* made = dynamic_cast<OperationProduceChange*>(order.get())) made->actionTxId = number();
    if (auto* made = dynamic_cast<OperationTowerBuild*>(order.get())) {
        made->factoryTxId = number();
        made->position = {m_random.between(-100, 3000), m_random.between(-100, 700)};
        made->transactionId = id();
    }
    if (auto* made = dynamic_cast<OperationProduceUnit*>(order.get())) {
        made->factoryTxId = number();
        made->transactionId = id();
    }
    if (auto* made = dynamic_cast<OperationTowerToggleMode*>(order.get())) {
        made->fireMode = number();
        made->transactionId = id();
    }
    if (auto* made = dynamic_cast<OperationTowerUpgrade*>(order.get())) {
        made->upgrade = number();
        made->transactionId = id();
    }
    if (auto* made = dynamic_cast<OperationPortalSend*>(order.get())) {
        made->portalId = number();
        made->transactionId = id();
        made->units = {{m_random.between(0, 4) ? "Tank" : "Dragon", number()}};
        // Adds 0 to 3 waypoints. Their range is fixed and starts at -1, so cells can lie outside
        // the map.
        for (int i = m_random.between(0, 3); i > 0; --i) {
            const GridPoint cell{m_random.between(-1, 80), m_random.between(-1, 16)};
            made->path.push_back(std::make_shared<WaypointBasic>(
                std::make_shared<WaypointTargetPoint>(_gridToScreenCenter(cell, MapConfig::TILE_WIDTH), cell),
                m_random.between(0, 1) == 0));
        }
    }
    return order;
}

// Each receiving room adds its own delay, so nothing is delivered before that room's next frame,
// and the order of these two lines doesn't matter.
void Duel::exchangeMessages() {
    host.room().receiveLater(joiner.room().takeSent());
    joiner.room().receiveLater(host.room().takeSent());
}

void Duel::run(int frames) {
    for (; frames > 0; --frames) {
        host.frame();
        joiner.frame();
        exchangeMessages();
    }
}

// The world reports a subject, then its values. Each value becomes one line that starts with the
// latest subject, so a differing line also tells where the value belongs.
std::string describeState(const LogicalWorld& world) {
    struct Text : LogicalWorld::IStateReader {
        void subject(const Owner& side, const Entity* entity) override {
            about = side._getName();
            // Without an entity, the values belong to the side itself.
            if (entity)
                about +=
                    fmt::format(" {} {}", entity->_getParentFactory()._getFactoryName(), entity->_getTxID());
        }
        void value(const char* name, uint64_t bits) override {
            // The type of a value isn't given, only its 64 bits, so it is guessed from the size as
            // a real number. The bits of the integer 5 would be a real number near 2.5e-323, and
            // those of -1 are not a number, so both are printed as integers. A real 1.5 is within
            // the limits and printed as 1.5.
            const double real = std::bit_cast<double>(bits);
            const bool isReal = std::abs(real) > 1e-100 && std::abs(real) < 1e100;
            all += isReal ? fmt::format("{}: {} {}\n", about, name, real)
                          : fmt::format("{}: {} {}\n", about, name, static_cast<int64_t>(bits));
        }
        std::string about = "world", all;
    } text;
    world.readState(text);
    return text.all;
}

}  // namespace qor
