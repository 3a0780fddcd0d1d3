#pragma once

#include "messages/messages.h"
#include "server/database.h"

namespace qor::server {

// Recorded battles. Everybody who knows a battle's id can watch it. Only the latest battles of each player
// are kept.
class BattleLogs {
public:
    explicit BattleLogs(Database& database) : m_database(database) {}

    // `begin` and `add` return false if the battle belongs to another player, the data is too long, or an
    // earlier order is missing.
    bool begin(const std::string& player, const SendGameModelRequest& battle);
    bool add(const std::string& player, const SendOperationRequest& order);

    std::shared_ptr<amf::ByteArray> model(const std::string& id);  // null if there is no such battle
    std::vector<std::shared_ptr<amf::ByteArray>> operations(const std::string& id);

private:
    Database& m_database;
};

}  // namespace qor::server
