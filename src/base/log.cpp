/*
 * Keeps one process-wide list of log targets and hands each message to the targets whose lowest
 * level it reaches. Logger::s_lowest mirrors the smallest level in that list, so that
 * Logger::log() can drop a message before formatting it. Code that changes the list must therefore
 * update both.
 */
#include "base/log.h"

#include <algorithm>
#include <cstdio>
#include <vector>

#include "base/texts.h"

namespace qor {
namespace {

constexpr size_t MAX_LINE_LENGTH = 1000;  // bytes

struct Target {
    LogLevel lowest;
    LogTarget call;
};

std::vector<Target>& targets() {
    static std::vector<Target> all;
    return all;
}

}  // namespace

void addLogTarget(LogLevel lowest, LogTarget target) {
    targets().push_back({lowest, std::move(target)});
    Logger::s_lowest = std::min(Logger::s_lowest, static_cast<int>(lowest));
}

void removeLogTargets() {
    targets().clear();
    Logger::s_lowest = 5;
}

LogTarget logToStderr() {
    return [](const LogEvent& event) {
        static constexpr const char* names[] = {"DEBUG", "INFO", "WARN", "ERROR", "FATAL"};
        const std::string text = singleLine(std::string(event.text), MAX_LINE_LENGTH);
        const std::string line =
            fmt::format("{} {}: {}\n", names[static_cast<int>(event.level)], event.logger, text);
        std::fputs(line.c_str(), stderr);  // errors are ignored: the disk may be full or the pipe closed
    };
}

// The event only refers to `text`, so a target that keeps the message must copy it.
void Logger::write(LogLevel level, const std::string& text) const {
    for (const Target& target : targets())
        if (level >= target.lowest) target.call({level, m_name, text});
}

}  // namespace qor
