/*
 * Turns room calls into bytes and back, as number, function, count of arguments and arguments; no
 * count of calls is written, so packed calls can be joined end to end and are read until no bytes
 * are left.
 */
#include "messages/room.h"

namespace qor {

amf::Bytes writeRoomCall(const RoomCall& call) {
    amf::Output out;
    out.writeInt(call.number);
    out.writeText(call.function);
    out.writeInt(static_cast<int32_t>(call.arguments.size()));
    for (const amf::Value& argument : call.arguments) out.writeValue(argument);
    return out.take();
}

std::vector<RoomCall> readRoomCalls(std::span<const uint8_t> message) {
    amf::Input in(message);
    std::vector<RoomCall> calls;
    while (in.bytesLeft() > 0) {
        RoomCall& call = calls.emplace_back();
        call.number = in.readInt();
        call.function = in.readText();
        call.arguments = in.readList([&] { return in.readValue(); });
    }
    return calls;
}

}  // namespace qor
