#pragma once

#include "base/amf/record.h"

// How the members of one game meet: each keeps a WebSocket to the address of their room, and every message of
// it is one call or the answer to one.
namespace qor {

inline const std::string ROOMS_PATH = "/lobby4/room/";  // and the game's id with "/"

// Clients call this function of the server with one list: the method and its fields. The server calls the
// client's with them one by one.
inline const std::string RECEIVE_HANDLER = "RECEIVE_HANDLER";

namespace RoomMethod {
constexpr const char* USER_LIST = "REQUEST_USERLIST_CALLBACK";  // a member asks the server who is there
constexpr const char* CLIENT_ADDED = "CLIENT_ADDED_CALLBACK";   // the server tells
constexpr const char* CLIENT_REMOVED = "CLIENT_REMOVED_CALLBACK";
// Between members. All that stands here the server passes on; whoever says anything else has to leave.
constexpr const char* MESSAGE = "REQUEST_RELAY_CALLBACK";
constexpr const char* CONFIRMATION = "REQUEST_ACK_CALLBACK";
constexpr const char* INVITATION = "REQUEST_PEERID_CALLBACK";
constexpr const char* GREETING = "REQUEST_HANDSHAKEREQUEST_CALLBACK";
constexpr const char* GREETING_BACK = "REQUEST_HANDSHAKE_CALLBACK";
constexpr std::string_view RELAYED[] = {MESSAGE, CONFIRMATION, INVITATION, GREETING, GREETING_BACK};
}  // namespace RoomMethod

// What a member may say at once. Orders of one tick take about 100 bytes.
inline constexpr size_t LONGEST_ROOM_MESSAGE = 64 << 10;

struct RoomCall {
    static constexpr int unanswered = 0;

    int number = unanswered;  // whose answer bears it too
    std::string function;     // an answer has none
    std::vector<amf::Value> arguments;

    bool isAnswer() const { return function.empty(); }
};

amf::Bytes writeRoomCall(const RoomCall& call);
std::vector<RoomCall> readRoomCalls(std::span<const uint8_t> message);  // throws DataError

}  // namespace qor
