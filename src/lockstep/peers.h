#pragma once

#include <deque>
#include <map>
#include <string>
#include <vector>

#include "lockstep/room.h"
#include "lockstep/synchronization.h"

namespace qor {

class LogicalWorld;

// A battle between people runs in a star around its host. Every player reports to him up to which tick he has
// said everything, and what; the host confirms the ticks that all have covered. Neither trusts the other: his
// program may be a changed one.
class BaseSynchronizationModule : public ISynchronizationModule, public Listener {
public:
    void _setWorld(LogicalWorld& world) override { m_world = &world; }

    // Now and then all compare their worlds. Should they ever differ, nobody goes on in a battle of his own.
    void _ticked(int tick) override;

protected:
    // Members are known in the battle by the names that they bear in the room.
    BaseSynchronizationModule(IRoomProxy& room, std::string host);

    virtual bool isPeer(const std::string& member) const = 0;  // one with whom this player exchanges orders

    // Nobody commands another's side. What an honest order names is there when it is given.
    bool mayGive(const std::string& player, const IOperation& order) const;
    Operations allowedTo(const std::string& player, const Operations& orders) const;

    // How many bytes the latest orders of somebody else take, by their ticks.
    using Backlog = std::map<int, size_t>;
    // False: more than any person gives.
    bool isBearable(Backlog& backlog, const Operations& added) const;

    bool isFighting() const;
    void refuse(const std::string& peer, const std::string& why);

    IRoomProxy& m_room;
    std::string m_host;
    LogicalWorld* m_world = nullptr;

private:
    struct Hash {
        int tick = 0;
        uint64_t value = 0;
    };

    void hashReceived(const std::string& sender, const std::string& method, const amf::Bytes& payload);
    void compare(const std::string& peer);

    bool m_isRefused = false;  // another peer
    // The latest are enough: peers are never so far apart as two comparisons.
    Hash m_hash;
    std::string m_digest;  // of the same tick
    std::map<std::string, Hash> m_hashes;
};

class HostSynchronizationModule : public BaseSynchronizationModule {
public:
    // The members of the game, the host among them.
    HostSynchronizationModule(IRoomProxy& room, const std::string& host,
                              const std::vector<std::string>& members);

    bool _send(int tick, const Operations& operations) override;

private:
    bool isPeer(const std::string& member) const override {
        return member != m_host && m_members.contains(member);
    }

    struct Member {
        int lastTick = -1;  // reported
        Backlog backlog;
    };
    struct Order {
        std::string sender;
        std::shared_ptr<IOperation> operation;
    };

    void received(const std::string& sender, const std::string& method, const amf::Bytes& payload);
    void report(const std::string& sender, int lastTick, const Operations& operations);
    void resolve();

    std::map<std::string, Member> m_members;
    std::map<int, std::vector<Order>> m_unconfirmed;  // by the tick of the report, as they came
    int m_confirmed = -1;
};

class JoinSynchronizationModule : public BaseSynchronizationModule {
public:
    JoinSynchronizationModule(IRoomProxy& room, std::string host, std::string joiner);

    bool _send(int tick, const Operations& operations) override;

private:
    bool isPeer(const std::string& member) const override { return member == m_host; }
    void received(const std::string& sender, const std::string& method, const amf::Bytes& payload);
    void checkOrders(int tick, const Operations& confirmed);

    std::string m_joiner;
    int m_previousTick = -1;  // reported
    int m_confirmed = -1;
    std::deque<std::shared_ptr<IOperation>> m_unconfirmed;  // his own orders
    Backlog m_backlog;                                      // of the others
};

}  // namespace qor
