#include "online/battle_log.h"

#include "base/amf/compression.h"
#include "base/log.h"
#include "campaign/levels.h"
#include "messages/encoding.h"
#include "online/game/game_data.h"

namespace qor {
namespace {

constexpr Logger logger("online.BattleLog");
constexpr int PAUSE = 1000;        // ms, before the server is asked again
constexpr int EARLIEST_ORDER = 3;  // ticks; before, nobody has agreed on anything

void registerAliases() {
    registerLevelAliases();
    registerGameAliases();
    registerOperationAliases();
    amf::aliases().add<BattleOrigin>("com.zarvin.qor.app.main.model.vo.BattleOrigin", "BattleOrigin");
}

Operations readOrders(const std::vector<std::shared_ptr<amf::ByteArray>>& list) {
    Operations orders;
    int earliest = EARLIEST_ORDER;
    for (const auto& bytes : list) {
        if (!bytes) throw DataError("an order is missing");
        const auto& order = orders.emplace_back(amf::fromBytes<IOperation>(bytes->bytes));
        if (order->tick < earliest) throw DataError("its orders have lost their order");
        earliest = order->tick;
    }
    return orders;
}

}  // namespace

void BattleOrigin::write(amf::Output& out) const {
    out.writeText(hashOfGameData());
    out.writeObject(level);
    out.writeObject(game);
}

void BattleOrigin::read(amf::Input& in) {
    if (in.readText() != hashOfGameData()) throw DataError("it was fought with other maps, values or rules");
    level = in.readOptional<PlayedLevelInfo>();
    game = in.readOptional<GameModel>();
    if (level)
        findLevel(level->levelId, level->difficulty);
    else if (!game || !game->_canBeFought())
        throw DataError("nobody fought in it");
}

BattleLog::BattleLog(WebServices& services, Timers& timers) : m_services(services), m_timers(timers) {
    registerAliases();
}

void BattleLog::_begin(const BattleOrigin& origin) {
    m_id = randomId(8);
    m_orders = 0;
    SendGameModelRequest request;
    request.GameSessionID = m_id;
    request.GameModel = std::make_shared<amf::ByteArray>(amf::compress(amf::toBytes(origin)));
    send(SEND_GAME_MODEL, std::move(request));
}

void BattleLog::_add(const Operations& orders) {
    for (const auto& order : orders) {
        SendOperationRequest request;
        request.GameSessionID = m_id;
        request.Number = m_orders++;
        request.OperationData = std::make_shared<amf::ByteArray>(amf::toBytes(*order));
        send(SEND_OPERATION, std::move(request));
    }
}

// In the name of him who plays now: he may be gone when it is sent.
template <class Request, class Response>
void BattleLog::send(const Service<Request, Response>& service, Request request) {
    request.Ticket = m_services._ticket();
    m_unsent.push_back([this, &service, request = std::move(request)] {
        m_services._invoke(service, request, *this, &BattleLog::answered);
    });
    if (m_unsent.size() == 1) m_unsent.front()();
}

void BattleLog::answered(const AnyAnswer& answer) {
    const End end = answer.end;
    if (end == End::networkOffline || end == End::lobbyOffline || end == End::serverAway) {
        m_timers.timeout(*this, PAUSE, [this] { m_unsent.front()(); });
        return;
    }
    if (end != End::done) logger.warn("the server refuses to log a battle");
    m_unsent.pop_front();
    if (!m_unsent.empty()) m_unsent.front()();
}

// Calls are answered in their order.
LoggedBattle::LoggedBattle(WebServices& services, const std::string& id) {
    registerAliases();
    GetGameModelRequest origin;
    origin.GameSessionID = id;
    services._invoke(GET_GAME_MODEL, std::move(origin), *this, &LoggedBattle::originAnswered);
    GetGameOperationsRequest orders;
    orders.GameSessionID = id;
    services._invoke(GET_GAME_OPERATIONS, std::move(orders), *this, &LoggedBattle::ordersAnswered);
}

void LoggedBattle::originAnswered(const Answer<GetGameModelResponse>& answer) {
    if (answer.end == End::done) m_origin = answer.response->GameModelData;
}

void LoggedBattle::ordersAnswered(const Answer<GetGameOperationsResponse>& answer) {
    if (answer.end != End::done) return _failed("the server doesn't answer");
    if (!m_origin) return _failed("the server doesn't know it");
    std::shared_ptr<BattleOrigin> origin;
    Operations orders;
    try {
        origin = amf::fromBytes<BattleOrigin>(amf::decompress(m_origin->bytes, amf::MAX_PEER_DATA));
        orders = readOrders(answer.response->OperationsList);
    } catch (const Error& error) {
        return _failed(error.what());
    }
    _arrived(*origin, orders);
}

}  // namespace qor
