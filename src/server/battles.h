#pragma once

#include <functional>

#include "messages/messages.h"
#include "server/database.h"

namespace qor::server {

// What became of the battles. Both players report the start and the end of each, the end maybe days later and
// more than once; the first report of each counts. Nobody else has a say.
class Battles {
public:
    explicit Battles(Database& database) : m_database(database) {}

    // Is told the size of a report that is new, and may throw: then it isn't kept. A game that waits for the
    // other player says the same again and again.
    using Charge = std::function<void(size_t bytes)>;

    // With the last of its players' reports a battle has begun: from then on they alone are its guests. The
    // answer is true to whoever reports it then or later. Nobody loses it before he was told so.
    bool start(const std::string& player, const SendBattleStartRequest& report, const Charge& charge = {});
    void end(const std::string& player, const SendBattleEndRequest& report, const Charge& charge = {});
    // The server has thrown him out of its room. It wasn't his wish to leave, so nobody wins by that.
    void breakOff(const std::string& player, const std::string& game);

    // Null when there is no such player.
    std::shared_ptr<ProfileStatisticsVO> statistics(const std::string& name);

private:
    Database& m_database;
};

}  // namespace qor::server
