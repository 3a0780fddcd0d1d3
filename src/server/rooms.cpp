#include "server/rooms.h"

#include <algorithm>

#include "server/accounts.h"

namespace qor::server {
namespace {

constexpr size_t CONGESTED = 64 << 10;  // bytes; a member with more unread data reads too slowly

// The server relays no objects except byte arrays, because a game that can't read an object loses its
// connection.
bool isRelayable(const amf::Value& field) {
    return !field.object<amf::Object>() || field.object<amf::ByteArray>();
}

}  // namespace

std::shared_ptr<Member> Rooms::find(const std::string& room, const std::string& name) {
    const std::lock_guard lock(m_mutex);
    const auto members = m_rooms.find(room);
    if (members == m_rooms.end()) return nullptr;
    const auto member = members->second.find(lowerCase(name));
    return member == members->second.end() ? nullptr : member->second->shared_from_this();
}

bool Rooms::enter(const std::string& room, Member& member) {
    const std::lock_guard lock(m_mutex);
    Members& members = m_rooms[room];
    const std::string name = lowerCase(member.name);
    if (!members.emplace(name, &member).second) return false;
    for (const auto& [id, others] : m_rooms) {
        const auto before = others.find(name);
        if (id != room && before != others.end()) before->second->disconnect();
    }
    notifyOthers(members, member, RoomMethod::CLIENT_ADDED);  // must arrive before the member's first message
    return true;
}

void Rooms::leave(const std::string& room, const Member& member) {
    const std::lock_guard lock(m_mutex);
    Members& members = m_rooms.at(room);
    members.erase(lowerCase(member.name));
    notifyOthers(members, member, RoomMethod::CLIENT_REMOVED);
    if (members.empty()) m_rooms.erase(room);
}

bool Rooms::hasOnlookers(const std::string& room) {
    const std::lock_guard lock(m_mutex);
    const auto members = m_rooms.find(room);
    return members != m_rooms.end() && members->second.size() > 2;
}

void Rooms::notifyOthers(const Members& members, const Member& member, const char* what) {
    const amf::Bytes push = writeRoomCall({RoomCall::NO_ANSWER, RECEIVE_HANDLER, {what, member.name}});
    for (const auto& [name, other] : members)
        if (other != &member) other->send(push);
}

bool Rooms::receive(const std::string& room, Member& member, const RoomCall& call, size_t& relayedBytes) {
    if (call.isAnswer()) return false;  // the server expects no answers from members
    if (call.function != RECEIVE_HANDLER || call.arguments.size() != 1)
        throw DataError("no such function: " + call.function);

    // The list begins with the method's name. In relayed calls, the sender, the receiver and further fields
    // follow.
    std::vector<amf::Value> list = amf::toList(call.arguments[0]);
    const std::string method = list.empty() ? "" : list[0].toText();
    const bool isRelayed = std::ranges::count(RoomMethod::RELAYED, method);
    if (!isRelayed && method != RoomMethod::USER_LIST) throw DataError("no such method: " + method);
    if (isRelayed && list.size() < 3) throw DataError(method + " without a receiver");
    if (isRelayed && !std::ranges::all_of(list, isRelayable))
        throw DataError(method + " with a field that can't be relayed");

    amf::Value result;
    bool isCongested = member.queuedBytes() > CONGESTED;
    const std::lock_guard lock(m_mutex);
    const Members& members = m_rooms.at(room);
    if (isRelayed) {
        const auto receiver = members.find(lowerCase(list[2].toText()));
        result = receiver != members.end();
        if (receiver != members.end()) {
            list[1] = member.name;  // a modified program could have sent another player's name
            list.erase(list.begin() + 2);
            const amf::Bytes push = writeRoomCall({RoomCall::NO_ANSWER, RECEIVE_HANDLER, std::move(list)});
            // A received message stores a repeated text only once, but each call is relayed with the whole
            // text. So the relayed data can be much larger.
            relayedBytes += push.size();
            if (relayedBytes > LONGEST_ROOM_MESSAGE) throw DataError("a relayed message is too long");
            isCongested |= receiver->second->queuedBytes() > CONGESTED;
            receiver->second->send(push);
        }
    } else {
        const auto names = std::make_shared<amf::Array>();
        for (const auto& [key, other] : members) names->items.push_back(other->name);
        result = names;
    }
    if (call.number != RoomCall::NO_ANSWER) member.send(writeRoomCall({call.number, "", {result}}));
    return isCongested;
}

}  // namespace qor::server
