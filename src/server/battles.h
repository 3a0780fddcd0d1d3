#pragma once

#include <functional>

#include "messages/messages.h"
#include "server/database.h"

namespace qor::server {

// Stores the results of battles. Both players report the start and the end, sometimes days later. If a player
// repeats a report, only the first one counts.
class Battles {
public:
    explicit Battles(Database& database) : m_database(database) {}

    // Called with the size of each new report. Throws if the report must be refused.
    using ReportLimit = std::function<void(size_t bytes)>;

    // Returns false if the opponent hasn't reported the start yet: the player must then report it again. Once
    // both have reported it, nobody else can enter the game's room. The battle can only have a result after
    // this function has returned true for both players.
    bool start(const std::string& player, const SendBattleStartRequest& report,
               const ReportLimit& limit = {});
    void end(const std::string& player, const SendBattleEndRequest& report, const ReportLimit& limit = {});
    // Call when the server has disconnected a player: they didn't choose to leave, so nobody wins.
    void endWithoutWinner(const std::string& player, const std::string& game);

    // Returns null if there is no such player.
    std::shared_ptr<ProfileStatisticsVO> statistics(const std::string& name);

private:
    Database& m_database;
};

}  // namespace qor::server
