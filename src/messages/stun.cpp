/*
 * Writes STUN binding requests, answers them and decodes the answers. A client sends the bytes
 * from writeStunRequest and must keep them, because readStunResponse takes the key from them
 * again. Both answerStunRequest and readStunResponse build the start of the response with
 * responseHead, so a matching answer agrees with the expected head byte for byte.
 */
#include "messages/stun.h"

#include <fmt/format.h>
#include <sodium.h>

#include <algorithm>

#include "base/amf/output.h"

namespace qor {
namespace {

constexpr uint8_t BINDING_REQUEST[] = {0x00, 0x01}, MAGIC_COOKIE[] = {0x21, 0x12, 0xA4, 0x42};
// Sizes in bytes. The key consists of the magic cookie and the transaction id.
constexpr size_t TYPE_AND_LENGTH = 4, KEY = 16;

// The size is checked first, because first() and subspan() need that many bytes. The length field
// isn't compared, so a request with attributes after the key passes too.
bool isBindingRequest(std::span<const uint8_t> bytes) {
    return bytes.size() >= TYPE_AND_LENGTH + KEY && std::ranges::equal(bytes.first(2), BINDING_REQUEST) &&
           std::ranges::equal(bytes.subspan(TYPE_AND_LENGTH, 4), MAGIC_COOKIE);
}

// Returns a STUN response without its last fields, the port and the address.
amf::Bytes responseHead(std::span<const uint8_t> key) {
    // The length 0x000C counts what follows the key: 6 bytes of XOR_MAPPED_ADDRESS, 2 of port and
    // 4 of address. The attribute's own length, 8, leaves out its first 4 bytes.
    constexpr uint8_t BINDING_RESPONSE[] = {0x01, 0x01, 0x00, 0x0C},
                      XOR_MAPPED_ADDRESS[] = {0x00, 0x20, 0x00, 0x08, 0x00, 0x01};
    amf::Output out;
    out.writeRaw(BINDING_RESPONSE, sizeof BINDING_RESPONSE);
    out.writeRaw(key.data(), key.size());
    out.writeRaw(XOR_MAPPED_ADDRESS, sizeof XOR_MAPPED_ADDRESS);
    return out.take();
}

}  // namespace

amf::Bytes writeStunRequest() {
    amf::Bytes request{0x00, 0x01, 0x00, 0x00, 0x21, 0x12, 0xA4, 0x42};
    const size_t fixedSize = request.size();
    request.resize(TYPE_AND_LENGTH + KEY);
    // The last 12 bytes of the key are random, so that the response to another request is
    // rejected.
    randombytes_buf(&request[fixedSize], request.size() - fixedSize);
    return request;
}

// Port and address are XORed with the key, because some routers change addresses inside packets.
std::optional<amf::Bytes> answerStunRequest(std::span<const uint8_t> request,
                                            const std::array<uint8_t, 4>& address, uint16_t port) {
    if (!isBindingRequest(request)) return std::nullopt;
    const auto key = request.subspan(TYPE_AND_LENGTH, KEY);
    amf::Bytes response = responseHead(key);
    // The shift binds tighter than the XOR. Port 4711 is 0x1267, so with the cookie's 0x21 and
    // 0x12 the two bytes become 0x33 and 0x75.
    response.push_back(static_cast<uint8_t>(port >> 8 ^ key[0]));
    response.push_back(static_cast<uint8_t>(port ^ key[1]));
    for (size_t i = 0; i < address.size(); ++i) response.push_back(address[i] ^ key[i]);
    return response;
}

std::string readStunResponse(std::span<const uint8_t> request, std::span<const uint8_t> response) {
    // `request` must have at least 20 bytes, as those from writeStunRequest do.
    const auto key = request.subspan(TYPE_AND_LENGTH, KEY);
    const amf::Bytes head = responseHead(key);
    // The head has 26 bytes, so only responses of exactly 32 bytes pass, which also makes the
    // spans below valid.
    if (response.size() != head.size() + 6 || !std::ranges::equal(response.first(head.size()), head))
        return "";
    const auto port = response.last(6), address = response.last(4);
    return fmt::format("{}.{}.{}.{} {}", address[0] ^ key[0], address[1] ^ key[1], address[2] ^ key[2],
                       address[3] ^ key[3], (port[0] ^ key[0]) << 8 | (port[1] ^ key[1]));
}

}  // namespace qor
