/*
 * Records a battle as its setup followed by numbered orders, and loads it back. BattleLog puts
 * each request into m_unsent and has only the first in progress; answered then retries it or
 * starts the next one. _begin must come before _add, because it chooses the id and restarts the
 * numbering. BattleLogLoader requests both parts at once, but decodes them only when the orders
 * have arrived.
 */
#include "online/battle_log.h"

#include "base/amf/compression.h"
#include "base/log.h"
#include "campaign/levels.h"
#include "messages/encoding.h"
#include "online/game/game_data.h"

namespace qor {
namespace {

constexpr Logger logger("online.BattleLog");
constexpr int RETRY_DELAY = 1000;  // ms
constexpr int MIN_ORDER_TICK = 3;  // the earliest tick at which an order can take effect

// Both constructors call this, so the types are known before a battle is written or read,
// whichever class is used first.
void registerAliases() {
    registerLevelAliases();
    registerGameAliases();
    registerOperationAliases();
    amf::aliases().add<RecordedBattleSetup>("com.zarvin.qor.app.main.model.vo.BattleOrigin", "BattleOrigin");
}

Operations readOrders(const std::vector<std::shared_ptr<amf::ByteArray>>& list) {
    Operations orders;
    int previousTick = MIN_ORDER_TICK;
    for (const auto& bytes : list) {
        if (!bytes) throw DataError("an order is missing");
        const auto& order = orders.emplace_back(amf::fromBytes<IOperation>(bytes->bytes));
        // Equal ticks are allowed: 3, 3, 7 passes, but 5, 4 throws. A first order at tick 2 throws
        // as well, because the comparison starts at MIN_ORDER_TICK.
        if (order->tick < previousTick) throw DataError("its orders aren't sorted by tick");
        previousTick = order->tick;
    }
    return orders;
}

}  // namespace

void RecordedBattleSetup::write(amf::Output& out) const {
    // The hash comes first, so that read can reject a battle from different game data before it
    // decodes the rest.
    out.writeText(hashOfGameData());
    out.writeObject(level);
    out.writeObject(game);
}

void RecordedBattleSetup::read(amf::Input& in) {
    if (in.readText() != hashOfGameData())
        throw DataError("it was recorded with other maps, values or rules");
    level = in.readOptional<PlayedLevelInfo>();
    game = in.readOptional<GameModel>();
    // A level takes precedence, and the game is checked only without one. The result of findLevel
    // is dropped, because only the success of the lookup matters.
    if (level)
        findLevel(level->levelId, level->difficulty);
    else if (!game || !game->_canBeFought())
        throw DataError("it doesn't say who fought");
}

BattleLog::BattleLog(WebServices& services, Timers& timers) : m_services(services), m_timers(timers) {
    registerAliases();
}

void BattleLog::_begin(const RecordedBattleSetup& setup) {
    // Requests of the previous battle may still be queued. They keep their own id, because it was
    // copied into them.
    m_id = randomId(8);
    m_orderCount = 0;
    SendGameModelRequest request;
    request.GameSessionID = m_id;
    request.GameModel = std::make_shared<amf::ByteArray>(amf::compress(amf::toBytes(setup)));
    send(SEND_GAME_MODEL, std::move(request));
}

void BattleLog::_add(const Operations& orders) {
    for (const auto& order : orders) {
        SendOperationRequest request;
        request.GameSessionID = m_id;
        // The count continues across calls: if the first call adds two orders, numbered 0 and 1,
        // the next call starts with 2.
        request.Number = m_orderCount++;
        request.OperationData = std::make_shared<amf::ByteArray>(amf::toBytes(*order));
        send(SEND_OPERATION, std::move(request));
    }
}

// Adds the login ticket now, because the player may log off before the request is sent.
template <class Request, class Response>
void BattleLog::send(const Service<Request, Response>& service, Request request) {
    request.Ticket = m_services._ticket();
    // The request is passed on as a copy, so that the same function can send it again after a
    // failure. The service is captured by reference and must outlive the queue.
    m_unsent.push_back([this, &service, request = std::move(request)] {
        m_services._invoke(service, request, *this, &BattleLog::answered);
    });
    // With more than one entry, a request is already in progress or waiting for its retry, and
    // answered will get to this one.
    if (m_unsent.size() == 1) m_unsent.front()();
}

void BattleLog::answered(const RequestResult& result) {
    const ResultCode code = result.code;
    if (code == ResultCode::networkOffline || code == ResultCode::lobbyOffline ||
        code == ResultCode::serverUnavailable) {
        // The request stays at the front, so later ones can't overtake it and _isSent remains
        // false. The front still exists when the timer fires, because only answered removes it.
        m_timers.timeout(*this, RETRY_DELAY, [this] { m_unsent.front()(); });
        return;
    }
    // Any other failure is final: the request is dropped, so that it doesn't block those behind
    // it.
    if (code != ResultCode::success) logger.warn("the server refuses to record a battle");
    m_unsent.pop_front();
    if (!m_unsent.empty()) m_unsent.front()();
}

// Responses arrive in the order of the requests, so the setup comes before the orders.
BattleLogLoader::BattleLogLoader(WebServices& services, const std::string& id) {
    registerAliases();
    GetGameModelRequest setup;
    setup.GameSessionID = id;
    services._invoke(GET_GAME_MODEL, std::move(setup), *this, &BattleLogLoader::setupReceived);
    GetGameOperationsRequest orders;
    orders.GameSessionID = id;
    services._invoke(GET_GAME_OPERATIONS, std::move(orders), *this, &BattleLogLoader::ordersReceived);
}

void BattleLogLoader::setupReceived(const ServiceResult<GetGameModelResponse>& result) {
    // A failure is not reported here. m_setup stays null, and ordersReceived then emits the only
    // signal.
    if (result.code == ResultCode::success) m_setup = result.response->GameModelData;
}

void BattleLogLoader::ordersReceived(const ServiceResult<GetGameOperationsResponse>& result) {
    if (result.code != ResultCode::success) return _failed("the server is unavailable");
    if (!m_setup) return _failed("the server doesn't know it");
    std::shared_ptr<RecordedBattleSetup> setup;
    Operations orders;
    try {
        // The limit keeps a small download from expanding without bound in memory. Both parts are
        // decoded before _arrived is emitted, so listeners don't get a setup whose orders are
        // unreadable.
        setup = amf::fromBytes<RecordedBattleSetup>(amf::decompress(m_setup->bytes, amf::MAX_PEER_DATA));
        orders = readOrders(result.response->OperationsList);
    } catch (const Error& error) {
        return _failed(error.what());
    }
    _arrived(*setup, orders);
}

}  // namespace qor
