/*
 * Records battles in the database, so that they can be read back from a starting model and the
 * orders that followed. begin() must store the battle before add() accepts its orders, which have
 * to arrive numbered from 0 without gaps. Both can be repeated without storing anything twice, and
 * both compare the battle's owner with the player's lower-case name. Models and orders are stored
 * as Base64 text and decoded when read.
 */
#include "server/battle_logs.h"

#include <algorithm>

#include "messages/encoding.h"
#include "server/accounts.h"

namespace qor::server {
namespace {

constexpr size_t LONGEST_ID = 32;
constexpr size_t LONGEST_VALUE = 4096;     // bytes; most orders take less than 200
constexpr int LONGEST_LOG = 1 << 20;       // bytes in the database; a long battle takes about 200 KB
// Up to 32 orders pass between two checks, each about 5,500 bytes at most, so a log can exceed
// LONGEST_LOG by some 176 KB.
constexpr int ORDERS_PER_SIZE_CHECK = 32;  // measuring the size of a recorded battle is slow

// The recorded battles to delete: the player's battles except the latest 20, and all players' battles except
// the latest 1000. The rest takes 1.3 GB at most.
constexpr const char* OLD_LOGS =
    "(select id from logs where (player = :player and id not in"
    " (select id from logs where player = :player2 order by since desc limit 20))"
    " or id not in (select id from logs order by since desc limit 1000))";

bool isValidValue(const std::shared_ptr<amf::ByteArray>& value) {
    return value && !value->bytes.empty() && value->bytes.size() <= LONGEST_VALUE;
}

// Returns an empty string if there is no such battle, which begin() takes as a free id.
std::string ownerOf(soci::session& sql, const std::string& log) {
    std::string owner;
    sql << "select player from logs where id = :id", soci::into(owner), soci::use(log);
    return owner;
}

int sizeOf(soci::session& sql, const std::string& log) {
    int size = 0;
    // The extra 50 for each order makes many tiny orders count too: 100 orders of 200 characters
    // measure 25,000. The sum over no rows is null, hence the coalesce.
    sql << "select coalesce(sum(length(operation) + 50), 0) from operations where log = :log",
        soci::into(size), soci::use(log);
    return size;
}

}  // namespace

bool BattleLogs::begin(const std::string& player, const SendGameModelRequest& battle) {
    const std::string &id = battle.GameSessionID, name = lowerCase(player);
    if (id.empty() || id.size() > LONGEST_ID || !isValidValue(battle.GameModel)) return false;
    const std::string model = toBase64(battle.GameModel->bytes);
    return m_database.transact([&](soci::session& sql) {
        const std::string owner = ownerOf(sql, id);
        // A repeated request leaves the stored model as it is.
        if (!owner.empty()) return owner == name;  // the same player may repeat the request
        Time since = 0;
        sql << "select coalesce(max(since), 0) from logs where player = :player", soci::into(since),
            soci::use(name);
        // If the player's latest log has time 1000 and the clock now says 900, the new one gets
        // 1001 and still ranks as the player's latest.
        since = std::max(since + 1, now());  // keeps the logs in order if the clock was set back
        sql << "insert into logs (id, player, model, since) values (:id, :player, :model, :since)",
            soci::use(id), soci::use(name), soci::use(model), soci::use(since);
        // The orders must go first, because OLD_LOGS finds the battles in the logs table and would
        // no longer find them after the next statement.
        sql << "delete from operations where log in " << OLD_LOGS, soci::use(name), soci::use(name);
        sql << "delete from logs where id in " << OLD_LOGS, soci::use(name), soci::use(name);
        return true;
    });
}

bool BattleLogs::add(const std::string& player, const SendOperationRequest& order) {
    const std::string &id = order.GameSessionID, name = lowerCase(player);
    if (!isValidValue(order.OperationData)) return false;
    const std::string operation = toBase64(order.OperationData->bytes);
    return m_database.transact([&](soci::session& sql) {
        if (ownerOf(sql, id) != name) return false;
        int next = 0;
        sql << "select coalesce(max(number), -1) + 1 from operations where log = :log", soci::into(next),
            soci::use(id);
        // If orders 0 to 4 are stored, `next` is 5. Order 3 is a repetition and succeeds without
        // being stored again; order 7 fails because 5 and 6 are missing.
        if (order.Number != next) return order.Number < next;
        // Once a log is too long, `next` stays at this multiple of 32, so each further new order
        // is measured and refused as well.
        if (next % ORDERS_PER_SIZE_CHECK == 0 && sizeOf(sql, id) > LONGEST_LOG) return false;
        sql << "insert into operations (log, number, operation) values (:log, :number, :operation)",
            soci::use(id), soci::use(next), soci::use(operation);
        return true;
    });
}

std::shared_ptr<amf::ByteArray> BattleLogs::model(const std::string& id) {
    std::string model;
    m_database.transact([&](soci::session& sql) {
        sql << "select model from logs where id = :id", soci::into(model), soci::use(id);
    });
    // begin() refuses empty models, so an empty text means that there is no such battle.
    return model.empty() ? nullptr : std::make_shared<amf::ByteArray>(fromBase64(model));
}

std::vector<std::shared_ptr<amf::ByteArray>> BattleLogs::operations(const std::string& id) {
    return m_database.transact([&](soci::session& sql) {
        std::vector<std::shared_ptr<amf::ByteArray>> list;
        std::string operation;
        // Each row is read into the same string, so it's decoded before the next one arrives. The
        // list is empty if the battle is unknown or has no orders.
        forRows((sql.prepare << "select operation from operations where log = :log order by number",
                 soci::into(operation), soci::use(id)),
                [&] { list.push_back(std::make_shared<amf::ByteArray>(fromBase64(operation))); });
        return list;
    });
}

}  // namespace qor::server
