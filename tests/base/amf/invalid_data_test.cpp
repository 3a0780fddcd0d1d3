/*
 * Feeds damaged, hostile or oversized data to the AMF reader and checks that it answers with a
 * `DataError` instead of crashing or using up memory. Most cases run through `errorOf`, which
 * turns the outcome into a text that can be compared. The limits for nesting, memory and
 * decompression are tested with small inputs that stand for much larger results. The last test
 * writes a packet, compares its bytes and reads it back.
 */
#include <gmock/gmock.h>

#include "base/amf/compression.h"
#include "base/amf/remoting.h"
#include "hex.h"

namespace qor::amf {
namespace {

// Reads one value and returns the reason for its refusal, or "none" if it was accepted. Exceptions
// other than `DataError` aren't caught, so they make the test fail.
std::string errorOf(const Bytes& bytes) {
    try {
        Input(bytes).readValue();
    } catch (const DataError& error) {
        return error.what();
    }
    return "none";
}

TEST(InvalidDataTest, InvalidDataAreRefusedWithAReason) {
    const std::string gridPoint =
        "0a07 4f636f6d2e7a617276696e2e7574696c732e6d6174682e656c656d656e742e47726964506f696e74";
    const std::string queue = "0a07 45636f6d2e7a617276696e2e7574696c732e636f6c6c656374696f6e732e5175657565";
    const struct {
        std::string bytes;
        const char* error;
    } cases[] = {
        {"", "unexpected end of data"},
        {"12", "unknown AMF type 18"},
        {"06 7f 61", "unexpected end of data"},
        {"06 03 ff", "a text is not valid UTF-8"},
        {"06 07 eda080", "a text is not valid UTF-8"},  // half of a surrogate pair
        {"06 00", "a reference to an unknown text"},
        {"09 02", "a reference to an unknown object"},
        {"0a 05", "a reference to an unknown class"},
        {"09 03 01 09 00", "an object contains itself"},
        {"09 ffffffff 01 01", "a list is longer than the data"},
        {"0f ffffffff 00 00", "a list is longer than the data"},
        {"0a fffffff3 01", "a list is longer than the data"},
        {"11 ffffffff 00 01 01", "a list is longer than the data"},
        {"0a07 0361", "'a' isn't the alias of a record"},
        {gridPoint + "00000001 000000", "unexpected end of data"},
        {queue + "ffffffff", "a list has a negative length"},
        {queue + "7fffffff 01 01", "unexpected end of data"},
    };
    for (const auto& [bytes, error] : cases) EXPECT_EQ(errorOf(hex(bytes)), error) << bytes;
}

TEST(InvalidDataTest, ObjectsCanBeNestedUpTo100Levels) {
    const auto nested = [](int depth) {
        Bytes bytes;
        // The loop starts at 1 because the innermost value counts as a level too: a depth of 100
        // means 99 lists around one value.
        for (int i = 1; i < depth; ++i) bytes.insert(bytes.end(), {0x09, 0x03, 0x01});
        bytes.push_back(0x01);
        return bytes;
    };
    EXPECT_EQ(errorOf(nested(100)), "none");
    EXPECT_EQ(errorOf(nested(101)), "objects are nested too deeply");
}

// Each list contains a reference to the previous list. Destroying such a long chain would overflow the stack.
TEST(InvalidDataTest, NestingByReferencesIsLimitedToo) {
    const uint32_t length = 400000;
    // Writes a number in three bytes with seven bits each; the high bit says that another byte
    // follows. 800001 becomes b0 ea 01. Small numbers are padded to three bytes as well, and the
    // largest possible one is 2097151.
    const auto writeNumber = [](Bytes& bytes, uint32_t value) {
        for (const int shift : {14, 7}) bytes.push_back(static_cast<uint8_t>(value >> shift | 0x80));
        bytes.push_back(value & 0x7F);
    };
    Bytes bytes{0x09};
    // The lowest bit tells a length, where it is set, from a reference, where it is clear.
    writeNumber(bytes, length << 1 | 1);
    bytes.insert(bytes.end(), {0x01, 0x09, 0x01, 0x01});
    for (uint32_t i = 1; i < length; ++i) {
        bytes.insert(bytes.end(), {0x09, 0x03, 0x01, 0x09});
        // The outer list is object 0 and the empty list in it is object 1. Step `i` writes object
        // `i` + 1, so a reference to `i` means the list before it.
        writeNumber(bytes, i << 1);
    }
    EXPECT_EQ(errorOf(bytes), "objects are nested too deeply");
}

TEST(InvalidDataTest, FewBytesCannotFillTheMemory) {
    const std::string text(60000, 'x');
    Bytes bytes = hex("09 818001 01");
    const Bytes first = toBytes(Value(text));
    bytes.insert(bytes.end(), first.begin(), first.end());
    // One text of 60000 characters and 8191 short references to it make about 76 kB of input, but
    // would become more than 490 million characters if each reference were copied.
    for (int i = 1; i < 8192; ++i) bytes.insert(bytes.end(), {0x06, 0x00});
    EXPECT_EQ(errorOf(bytes), "the data need too much memory");

    // Each reference to a list counts as much as the list itself, because records copy lists when they read
    // them.
    const auto list = std::make_shared<Array>(std::vector<Value>{text});
    // 2000 references to a list with 60000 characters count as 120 million characters.
    const std::vector<Value> many(2000, list);
    EXPECT_EQ(errorOf(toBytes(Value(std::make_shared<Array>(many)))), "the data need too much memory");

    // Eight megabytes of zeros shrink to less than 100000 bytes, so the size of the input says
    // nothing about the size of the result. `decompress` has to enforce the limit itself.
    const Bytes bomb = compress(Bytes(8 << 20));
    EXPECT_LT(bomb.size(), 100000u);
    EXPECT_THROW(decompress(bomb, MAX_PEER_DATA), DataError);
}

TEST(InvalidDataTest, IncompleteOrTooLargeCompressedDataAreRefused) {
    const Bytes bytes(MAX_PEER_DATA, 7);
    Bytes compressed = compress(bytes);
    EXPECT_EQ(decompress(compressed, MAX_PEER_DATA), bytes);
    // The limit is inclusive: data of exactly this size pass, and a limit that is one byte lower
    // refuses them.
    EXPECT_THROW(decompress(compressed, MAX_PEER_DATA - 1), DataError);
    // Even a single missing byte at the end must be noticed, and so must an input without any
    // bytes.
    compressed.pop_back();
    EXPECT_THROW(decompress(compressed, MAX_PEER_DATA), DataError);
    EXPECT_THROW(decompress({}, MAX_PEER_DATA), DataError);
}

// The expected bytes were checked with a network protocol analyser.
TEST(RemotingTest, PacketIsReadAsItWasWritten) {
    const auto body = std::make_shared<GenericObject>();
    body->alias = "test.Gun";
    body->dynamic = false;
    body->sealed = 1;
    body->members = {{"range", 5}};
    Packet packet;
    packet.headers.push_back({"ticket", true, "abc"});
    packet.messages.push_back({"a", "", std::make_shared<Array>(std::vector<Value>{1, true, nullptr})});
    packet.messages.push_back({"null", "/1", std::make_shared<Array>(std::vector<Value>{body})});
    Output out;
    packet.write(out);
    EXPECT_EQ(out.bytes(), hex("0003 0001 0006 7469636b6574 01 00000006 02 0003 616263 0002"
                               "0001 61 0000 00000011 0a 00000003 00 3ff0000000000000 0101 05"
                               "0004 6e756c6c 0002 2f31 00000019 0a 00000001"
                               "11 0a13 11746573742e47756e 0b72616e6765 0405"));

    Packet read;
    Input in(out.bytes());
    read.read(in);
    EXPECT_EQ(read.headers.at(0).value, Value("abc"));
    // The integer 1 in the first message comes back as the floating-point number 1.0, so the
    // expected list differs from the written one.
    EXPECT_THAT(read.messages.at(0).value.object<Array>()->items, testing::ElementsAre(1.0, true, nullptr));
    const auto gun = read.messages.at(1).value.object<Array>()->items.at(0).object<GenericObject>();
    EXPECT_EQ(gun->members, body->members);
}

}  // namespace
}  // namespace qor::amf
