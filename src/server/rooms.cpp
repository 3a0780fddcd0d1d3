#include "server/rooms.h"

#include <algorithm>

#include "server/accounts.h"

namespace qor::server {
namespace {

constexpr std::string_view RELAYED[] = {"REQUEST_RELAY_CALLBACK", "REQUEST_ACK_CALLBACK",
                                        "REQUEST_PEERID_CALLBACK", "REQUEST_HANDSHAKEREQUEST_CALLBACK",
                                        "REQUEST_HANDSHAKE_CALLBACK"};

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
    if (!members.emplace(lowerCase(member.name), &member).second) return false;
    tellOthers(members, member, "CLIENT_ADDED_CALLBACK");  // before anything that he says
    return true;
}

void Rooms::leave(const std::string& room, const Member& member) {
    const std::lock_guard alone(m_mutex);
    Members& members = m_rooms.at(room);
    members.erase(lowerCase(member.name));
    tellOthers(members, member, "CLIENT_REMOVED_CALLBACK");
    if (members.empty()) m_rooms.erase(room);
}

void Rooms::tellOthers(const Members& members, const Member& member, const char* what) {
    const amf::Bytes push = writeRoomCall({RoomCall::unanswered, RECEIVE_HANDLER, {what, member.name}});
    for (const auto& [name, other] : members)
        if (other != &member) other->send(push);
}

void Rooms::receive(const std::string& room, Member& member, std::span<const uint8_t> message) {
    for (const RoomCall& call : readRoomCalls(message)) {
        if (call.isAnswer()) continue;  // nothing that the server calls matters for its result
        if (call.function != RECEIVE_HANDLER || call.arguments.size() != 1)
            throw DataError("no such function: " + call.function);
        const amf::Value result = answer(room, member, call);
        if (call.number != RoomCall::unanswered) member.send(writeRoomCall({call.number, "", {result}}));
    }
}

// The list holds the method and, for what goes on to another member, the sender, the receiver and the rest.
amf::Value Rooms::answer(const std::string& room, const Member& member, const RoomCall& call) {
    std::vector<amf::Value> list = amf::listOf(call.arguments[0]);
    const std::string method = list.empty() ? "" : list[0].toText();
    if (method == "REQUEST_USERLIST_CALLBACK") {
        const auto names = std::make_shared<amf::Array>();
        const std::lock_guard alone(m_mutex);
        for (const auto& [key, other] : m_rooms.at(room)) names->items.push_back(other->name);
        return names;
    }
    if (!std::ranges::count(RELAYED, method) || list.size() < 3) throw DataError("no such method: " + method);

    const std::string receiver = list[2].toText();
    list[1] = member.name;  // whatever he calls himself
    list.erase(list.begin() + 2);
    return tell(room, receiver, {RoomCall::unanswered, RECEIVE_HANDLER, std::move(list)});
}

bool Rooms::tell(const std::string& room, const std::string& name, const RoomCall& call) {
    const amf::Bytes message = writeRoomCall(call);
    const std::lock_guard alone(m_mutex);
    const Members& members = m_rooms.at(room);
    const auto receiver = members.find(lowerCase(name));
    if (receiver == members.end()) return false;
    receiver->second->send(message);
    return true;
}

}  // namespace qor::server
