#pragma once

#include <functional>

#include "messages/messages.h"
#include "server/database.h"

namespace qor::server {

// Results of battles. Both players report start and end, sometimes days later and more than once. Only the
// first report of each kind from each player counts.
class Battles {
public:
    explicit Battles(Database& database) : m_database(database) {}

    // Called with the size of each new report, but not for repeated ones. Throws if the report may not be
    // stored.
    using ReportLimit = std::function<void(size_t bytes)>;

    // Returns true once both players have reported the start. From then on only they can enter the room. A
    // player can't lose the battle before this has returned true to them.
    bool start(const std::string& player, const SendBattleStartRequest& report,
               const ReportLimit& limit = {});
    void end(const std::string& player, const SendBattleEndRequest& report, const ReportLimit& limit = {});
    // For a player whom the server has disconnected. They didn't choose to leave, so nobody wins.
    void endWithoutWinner(const std::string& player, const std::string& game);

    // Returns null if there is no such player.
    std::shared_ptr<ProfileStatisticsVO> statistics(const std::string& name);

private:
    Database& m_database;
};

}  // namespace qor::server
