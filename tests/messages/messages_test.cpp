/*
 * Checks the bytes that messages are written as and the values that are read back from them, and
 * ties the protocol number to the source text that defines the message layout. The tests of single
 * messages share a fixture that keeps a Messages object alive while they run. The last test
 * creates no message: it hashes parts of the files in src/messages and compares the result with a
 * stored number.
 */
#include "messages/messages.h"

#include <gtest/gtest.h>

#include <regex>

#include "base/files.h"
#include "online/messages.h"

namespace qor {
namespace {

struct MessagesTest : testing::Test {
    Messages messages;
};

// Other versions of the game read these bytes.
TEST_F(MessagesTest, OwnFieldsAreWrittenBeforeCommonFields) {
    GetNewsRequest request;
    request.Limit = 15;
    request.Offset = 2;
    request.Ticket = "t";
    request.V2 = "L";
    const amf::Bytes bytes = amf::toBytes(request);
    // Numbers take four bytes with the high byte first, so 15 is 0, 0, 0, 15. A text has its
    // length in two bytes before its letters, so "t" is 0, 1, 't'. The 6 between the two texts
    // isn't set by this test.
    const std::vector<uint8_t> fields{0, 0, 0, 15, 0, 0, 0, 2, 0, 1, 't', 0, 0, 0, 6, 0, 1, 'L'};
    ASSERT_GT(bytes.size(), fields.size());
    // Only the end is compared, so the test doesn't depend on what toBytes puts before the fields.
    EXPECT_EQ(std::vector(bytes.end() - static_cast<std::ptrdiff_t>(fields.size()), bytes.end()), fields);
}

TEST_F(MessagesTest, BattleRecordsAreReadAsWritten) {
    BattleRecord record;
    record.ProfileName = "Älice";
    record.IsWinner = true;
    record.TicksCount = 900;
    record.FinishType = enemyLeft;
    record.UnitsCreated = {{"Zabak", 3}, {"Jumper", 7}};
    record.MyTowersDestroyed = {{"Mine", 1}};
    record.LevelsReachedTicks = {30, 80};
    SendBattleEndRequest request;
    request.GameID = "ab";
    request.BattleRecordList = {std::make_shared<BattleRecord>(record)};

    const auto read = amf::deepCopy(request);
    ASSERT_EQ(read->BattleRecordList.size(), 1u);
    const BattleRecord& back = *read->BattleRecordList[0];
    EXPECT_EQ(back.ProfileName, "Älice");
    EXPECT_TRUE(back.IsWinner);
    EXPECT_EQ(back.TicksCount, 900);
    EXPECT_EQ(back.FinishType, enemyLeft);
    EXPECT_EQ(back.UnitsCreated, record.UnitsCreated);
    EXPECT_EQ(back.MyTowersDestroyed, record.MyTowersDestroyed);
    EXPECT_EQ(back.LevelsReachedTicks, record.LevelsReachedTicks);
    // The test never sets V, so this is the value that a request has by itself.
    EXPECT_EQ(read->V, 6);
}

// The server recognises games that can't read its messages by PROTOCOL_VERSION alone. If you change such a
// message, increase that number and enter the values that this test shows.
TEST(ProtocolTest, ChangedOrderedMessagesNeedANewVersion) {
    // Comments and white space are removed first, so that a new line break or remark doesn't
    // change the hash. That is why the patterns for structs and serialize functions contain no
    // spaces.
    const std::regex space("//.*|\\s"),
        fields(R"(struct\w+:Ordered\w+\{.*?\}|\w+::serialize(All)?\(Fields&fields\)\{.*?\})");
    // This is FNV-1a with 32 bits: each letter is combined by XOR before the multiplication, which
    // wraps around. The order of the letters counts, so swapping two fields changes the result
    // too.
    uint32_t layout = 2166136261;
    for (const char* const file : {"messages.h", "messages.cpp", "envelope.h", "envelope.cpp"}) {
        const std::string text =
            std::regex_replace(readTextFile(std::string("src/messages/") + file), space, "");
        for (std::sregex_iterator each(text.begin(), text.end(), fields), end; each != end; ++each)
            for (const char letter : each->str()) layout = (layout ^ static_cast<uint8_t>(letter)) * 16777619;
    }
    EXPECT_EQ(PROTOCOL_VERSION, 6);
    EXPECT_EQ(layout, 95068235);
}

}  // namespace
}  // namespace qor
