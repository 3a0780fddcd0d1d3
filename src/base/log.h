#pragma once

#include <fmt/format.h>

#include <functional>
#include <string>
#include <string_view>

namespace qor {

enum class LogLevel { debug, info, warn, error, fatal };

struct LogEvent {
    LogLevel level;
    std::string_view logger;
    std::string_view text;
};

using LogTarget = std::function<void(const LogEvent&)>;

// Sends messages of at least level `lowest` from all loggers to `target`.
void addLogTarget(LogLevel lowest, LogTarget target);
void removeLogTargets();
LogTarget logToStderr();

// Each class has its own logger, named after its folder and the class: "world.LogicalWorld".
class Logger {
public:
    explicit constexpr Logger(const char* name) : m_name(name) {}

    template <class... Args>
    void debug(fmt::format_string<Args...> text, Args&&... args) const {
        log(LogLevel::debug, text, args...);
    }
    template <class... Args>
    void info(fmt::format_string<Args...> text, Args&&... args) const {
        log(LogLevel::info, text, args...);
    }
    template <class... Args>
    void warn(fmt::format_string<Args...> text, Args&&... args) const {
        log(LogLevel::warn, text, args...);
    }
    template <class... Args>
    void error(fmt::format_string<Args...> text, Args&&... args) const {
        log(LogLevel::error, text, args...);
    }
    template <class... Args>
    void fatal(fmt::format_string<Args...> text, Args&&... args) const {
        log(LogLevel::fatal, text, args...);
    }

private:
    template <class... Args>
    void log(LogLevel level, fmt::string_view text, Args&... args) const {
        if (static_cast<int>(level) >= s_lowest)
            write(level, fmt::vformat(text, fmt::make_format_args(args...)));
    }
    void write(LogLevel level, const std::string& text) const;

    friend void addLogTarget(LogLevel, LogTarget);
    friend void removeLogTargets();
    // The lowest level that any log target wants. 5, which is above all levels, if there are no targets.
    static inline int s_lowest = 5;

    const char* m_name;
};

}  // namespace qor
