/*
 * Checks how a STUN request is answered with the address and port of its sender, and how that
 * answer becomes text again. One test compares bytes with a published example, the other reads an
 * answer with and without the request that it belongs to.
 */
#include "messages/stun.h"

#include <gtest/gtest.h>

namespace qor {
namespace {

// The IPv4 response of RFC 5769: 192.0.2.1, port 32853.
TEST(StunTest, ResponseMatchesTheExampleOfTheRfc) {
    amf::Bytes request{0x00, 0x01, 0x00, 0x00, 0x21, 0x12, 0xA4, 0x42, 0xB7, 0xE7,
                       0xA7, 0x01, 0xBC, 0x34, 0xD6, 0x86, 0xFA, 0x87, 0xDF, 0xAE};
    const std::array<uint8_t, 4> address{192, 0, 2, 1};
    const auto answer = answerStunRequest(request, address, 32853);
    ASSERT_TRUE(answer);
    // Port and address are combined by XOR with the bytes 21 12 A4 42 of the request: 32853 is
    // 0x8055, which gives 0xA147, and C0 00 02 01 gives E1 12 A6 43.
    const amf::Bytes attribute{0x00, 0x20, 0x00, 0x08, 0x00, 0x01, 0xA1, 0x47, 0xE1, 0x12, 0xA6, 0x43};
    EXPECT_EQ(amf::Bytes(answer->begin() + 20, answer->end()), attribute);
    EXPECT_TRUE(std::equal(request.begin() + 4, request.end(), answer->begin() + 4));

    // Type 0x0011 isn't a binding request, and 10 bytes are less than the header of 20.
    request[1] = 0x11;
    EXPECT_FALSE(answerStunRequest(request, address, 32853));
    request.resize(10);
    EXPECT_FALSE(answerStunRequest(request, address, 32853));
}

TEST(StunTest, ResponseIsReadOnlyForItsOwnRequest) {
    const amf::Bytes question = writeStunRequest();
    const auto answer = answerStunRequest(question, {203, 0, 113, 7}, 40123);
    ASSERT_TRUE(answer);
    EXPECT_EQ(readStunResponse(question, *answer), "203.0.113.7 40123");
    EXPECT_EQ(readStunResponse(writeStunRequest(), *answer), "");
    // The whole answer has 20 + 12 bytes, so 30 cut off the end of the address.
    EXPECT_EQ(readStunResponse(question, std::span(*answer).first(30)), "");
}

}  // namespace
}  // namespace qor
