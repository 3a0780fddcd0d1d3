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

    virtual void send(const amf::Bytes& message) = 0;  // only queues it; any thread may call this
    virtual size_t queuedBytes() const = 0;            // not received by the player yet
    virtual void disconnect() = 0;                     // the member leaves soon afterwards

    const std::string name;
};

// Tells members who enters and leaves, and relays their messages. Any thread may call this.
class Rooms {
public:
    // Returns null if no member has this name.
    std::shared_ptr<Member> find(const std::string& room, const std::string& name);

    // Returns false if the name is taken. Players can be in one room only, so they are disconnected from any
    // other. Call `leave` before the member is destroyed.
    bool enter(const std::string& room, Member& member);
    void leave(const std::string& room, const Member& member);
    bool hasOnlookers(const std::string& room);  // more members than the two who can fight

    // Returns true if the sender or the receiver has too much unread data. Throws DataError for invalid
    // calls. Adds the size of what is relayed to `relayedBytes`, which is limited for each WebSocket message.
    bool receive(const std::string& room, Member& member, const RoomCall& call, size_t& relayedBytes);

private:
    using Members = std::map<std::string, Member*>;  // by name in lower case

    static void notifyOthers(const Members& members, const Member& member, const char* what);

    std::mutex m_mutex;
    std::map<std::string, Members> m_rooms;
};

}  // namespace qor::server
