/*
 * Builds a STUN question and decodes the answer to it. The caller must keep the question, because
 * its cookie and random number both identify the answer and unmask the address.
 */
#include "online/outer_address.h"

#include <fmt/format.h>
#include <sodium.h>

#include <algorithm>

namespace qor {
namespace {

constexpr size_t COOKIE = 4, ID = 8, HEADER = 20;

}  // namespace

amf::Bytes askOuterAddress() {
    amf::Bytes question{0x00, 0x01, 0x00, 0x00, 0x21, 0x12, 0xA4, 0x42};
    question.resize(HEADER);
    randombytes_buf(&question[ID], HEADER - ID);
    return question;
}

// Cookie and number of the question hide the address from routers that would change it.
std::string readOuterAddress(std::span<const uint8_t> question, std::span<const uint8_t> answer) {
    constexpr uint8_t ANSWER[] = {0x01, 0x01, 0x00, 0x0C}, ADDRESS[] = {0x00, 0x20, 0x00, 0x08, 0x00, 0x01};
    // The size is tested first, so that the parts taken below exist: 20 bytes of header and one
    // attribute of 12.
    if (answer.size() != HEADER + 12 || !std::ranges::equal(answer.first(COOKIE), ANSWER) ||
        !std::ranges::equal(answer.subspan(COOKIE, HEADER - COOKIE), question.subspan(COOKIE)) ||
        !std::ranges::equal(answer.subspan(HEADER, 6), ADDRESS))
        return "";
    const auto port = answer.subspan(HEADER + 6), address = answer.subspan(HEADER + 8);
    const auto key = question.subspan(COOKIE);
    // For example, port bytes 0x33 0x75 XOR the cookie's 0x21 0x12 give 0x12 0x67, which is 4711.
    return fmt::format("{}.{}.{}.{} {}", address[0] ^ key[0], address[1] ^ key[1], address[2] ^ key[2],
                       address[3] ^ key[3], (port[0] ^ key[0]) << 8 | (port[1] ^ key[1]));
}

}  // namespace qor
