#pragma once

#include "messages/messages.h"
#include "server/database.h"

namespace qor::server {

// Recorded battles. Everybody who knows the id can watch one, but only the player who began it can add to it.
// Only the latest ones of each player are kept.
class BattleLogs {
public:
    explicit BattleLogs(Database& database) : m_database(database) {}

    // False if the log belongs to another player, the data is too long, or an earlier order is missing.
    bool begin(const std::string& player, const SendGameModelRequest& battle);
    bool add(const std::string& player, const SendOperationRequest& order);

    std::shared_ptr<amf::ByteArray> model(const std::string& id);  // null if there is no such battle
    std::vector<std::shared_ptr<amf::ByteArray>> operations(const std::string& id);

private:
    Database& m_database;
};

}  // namespace qor::server
