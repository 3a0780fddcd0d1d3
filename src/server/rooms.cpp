#include "server/rooms.h"

#include <algorithm>

#include "server/accounts.h"

namespace qor::server {
namespace {

constexpr size_t ENOUGH = 64 << 10;  // what may wait for somebody who reads

// What the receiver can't read would end his line.
bool isPlain(const amf::Value& field) {
    return !field.object<amf::Object>() || field.object<amf::ByteArray>();
}

}  // namespace

std::shared_ptr<Member> Rooms::find(const std::string& room, const std::string& name) {
    const std::lock_guard alone(m_mutex);
    const auto members = m_rooms.find(room);
    if (members == m_rooms.end()) return nullptr;
    const auto member = members->second.find(lowerCase(name));
    return member == members->second.end() ? nullptr : member->second->shared_from_this();
}

bool Rooms::enter(const std::string& room, Member& member) {
    const std::lock_guard alone(m_mutex);
    Members& members = m_rooms[room];
    const std::string name = lowerCase(member.name);
    if (!members.emplace(name, &member).second) return false;
    for (const auto& [id, others] : m_rooms) {
        const auto before = others.find(name);
        if (id != room && before != others.end()) before->second->drop();
    }
    tellOthers(members, member, RoomMethod::CLIENT_ADDED);  // before anything that he says
    return true;
}

void Rooms::leave(const std::string& room, const Member& member) {
    const std::lock_guard alone(m_mutex);
    Members& members = m_rooms.at(room);
    members.erase(lowerCase(member.name));
    tellOthers(members, member, RoomMethod::CLIENT_REMOVED);
    if (members.empty()) m_rooms.erase(room);
}

bool Rooms::isCrowded(const std::string& room) {
    const std::lock_guard alone(m_mutex);
    const auto members = m_rooms.find(room);
    return members != m_rooms.end() && members->second.size() > 2;
}

void Rooms::tellOthers(const Members& members, const Member& member, const char* what) {
    const amf::Bytes push = writeRoomCall({RoomCall::unanswered, RECEIVE_HANDLER, {what, member.name}});
    for (const auto& [name, other] : members)
        if (other != &member) other->send(push);
}

bool Rooms::receive(const std::string& room, Member& member, const RoomCall& call, size_t& passed) {
    if (call.isAnswer()) return false;  // nothing that the server calls matters for its result
    if (call.function != RECEIVE_HANDLER || call.arguments.size() != 1)
        throw DataError("no such function: " + call.function);

    // The list holds the method and, for what goes on to another member, the sender, the receiver and the
    // rest.
    std::vector<amf::Value> list = amf::listOf(call.arguments[0]);
    const std::string method = list.empty() ? "" : list[0].toText();
    const bool isRelayed = std::ranges::count(RoomMethod::RELAYED, method);
    if (!isRelayed && method != RoomMethod::USER_LIST) throw DataError("no such method: " + method);
    if (isRelayed && list.size() < 3) throw DataError(method + " without a receiver");
    if (isRelayed && !std::ranges::all_of(list, isPlain))
        throw DataError(method + " with what no member says");

    amf::Value result;
    bool isFull = member.waiting() > ENOUGH;
    const std::lock_guard alone(m_mutex);
    const Members& members = m_rooms.at(room);
    if (isRelayed) {
        const auto receiver = members.find(lowerCase(list[2].toText()));
        result = receiver != members.end();
        if (receiver != members.end()) {
            list[1] = member.name;  // whatever he calls himself
            list.erase(list.begin() + 2);
            const amf::Bytes push = writeRoomCall({RoomCall::unanswered, RECEIVE_HANDLER, std::move(list)});
            // What stands once in his message may stand often in what goes on.
            passed += push.size();
            if (passed > LONGEST_ROOM_MESSAGE) throw DataError("he says more than his line bears");
            isFull |= receiver->second->waiting() > ENOUGH;
            receiver->second->send(push);
        }
    } else {
        const auto names = std::make_shared<amf::Array>();
        for (const auto& [key, other] : members) names->items.push_back(other->name);
        result = names;
    }
    if (call.number != RoomCall::unanswered) member.send(writeRoomCall({call.number, "", {result}}));
    return isFull;
}

}  // namespace qor::server
