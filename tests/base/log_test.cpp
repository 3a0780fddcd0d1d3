/*
 * Tests which messages reach a log target, when they are formatted and how they are written to
 * stderr. Targets are registered for the whole program, so the fixture removes them after a test.
 * Most messages are collected in its strings, and Counter reveals whether a message was formatted
 * at all.
 */
#include "base/log.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

using namespace qor;

namespace {

constexpr Logger LOG{"test.Log"};

// An argument for log messages that counts how often it is formatted.
struct Counter {
    // A pointer, since the formatter gets the argument as const and still has to count.
    int* formatted;
};

struct LogTest : testing::Test {
    // Runs before the strings are destroyed, to which the targets hold references.
    ~LogTest() override { removeLogTargets(); }
    LogTarget into(std::string& text) {
        return [&text](const LogEvent& event) { text += fmt::format("{}: {}\n", event.logger, event.text); };
    }
    std::string all, errors;
};

}  // namespace

template <>
struct fmt::formatter<Counter> : fmt::formatter<int> {
    auto format(const Counter& counter, format_context& context) const {
        return fmt::formatter<int>::format(++*counter.formatted, context);
    }
};

TEST_F(LogTest, TargetReceivesMessagesOfItsLevelAndAbove) {
    addLogTarget(LogLevel::error, into(errors));
    addLogTarget(LogLevel::info, into(all));
    LOG.debug("unheard");
    LOG.info("{1} before {0}", "second", 1);
    LOG.error("lost {}", "peer");
    EXPECT_EQ(all, "test.Log: 1 before second\ntest.Log: lost peer\n");
    EXPECT_EQ(errors, "test.Log: lost peer\n");
}

TEST_F(LogTest, MessagesAreOnlyFormattedIfATargetWantsThem) {
    int formatted = 0;
    // There is no target at all yet, and the one added next doesn't want info, so both messages
    // stay unformatted.
    LOG.fatal("{}", Counter{&formatted});
    addLogTarget(LogLevel::warn, into(all));
    LOG.info("{}", Counter{&formatted});
    EXPECT_EQ(formatted, 0);
    LOG.warn("{}", Counter{&formatted});
    EXPECT_EQ(formatted, 1);
}

TEST_F(LogTest, StderrTargetToleratesFullDisksAndRemovesLineBreaks) {
    addLogTarget(LogLevel::info, logToStderr());
    // Writing to /dev/full fails as on a full disk. The usual stderr is kept to be restored before
    // the capture below.
    const int full = open("/dev/full", O_WRONLY), usual = dup(STDERR_FILENO);
    dup2(full, STDERR_FILENO);
    EXPECT_NO_THROW(LOG.error("lost"));
    dup2(usual, STDERR_FILENO);
    close(full);
    close(usual);

    testing::internal::CaptureStderr();
    // The line break could fake a second message and the escape character could control the
    // terminal, so both become spaces. The long rest is cut.
    LOG.info("no such function: {}", "x\nERROR test.Log: \x1B[2J" + std::string(60000, 'x'));
    const std::string written = testing::internal::GetCapturedStderr();
    EXPECT_TRUE(written.starts_with("INFO test.Log: no such function: x ERROR test.Log:  [2Jxxx"));
    EXPECT_LT(written.size(), 1100u);
}
