/*
 * Writes and reads the two datagrams by which a player learns his outer address. The asker builds
 * a question and keeps it, the server mirrors the question's key in its answer, and the asker
 * reads that answer with the kept question at hand. Both sides build the fixed part of an answer
 * with the same function, so reading comes down to comparing bytes and undoing an XOR.
 */
#include "messages/outer_address.h"

#include <fmt/format.h>
#include <sodium.h>

#include <algorithm>

#include "base/amf/output.h"

namespace qor {
namespace {

constexpr uint8_t KIND_OF_QUESTION[] = {0x00, 0x01}, COOKIE[] = {0x21, 0x12, 0xA4, 0x42};
constexpr size_t KIND_AND_LENGTH = 4, KEY = 16;  // bytes; the key begins with the cookie

// The size is tested first, because the later steps cut 20 bytes out of the span without a check
// of their own. Bytes after the key are tolerated.
bool isQuestion(std::span<const uint8_t> bytes) {
    return bytes.size() >= KIND_AND_LENGTH + KEY && std::ranges::equal(bytes.first(2), KIND_OF_QUESTION) &&
           std::ranges::equal(bytes.subspan(KIND_AND_LENGTH, 4), COOKIE);
}

// All of an answer but the port and the address at its end.
amf::Bytes headOfAnswer(std::span<const uint8_t> key) {
    // The 0x0C counts what follows the key: 6 bytes of ADDRESS, 2 of port and 4 of address.
    constexpr uint8_t ANSWER[] = {0x01, 0x01, 0x00, 0x0C}, ADDRESS[] = {0x00, 0x20, 0x00, 0x08, 0x00, 0x01};
    amf::Output out;
    out.writeRaw(ANSWER, sizeof ANSWER);
    out.writeRaw(key.data(), key.size());
    out.writeRaw(ADDRESS, sizeof ADDRESS);
    return out.take();
}

}  // namespace

amf::Bytes askOuterAddress() {
    amf::Bytes question{0x00, 0x01, 0x00, 0x00, 0x21, 0x12, 0xA4, 0x42};
    const size_t known = question.size();
    question.resize(KIND_AND_LENGTH + KEY);
    // Fills the 12 bytes after the cookie, so that an answer to another question doesn't match
    // this one.
    randombytes_buf(&question[known], question.size() - known);
    return question;
}

// The key hides port and address from routers that would change them.
std::optional<amf::Bytes> answerOuterAddress(std::span<const uint8_t> question,
                                             const std::array<uint8_t, 4>& address, uint16_t port) {
    if (!isQuestion(question)) return std::nullopt;
    const auto key = question.subspan(KIND_AND_LENGTH, KEY);
    amf::Bytes answer = headOfAnswer(key);
    // With port 4711 (0x1267) and the cookie's 0x21 0x12, the two bytes become 0x33 and 0x75.
    answer.push_back(static_cast<uint8_t>(port >> 8 ^ key[0]));
    answer.push_back(static_cast<uint8_t>(port ^ key[1]));
    for (size_t i = 0; i < address.size(); ++i) answer.push_back(address[i] ^ key[i]);
    return answer;
}

// The question must be one from askOuterAddress: its length isn't checked here.
std::string readOuterAddress(std::span<const uint8_t> question, std::span<const uint8_t> answer) {
    const auto key = question.subspan(KIND_AND_LENGTH, KEY);
    const amf::Bytes head = headOfAnswer(key);
    if (answer.size() != head.size() + 6 || !std::ranges::equal(answer.first(head.size()), head)) return "";
    // The two views overlap: port starts 6 bytes before the end, and address covers the last 4 of
    // them.
    const auto port = answer.last(6), address = answer.last(4);
    return fmt::format("{}.{}.{}.{} {}", address[0] ^ key[0], address[1] ^ key[1], address[2] ^ key[2],
                       address[3] ^ key[3], (port[0] ^ key[0]) << 8 | (port[1] ^ key[1]));
}

}  // namespace qor
