/*
 * Builds the reply to a STUN binding request, which tells the sender the address and port that the
 * server sees. It keeps no state and leaves receiving and sending to the caller.
 */
#include "server/outer_address.h"

#include "base/amf/output.h"

namespace qor::server {

std::optional<amf::Bytes> answerBinding(std::span<const uint8_t> request, std::span<const uint8_t> address,
                                        unsigned short port) {
    constexpr size_t HEADER = 20;
    constexpr uint8_t BINDING_REQUEST[] = {0x00, 0x01}, COOKIE[] = {0x21, 0x12, 0xA4, 0x42};
    if (request.size() < HEADER ||
        !std::equal(std::begin(BINDING_REQUEST), std::end(BINDING_REQUEST), request.begin()) ||
        !std::equal(std::begin(COOKIE), std::end(COOKIE), request.begin() + 4))
        return std::nullopt;

    const auto key = request.subspan(4, 16);  // cookie and transaction hide the address from meddling routers
    amf::Output out;
    out.writeShort(0x0101);
    out.writeShort(static_cast<uint16_t>(8 + address.size()));
    out.writeRaw(key.data(), key.size());
    out.writeShort(0x0020);
    out.writeShort(static_cast<uint16_t>(4 + address.size()));
    out.writeShort(address.size() == 4 ? 1 : 2);
    // 0x2112 is the first half of the cookie: port 8400 is 0x20D0 and is sent as 0x01C2.
    out.writeShort(port ^ 0x2112);
    // `key` has 16 bytes, enough for an IPv6 address.
    for (size_t i = 0; i < address.size(); ++i) out.writeByte(address[i] ^ key[i]);
    return out.take();
}

}  // namespace qor::server
