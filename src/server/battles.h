#pragma once

#include "messages/messages.h"
#include "server/database.h"

namespace qor::server {

// What became of the battles. Both players report the start and the end of each, the end maybe days later and
// more than once; the first report of each counts. Nobody else has a say.
class Battles {
public:
    explicit Battles(Database& database) : m_database(database) {}

    // With the last of its players' reports a battle has begun: from then on they alone are its guests. The
    // answer is true to whoever reports it then or later. Nobody loses it before he was told so.
    bool start(const std::string& player, SendBattleStartRequest report);
    void end(const std::string& player, SendBattleEndRequest report);
    // The server has thrown him out of its room. It wasn't his wish to leave, so nobody wins by that.
    void breakOff(const std::string& player, const std::string& game);

    // Null when there is no such player.
    std::shared_ptr<ProfileStatisticsVO> statistics(const std::string& name);

private:
    bool store(const std::string& player, const std::string& game, bool ending, const std::string& version,
               const amf::Bytes& body);

    Database& m_database;
};

}  // namespace qor::server
