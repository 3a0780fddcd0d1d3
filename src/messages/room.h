#pragma once

#include "base/amf/record.h"

// The players of a game exchange messages through a room on the server. Each WebSocket message contains
// remote function calls or answers to them.
namespace qor {

inline const std::string ROOMS_PATH = "/lobby4/room/";  // followed by the game's id and "/"

// The only function that the client and the server call on each other. Its arguments are a RoomMethod and
// that method's arguments. Calls to the server pass all of these in one list.
inline const std::string RECEIVE_HANDLER = "RECEIVE_HANDLER";

namespace RoomMethod {
constexpr const char* USER_LIST = "REQUEST_USERLIST_CALLBACK";  // asks the server who is in the room
constexpr const char* CLIENT_ADDED = "CLIENT_ADDED_CALLBACK";   // tells clients who has entered the room
constexpr const char* CLIENT_REMOVED = "CLIENT_REMOVED_CALLBACK";
// The server relays calls of these methods between players, and disconnects a player who calls an unknown
// method.
constexpr const char* MESSAGE = "REQUEST_RELAY_CALLBACK";
constexpr const char* CONFIRMATION = "REQUEST_ACK_CALLBACK";
constexpr const char* INVITATION = "REQUEST_PEERID_CALLBACK";
constexpr const char* GREETING = "REQUEST_HANDSHAKEREQUEST_CALLBACK";
constexpr const char* GREETING_BACK = "REQUEST_HANDSHAKE_CALLBACK";
constexpr std::string_view RELAYED[] = {MESSAGE, CONFIRMATION, INVITATION, GREETING, GREETING_BACK};
}  // namespace RoomMethod

// Bytes. The orders of one tick take about 100.
inline constexpr size_t LONGEST_ROOM_MESSAGE = 64 << 10;

struct RoomCall {
    static constexpr int NO_ANSWER = 0;

    int number = NO_ANSWER;  // the answer has the same number
    std::string function;    // empty in an answer
    std::vector<amf::Value> arguments;

    bool isAnswer() const { return function.empty(); }
};

amf::Bytes writeRoomCall(const RoomCall& call);
std::vector<RoomCall> readRoomCalls(std::span<const uint8_t> message);  // throws DataError

}  // namespace qor
