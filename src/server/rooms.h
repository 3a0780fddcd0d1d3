#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "messages/room.h"

namespace qor::server {

// A player's connection to the room of a game.
class Member : public std::enable_shared_from_this<Member> {
public:
    explicit Member(std::string player) : name(std::move(player)) {}
    virtual ~Member() = default;

    virtual void send(const amf::Bytes& message) = 0;  // only queues the message; any thread can call this
    virtual size_t queuedBytes() const = 0;            // bytes that the player hasn't received yet
    virtual void disconnect() = 0;                     // the member leaves the room soon afterwards

    const std::string name;
};

// Tells the members of a room who enters and leaves, and relays their messages. Any thread may call the
// functions.
class Rooms {
public:
    // Returns null if no member has this name.
    std::shared_ptr<Member> find(const std::string& room, const std::string& name);

    // Returns false if the room already has a member with this name. Disconnects the player from any other
    // room. Call `leave` before the member is destroyed.
    bool enter(const std::string& room, Member& member);
    void leave(const std::string& room, const Member& member);
    bool hasOnlookers(const std::string& room);  // whether there are more than two members

    // Handles a member's call. Adds to `relayedBytes`, the total for all calls in the same WebSocket message.
    // Returns true if the sender or the receiver reads too slowly. Throws DataError if the call is invalid or
    // relays too much data.
    bool receive(const std::string& room, Member& member, const RoomCall& call, size_t& relayedBytes);

private:
    using Members = std::map<std::string, Member*>;  // key: name in lower case

    static void notifyOthers(const Members& members, const Member& member, const char* what);

    std::mutex m_mutex;
    std::map<std::string, Members> m_rooms;
};

}  // namespace qor::server
