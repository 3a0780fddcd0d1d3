#pragma once

#include <map>
#include <memory>
#include <string>

#include "messages/room.h"

namespace qor::server {

// A player's connection to the room of his game.
class Member {
public:
    explicit Member(std::string player) : name(std::move(player)) {}
    virtual ~Member() = default;

    // Answers may wait for something more urgent to go with: they are as many as all else together.
    enum Haste { urgent, patient };
    virtual void send(const amf::Bytes& message, Haste haste = urgent) = 0;

    const std::string name;
};

// Members see who comes and goes, and send each other what the server doesn't understand. All in one thread.
class Rooms {
public:
    // Null when the name is free.
    Member* find(const std::string& room, const std::string& name);

    // The member must leave before it ends.
    void enter(const std::string& room, Member& member);
    void leave(const std::string& room, Member& member);

    // Throws DataError for what no member says.
    void receive(const std::string& room, Member& member, std::span<const uint8_t> message);

private:
    using Members = std::map<std::string, Member*>;  // by their names in lower case

    void receive(Members& members, Member& member, const RoomCall& call);
    amf::Value answer(Members& members, const Member& member, const RoomCall& call);
    void tellOthers(const Members& members, const Member& member, const char* what);

    std::map<std::string, Members> m_rooms;
};

}  // namespace qor::server
