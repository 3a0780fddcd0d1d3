#pragma once

#include "messages/messages.h"
#include "server/database.h"

namespace qor::server {

// Battles that can be seen again, by everybody who knows their ids. Who began a log goes on with it, and the
// latest ones of each player are kept.
class BattleLogs {
public:
    explicit BattleLogs(Database& database) : m_database(database) {}

    // False: it is another's, too long, or not the next one.
    bool begin(const std::string& player, const SendGameModelRequest& battle);
    bool add(const std::string& player, const SendOperationRequest& order);

    std::shared_ptr<amf::ByteArray> model(const std::string& id);  // none of an unknown battle
    std::vector<std::shared_ptr<amf::ByteArray>> operations(const std::string& id);

private:
    Database& m_database;
};

}  // namespace qor::server
