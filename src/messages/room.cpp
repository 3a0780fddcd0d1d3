#include "messages/room.h"

namespace qor {

amf::Bytes writeRoomCall(const RoomCall& call) {
    amf::Output out;
    out.writeInt(call.number);
    out.writeText(call.function);
    for (const amf::Value& argument : call.arguments) out.writeValue(argument);
    return out.take();
}

RoomCall readRoomCall(std::span<const uint8_t> bytes) {
    amf::Input in(bytes);
    RoomCall call{in.readInt(), in.readText(), {}};
    while (in.left() > 0) call.arguments.push_back(in.readValue());
    return call;
}

}  // namespace qor
