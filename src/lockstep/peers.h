#pragma once

#include <map>
#include <string>
#include <vector>

#include "lockstep/room.h"
#include "lockstep/synchronization.h"

namespace qor {

// A battle between people runs in a star around its host. Every player reports to him up to which tick he has
// said everything, and what; the host confirms the ticks that all have covered.

class HostSynchronizationModule : public ISynchronizationModule, public Listener {
public:
    // The members of the game, the host among them. Each is known in the battle by the same name.
    HostSynchronizationModule(IRoomProxy& room, const std::string& host,
                              const std::vector<std::string>& members);

    // Orders are checked against the world: nobody commands another's side.
    void _setWorld(LogicalWorld& world) { m_world = &world; }
    bool _send(int tick, const Operations& operations) override;

private:
    struct Order {
        std::string sender;
        std::shared_ptr<IOperation> operation;
    };

    void received(const std::string& sender, const std::string& method, const amf::Bytes& payload);
    void report(const std::string& sender, int lastTick, const Operations& operations);
    void resolve();
    bool mayGive(const Order& order) const;

    IRoomProxy& m_room;
    LogicalWorld* m_world = nullptr;
    std::string m_host;
    std::map<std::string, int> m_lastTicks;           // reported by each member
    std::map<int, std::vector<Order>> m_unconfirmed;  // by the tick of the report, as they came
    int m_confirmed = -1;
};

class JoinSynchronizationModule : public ISynchronizationModule, public Listener {
public:
    JoinSynchronizationModule(IRoomProxy& room, std::string host);

    bool _send(int tick, const Operations& operations) override;

private:
    void received(const std::string& sender, const std::string& method, const amf::Bytes& payload);

    IRoomProxy& m_room;
    std::string m_host;
    int m_previousTick = -1;  // reported
    int m_confirmed = -1;
    bool m_lostTrack =
        false;  // a confirmation couldn't be read: the world waits rather than run on without it
};

}  // namespace qor
