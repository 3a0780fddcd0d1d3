#pragma once

#include <deque>
#include <map>
#include <string>
#include <vector>

#include "lockstep/room.h"
#include "lockstep/synchronization.h"

namespace qor {

class LogicalWorld;

// Synchronizes a multiplayer battle. All players send their orders up to a given tick to the host, which then
// sends the orders of all players to everybody. Received messages are checked, because the program that sent
// them may be modified.
class BaseSynchronizationModule : public ISynchronizationModule, public Listener {
public:
    void _setWorld(LogicalWorld& world) override { m_world = &world; }

    // Regularly broadcasts a hash of the world. The battle is aborted if a peer's hash is different.
    void _ticked(int tick) override;

protected:
    // Players must have the same names in the room and in the battle.
    BaseSynchronizationModule(IRoomProxy& room, std::string host);

    // Returns whether this machine exchanges orders directly with `member`.
    virtual bool isPeer(const std::string& member) const = 0;

    // Returns whether the order commands the player's own side.
    bool mayIssue(const std::string& player, const IOperation& order) const;
    Operations filterAllowed(const std::string& player, const Operations& orders) const;

    // Bytes of a player's recent orders, by the tick at which the orders take effect.
    using OrderBytes = std::map<int, size_t>;
    // Adds the size of `added` to `recentBytes`. Returns false if the total exceeds MAX_RECENT_BYTES.
    bool addWithinLimit(OrderBytes& recentBytes, const Operations& added) const;

    bool isSynchronizing() const;
    void reportViolation(const std::string& peer, const std::string& why);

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

    bool m_peerBrokeRules = false;
    Hash m_hash;  // the latest hash of this machine's world
    // Describes the world at m_hash.tick, for the error message if a peer's hash differs.
    std::string m_digest;
    std::map<std::string, Hash> m_hashes;
};

class HostSynchronizationModule : public BaseSynchronizationModule {
public:
    // `members` includes the host.
    HostSynchronizationModule(IRoomProxy& room, const std::string& host,
                              const std::vector<std::string>& members);

    bool _send(int tick, const Operations& operations) override;

private:
    bool isPeer(const std::string& member) const override {
        return member != m_host && m_members.contains(member);
    }

    struct Member {
        int reportedTick = -1;
        OrderBytes recentBytes;
    };
    struct Order {
        std::string sender;
        std::shared_ptr<IOperation> operation;
    };

    void received(const std::string& sender, const std::string& method, const amf::Bytes& payload);
    void addReport(const std::string& sender, int lastTick, const Operations& operations);
    void confirmReportedTicks();

    std::map<std::string, Member> m_members;
    // Key: the last tick of the player's report that contained the orders.
    std::map<int, std::vector<Order>> m_unconfirmed;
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
    int m_previousTick = -1;  // the last tick that this player has reported
    int m_confirmed = -1;
    std::deque<std::shared_ptr<IOperation>> m_ownUnconfirmed;
    OrderBytes m_othersBytes;
};

}  // namespace qor
