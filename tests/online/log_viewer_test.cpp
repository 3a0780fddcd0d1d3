/*
 * Checks what a log target sends to a viewer over TCP, where a socket on this computer plays the
 * viewer. Logging just stores events, and poll() connects and sends, so the tests alternate
 * between both.
 */
#include "online/log_viewer.h"

#include <gmock/gmock.h>

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/read_until.hpp>

#include "base/errors.h"

namespace qor {
namespace {

namespace asio = boost::asio;
using testing::MatchesRegex;

struct LogViewerTest : testing::Test {
    ~LogViewerTest() override { removeLogTargets(); }

    // One read may bring several messages, so what follows the first zero byte stays in `read` for
    // the next call. `size` includes that byte, which is why the text is one shorter.
    std::string nextMessage() {
        const size_t size = asio::read_until(connection, asio::dynamic_buffer(read), '\0');
        const std::string text = read.substr(0, size - 1);
        read.erase(0, size);
        return text;
    }

    asio::io_context io;
    // Port 0 lets the system choose a free one, which the next line reads.
    asio::ip::tcp::acceptor viewer{io, {asio::ip::address_v4::loopback(), 0}};
    const int port = viewer.local_endpoint().port();
    asio::ip::tcp::socket connection{io};
    std::string read;
};

TEST_F(LogViewerTest, TheViewerReceivesTheLatestEventsAndAllLaterOnes) {
    SOSLoggingTarget target("localhost:" + std::to_string(port));
    addLogTarget(LogLevel::debug, [&](const LogEvent& event) { target.logEvent(event); });
    SOSLoggingTarget::_setId("Alice");
    constexpr Logger logger("a.B");
    for (int i = 1; i <= 25; ++i) logger.debug("event {}", i);
    target.poll();
    viewer.accept(connection);
    target.poll();
    const std::string before = "!SOS<showMessage key=\"DEBUG\">..:..:...... a.B #Alice event ";
    // Of the 25 events logged before the viewer accepted, the latest 20 are kept: 6 to 25.
    for (int i = 6; i <= 25; ++i)
        EXPECT_THAT(nextMessage(), MatchesRegex(before + std::to_string(i) + "</showMessage>\n"));
    logger.error("1 < 2\nand more");
    target.poll();
    EXPECT_THAT(nextMessage(), MatchesRegex("!SOS<showFoldMessage key=\"ERROR\"><title>.* 1 &lt; 2</title>"
                                            "<message>and more</message></showFoldMessage>\n"));
}

TEST_F(LogViewerTest, InvalidLogViewerAddressesAreRefused) {
    for (const char* const address : {"", "localhost:1024", "localhost:", "a:b:5000"})
        EXPECT_THROW(SOSLoggingTarget{address}, ArgumentError) << address;
}

TEST_F(LogViewerTest, AMissingLogViewerIsReportedOnlyOnce) {
    // Frees the port, so nobody listens there when the target tries to connect.
    viewer.close();
    testing::internal::CaptureStderr();
    {
        SOSLoggingTarget target("localhost:" + std::to_string(port));
        for (int i = 0; i < 3; ++i) {
            target.logEvent({LogLevel::debug, "a.B", "event"});
            target.poll();
        }
    }
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                MatchesRegex("WARN [^\n]*log viewer can't be reached[^\n]*\n"));
}

}  // namespace
}  // namespace qor
