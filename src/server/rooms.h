#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "messages/room.h"

namespace qor::server {

// A player's connection to the room of his game.
class Member : public std::enable_shared_from_this<Member> {
public:
    explicit Member(std::string player) : name(std::move(player)) {}
    virtual ~Member() = default;

    virtual void send(const amf::Bytes& message) = 0;  // only takes note of it, for his own thread
    virtual size_t waiting() const = 0;  // bytes that were sent to him, and that he hasn't taken yet
    virtual void drop() = 0;             // he leaves soon

    const std::string name;
};

// Members see who comes and goes, and send each other what the server doesn't understand. They may come from
// several threads.
class Rooms {
public:
    // Null when the name is free.
    std::shared_ptr<Member> find(const std::string& room, const std::string& name);

    // False when the name is taken. Nobody plays two games: who enters leaves any other, and he must leave
    // this one before he ends.
    bool enter(const std::string& room, Member& member);
    void leave(const std::string& room, const Member& member);
    bool isCrowded(const std::string& room);  // more are there than can fight

    // True: whom it reaches had enough already. Throws DataError for what no member says. `passed` counts the
    // bytes that go on: those of one message are no more than a message may have.
    bool receive(const std::string& room, Member& member, const RoomCall& call, size_t& passed);

private:
    using Members = std::map<std::string, Member*>;  // by their names in lower case

    static void tellOthers(const Members& members, const Member& member, const char* what);

    std::mutex m_mutex;
    std::map<std::string, Members> m_rooms;
};

}  // namespace qor::server
