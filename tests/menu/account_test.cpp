/*
 * Operates the game's menu through scripted clicks and keys to test registration, login, avatars
 * and error reports. The fixture keeps one store folder for the whole test, so a game that starts
 * again after closeWindow finds what the previous one saved. Complete journeys use a running
 * server with a data folder, while the error cases use a fake server whose next answer is set
 * before each click. Replies take time to arrive, so the scripts wait for a text, or for `loading`
 * to vanish, before anything is checked.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "messages/remoting.h"
#include "online/fake_server.h"
#include "online/server_address.h"
#include "tools/drive/driver.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

// The driver expects text on the screen in quotes, while names such as `loading` or `_text1` go
// without them.
std::string quoted(const std::string& text) { return '"' + text + '"'; }

struct AccountTest : testing::Test {
    // The c_str() pointers belong to temporary strings that last until play() has returned, so the
    // list has to stay inside the call.
    void start(const std::string& server) {
        driver.play({("store " + store.path).c_str(), ("server " + server).c_str(), "waitFor \"Practice\" 30",
                     "wait 20"});
    }
    void registerAs(const std::string& name) {
        fillRegistration(name, name + "@example.org", "secret", "secret");
        driver.run("waitFor \"Log Out\" 9000");
    }
    // Must be called where "Log In" is shown. Enter moves on to the next field and, after the
    // fourth one, sends the form, so callers needn't click "Register" the first time.
    void fillRegistration(const std::string& name, const std::string& email, const std::string& password,
                          const std::string& again) {
        driver.play({"click \"Log In\"", "click \"Registration\""});
        for (const std::string& text : {name, email, password, again})
            driver.play({("type " + text).c_str(), "key ENTER"});
    }

    // Members are destroyed in reverse order, so the driver goes before the folder that its game
    // uses.
    TemporaryFolder store;
    Driver driver;
};

TEST_F(AccountTest, PlayerCanRegisterLogOutAndLogInAgain) {
    TemporaryFolder data;
    const tools::RunningServer server(data.path);
    start(server.address());
    registerAs("Alice");

    // After a restart, the login form has the player's name.
    driver.play({"closeWindow", "waitFor \"Practice\" 30", "wait 20", "click \"Multiplayer\"", "type secret",
                 "key ENTER", "waitFor \"Log Out\" 9000", "click \"Log Out\""});
    EXPECT_TRUE(driver.isShown("\"Log In\""));

    // The form still has the name after logging out, so the password is enough here too.
    driver.play({"wait 10", "click \"Log In\"", "type secret", "key ENTER", "waitFor \"Log Out\" 9000"});
}

TEST_F(AccountTest, ServerErrorsAreShownInTheFormOrAsAlerts) {
    FakeServer server("No news.");
    start(server.address);
    // Some answers below never become complete. The short timeout makes those requests fail soon.
    driver.game().menu()->online.network.setResponseTimeout(std::chrono::milliseconds(300));

    const auto http = [](const amf::Bytes& body) {
        return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
               std::string(body.begin(), body.end());
    };
    const auto fault = [&](const char* text) {
        const auto message = std::make_shared<ErrorMessage>();
        message->faultString = text;
        return http(writeAnswer("/1", message));
    };
    // The HTTP status remains 200 for refusals as well; 403, 401 or 500 is put into the message's
    // StatusCode. `response` is taken by value and copied with its own type, so the same lambda
    // serves for login and registration.
    const auto refusal = [&](auto response, std::vector<std::string> reasons, int status = 403) {
        response.StatusCode = status;
        response.ErrorList = std::move(reasons);
        const auto message = std::make_shared<AcknowledgeMessage>();
        message->body = std::make_shared<decltype(response)>(response);
        return http(writeAnswer("/1", message));
    };
    struct Case {
        std::string answer;
        std::vector<std::string> inForm;
        std::string alert;  // empty if none is shown
    };
    // The answer must be set before the click that requests it. The "Ok" button stands for the
    // alert: it must be shown exactly if the case names one, and is clicked at the end so that the
    // next case can use the form again.
    const auto check = [&](const char* button, const Case& expected) {
        server.setResponse(expected.answer);
        driver.play({(std::string("click ") + button).c_str(), "waitUntilGone loading 9000"});
        for (const std::string& text : expected.inForm) EXPECT_TRUE(driver.isShown(quoted(text))) << text;
        EXPECT_EQ(driver.isShown("\"Ok\""), !expected.alert.empty());
        if (expected.alert.empty()) return;
        EXPECT_TRUE(driver.isShown(quoted(expected.alert))) << expected.alert;
        driver.run("click \"Ok\"");
    };

    const std::string lobbyOffline = "Lobby is offline, possibly due to maintenance. Try again later.";
    // The form is filled in once. Each case then sends the same name and password again.
    driver.play({"click \"Log In\"", "type Alice", "key TAB", "type secret"});
    // A refusal without reasons depends on its status: 401 is shown in the form, 500 as the alert
    // that the lobby is offline. The same alert covers answers that aren't messages: `Welcome` has
    // the promised 7 bytes, `Wel` only 3 of them, and the last answer is empty.
    for (const Case& each : {
             // The last colon separates the reason of a ban, so `Banned:a:b:rude` gives the name
             // a:b and the reason rude. The bare `Banned:` before it must not get in the way, nor
             // may a ban hide `NotActivated`.
             Case{fault("invalid username/password"), {"invalid username/password"}, ""},
             Case{refusal(LoginResponse(), {"Banned:", "Banned:a:b:rude", "Banned:c:d"}),
                  {"ban by: a:b", "reason: rude"},
                  ""},
             Case{refusal(LoginResponse(), {"Banned:a:rude", "NotActivated"}),
                  {"account is not activated, click link in email"},
                  ""},
             Case{refusal(LoginResponse(), {"Closed for today"}),
                  {"refused by the server", "reason: Closed for today"},
                  ""},
             Case{refusal(LoginResponse(), {}, 401), {"refused by the server"}, ""},
             Case{fault("ClientVersionObsolete"), {}, "This client version is obsolete. Update first."},
             Case{fault("LobbyIsOffline"), {}, lobbyOffline},
             Case{refusal(LoginResponse(), {}, 500), {}, lobbyOffline},
             Case{fault("Too many tries"), {}, "Too many tries"},
             Case{"HTTP/1.1 200 OK\r\nContent-Length: 7\r\n\r\nWelcome", {}, lobbyOffline},
             Case{"HTTP/1.1 200 OK\r\nContent-Length: 7\r\n\r\nWel", {}, lobbyOffline},
             Case{"", {}, lobbyOffline},
         })
        check("\"Login\"", each);

    driver.run("click \"Back\"");
    // The server still gives the empty answer of the last case. Sending the form therefore ends in
    // an alert, which has to be closed before check() can click "Register".
    fillRegistration("Alice", "alice@example.museum", "secret", "secret");
    driver.play({"waitUntilGone loading 9000", "click \"Ok\""});  // the request has timed out
    check("\"Register\"", {refusal(RegisterUserResponse(), {"DuplicateUserName", "InvalidEmail",
                                                            "DuplicateEmail", "InvalidPassword"}),
                           {"duplicate", "duplicate email", "invalid"},
                           ""});
    check("\"Register\"", {refusal(RegisterUserResponse(), {}), {"refused by the server"}, ""});
    check("\"Register\"", {"", {}, lobbyOffline});
    // The texts of an earlier refusal must not outlast the later attempts.
    EXPECT_FALSE(driver.isShown("\"duplicate\""));
}

TEST_F(AccountTest, IncompleteOrInvalidRegistrationsArentSent) {
    start("https://127.0.0.1:1/");  // no server listens there
    const std::string name = "min 5 letters and numbers", email = "invalid email";
    // The names test both limits: 4 and 26 letters are refused, 5 and 25 accepted. An empty
    // `wrong` means that the form is valid and must be sent.
    const struct {
        std::string name, email, password, again, wrong;
    } cases[] = {
        {"four", "a@b.org", "secret", "secret", name},
        {"under_score", "a@b.org", "secret", "secret", name},
        {std::string(26, 'a'), "a@b.org", "secret", "secret", name},
        {"Alice", "a b@b.org", "secret", "secret", email},
        {"Alice", std::string(100000, 'a') + "@b.org", "secret", "secret", email},
        {"Alice", "a@b.org", " ", "secret", "required"},
        {"Alice", "a@b.org", "secret", "Secret", "doesn't match"},
        {"Alice", "a@b.org", "secret", "secret", ""},
        {std::string(25, 'Z'), "a.b+c@[127.0.0.1]", "secret", "secret", ""},
    };
    for (const auto& [who, address, password, again, wrong] : cases) {
        fillRegistration(who, address, password, again);
        // A form that was sent is either still loading or has already failed with an alert, since
        // nothing listens at the address. A form refused by the game itself shows neither.
        const bool wasSent = driver.isShown("loading") || driver.isShown("\"Ok\"");
        // Only 30 characters of the address are printed, because one of them has more than 100000.
        EXPECT_EQ(wasSent, wrong.empty()) << who << " " << address.substr(0, 30);
        if (wrong.empty()) {
            driver.play({"waitFor \"Ok\" 100000", "click \"Ok\""});
        } else {
            EXPECT_TRUE(driver.isShown(quoted(wrong))) << wrong;
        }
        // The first click leads back to the login form and the second to the menu, where
        // fillRegistration() has to start.
        driver.play({"click \"Back\"", "click \"Back\""});
    }

    // Tab selects the text of the next field, so that typing replaces it.
    fillRegistration("Alice", "no where", "secret", "secret");
    // If Tab didn't select `no where`, its space would stay in the address and the form would be
    // refused. The three Enter keys lead to the password, to its repetition and to sending.
    driver.play({"click _text1", "key TAB", "type a@b.org", "key ENTER", "key ENTER", "key ENTER"});
    EXPECT_TRUE(driver.isShown("loading") || driver.isShown("\"Ok\""));
}

// A test pattern replaces the camera.
TEST_F(AccountTest, PhotoBecomesTheAvatarThatOtherPlayersSee) {
    setenv("QOR_CAMERA", "videotestsrc is-live=true pattern=red", 1);
    TemporaryFolder data;
    const tools::RunningServer server(data.path);
    start(server.address());
    registerAs("Alice");
    driver.play(
        {"waitFor \"Create avatar\" 30", "wait 30", "click \"Create avatar\"", "waitFor \"Photo\" 9000"});
    // Reads the pixel as ARGB and leaves some tolerance for scaling and compression. Alpha must be
    // FF and red above C8; green must be below 30, or equal to it with blue below 40. So
    // 0xFFFF0000 is red, but 0xFFC80000 isn't.
    const auto isRed = [](uint32_t color) { return color >> 16 > 0xFFC8 && (color & 0xFFFF) < 0x3040; };
    // Looks up the avatar at each call, so it can be used for polling. Two pixels in the middle
    // column, near the top and near the bottom, must be red.
    const auto seen = [&](const std::string& name) {
        const auto picture = driver.game().menu()->online.avatars._getAvatar(name)._getBitmapData();
        const int middle = picture->width() / 2, foot = picture->height() - 5;
        return isRed(picture->pixel(middle, 5)) && isRed(picture->pixel(middle, foot));
    };
    const auto isFilming = [&] { return isRed(driver.screenshot().pixel(220, 404)); };
    // The camera needs some frames to start. The loop also ends without a picture, so the
    // assertion after it is what tells success from giving up.
    for (int frames = 0; frames < 9000 && !isFilming(); ++frames) driver.frame();
    ASSERT_TRUE(isFilming());
    driver.play(
        {"click \"Photo\"", "wait 10", "click \"Clean\"", "click \"Save\"", "waitFor \"Practice\" 9000"});
    EXPECT_TRUE(seen("Alice"));

    driver.run("closeWindow");
    start(server.address());
    registerAs("Robert");
    for (int frames = 0; frames < 9000 && !seen("Alice"); ++frames) driver.frame();
    EXPECT_TRUE(seen("Alice"));
    EXPECT_FALSE(seen("Robert"));

    // Without a camera, the player keeps the previous avatar.
    setenv("QOR_CAMERA", "fakesrc num-buffers=0", 1);
    // Fetched anew at each call, since saving could replace the picture between the two
    // comparisons.
    const auto avatar = [&] {
        return driver.game().menu()->online.avatars._getAvatar("Robert")._getBitmapData();
    };
    const uint32_t before = avatar()->pixel(avatar()->width() / 2, 5);
    driver.play({"waitFor \"Create avatar\" 300", "wait 30", "click \"Create avatar\"",
                 "waitFor \"Photo\" 9000", "wait 60", "click \"Photo\"", "wait 10", "click \"Save\"",
                 "waitFor \"Practice\" 9000", "wait 60"});
    EXPECT_EQ(avatar()->pixel(avatar()->width() / 2, 5), before);
}

// The errors occur while there is no server, and are reported after the next start.
TEST_F(AccountTest, RepeatedErrorsAreReportedOnceWhenTheServerIsBack) {
    const auto fail = [] {
        UncaughtError error{"The sky has fallen", "Disaster"};
        uncaughtError(error);
    };
    driver.play({("store " + store.path).c_str(), "waitFor \"Practice\" 30"});
    fail();
    fail();
    driver.play({"wait 300", "closeWindow"});

    TemporaryFolder data;
    const tools::RunningServer server(data.path);
    CookieModel kept(store.path);
    // The address is stored between closeWindow and the next frame, so that the game which starts
    // next finds it.
    storeServerAddress(kept, server.address());
    // Drops the first word of each line but keeps the space after it, which is why the expected
    // text begins with a space. Each line needs a space, because substr() throws if find() returns
    // npos.
    const auto reports = [&] {
        std::ifstream file(data.path + "/crashes.log");
        std::string line, all;
        while (std::getline(file, line)) all += line.substr(line.find(' ')) + "\n";
        return all;
    };
    for (int frames = 0; frames < 6000 && reports().empty(); ++frames) {
        driver.frame();
        usleep(1000);
    }
    // A second report of the same error could follow the first. This wait gives it time to show up
    // before the lines are compared.
    driver.run("wait 600");
    EXPECT_EQ(reports(), " LNX$v0.2.3  0 Disaster: The sky has fallen \n");
}

}  // namespace
}  // namespace qor
