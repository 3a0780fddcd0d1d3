#include <gtest/gtest.h>

#include "server/temporary_folder.h"
#include "tools/drive/driver.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

struct AccountMenuTest : testing::Test {
    AccountMenuTest() {
        driver.play({("store " + store.path).c_str(), ("server " + server.address()).c_str(),
                     "until \"Practice\" 30", "wait 20"});
    }
    void write(const char* field, const std::string& text) {
        driver.play({(std::string("click ") + field).c_str(), ("type " + text).c_str()});
    }

    TemporaryFolder data, store;
    tools::RunningServer server{data.path};
    Driver driver;
};

TEST_F(AccountMenuTest, PlayersRegisterLogOutAndComeBack) {
    driver.play({"click \"Multiplayer\"", "click \"Registration\""});
    write("_text1", "Alice");
    write("_text2", "alice@example.org");
    write("_text3", "secret");
    write("_text4", "secret");
    driver.play({"click \"Register\"", "until \"Log Out\" 9000", "click \"Log Out\""});
    EXPECT_TRUE(driver.shown("\"Log In\""));

    driver.run("click \"Log In\"");
    write("_text1", "Alice");
    driver.play({"key ENTER", "type secret", "key ENTER", "until \"Log Out\" 9000"});

    // The next day it knows the name.
    driver.play({"close", "until \"Log In\" 30", "wait 20", "click \"Log In\"", "type guess", "key ENTER",
                 "until \"invalid username/password\" 9000", "click _text2", "key END"});
    driver.play({"key BACKSPACE", "key BACKSPACE", "key BACKSPACE", "key BACKSPACE", "key BACKSPACE",
                 "type secret", "key ENTER", "until \"Log Out\" 9000"});
}

}  // namespace
}  // namespace qor
