/*
 * Formats dates and durations for display and cleans up text of limited length. The date functions
 * share one conversion from milliseconds to local calendar time, and singleLine() builds on
 * truncateUtf8().
 */
#include "base/texts.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <ctime>

#include "base/number.h"

namespace qor {

double currentDate() {
    using namespace std::chrono;
    return static_cast<double>(duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count());
}

static std::tm local(double date) {
    // Rounding down keeps dates before 1970 in the right second: -1 ms belongs to second -1, not
    // 0.
    const auto seconds = static_cast<std::time_t>(std::floor(date / 1000));
    std::tm time{};
    localtime_r(&seconds, &time);
    return time;
}

std::string localTime(double date, const char* format) {
    const std::tm time = local(date);
    char text[64];
    // strftime() returns 0 if the result doesn't fit into the buffer, which gives an empty text.
    return {text, std::strftime(text, sizeof text, format, &time)};
}

std::string _dateFormater(double date) {
    static constexpr const char* months[] = {"January",   "February", "March",    "April",
                                             "May",       "June",     "July",     "August",
                                             "September", "October",  "November", "December"};
    const std::tm time = local(date);
    return fmt::format("{} {} {}", time.tm_mday, months[time.tm_mon], time.tm_year + 1900);
}

std::string _dateValidator(double date, double now) {
    const auto ago = [](int count, const char* unit) {
        return fmt::format("{} {}{} ago", count, unit, count == 1 ? "" : "s");
    };
    const double minutes = std::max(0.0, now - date) / 60000;  // the server's clock may be ahead of this one
    // Units are cut off, not rounded: 119 minutes give "1 hour ago". A date in the future gives "0
    // minutes ago".
    if (minutes < 60) return ago(toInt32(minutes), "minute");
    if (minutes < 24 * 60) return ago(toInt32(minutes / 60), "hour");
    if (minutes < 4 * 24 * 60) return ago(toInt32(minutes / (24 * 60)), "day");
    return _dateFormater(date);
}

std::string _formatTimeInterval(double seconds) {
    const int all = toInt32(seconds);
    // Smaller units stay even when they are zero: 3600 seconds give "1h 0m 0s".
    const int h = all / 3600, m = all / 60 % 60, s = all % 60;
    if (h) return fmt::format("{}h {}m {}s", h, m, s);
    if (m) return fmt::format("{}m {}s", m, s);
    return fmt::format("{}s", s);
}

bool _isNullOrEmpty(std::string_view text) {
    return text.find_first_not_of(" \t\r\n\f") == std::string_view::npos;
}

// Steps back while the first byte to be dropped is a continuation byte (10xxxxxx). For "aé", which
// has 3 bytes, a limit of 2 would split the "é", so only "a" remains.
std::string truncateUtf8(std::string text, size_t maxBytes) {
    if (text.size() <= maxBytes) return text;
    while (maxBytes > 0 && (text[maxBytes] & 0xC0) == 0x80) --maxBytes;
    return text.substr(0, maxBytes);
}

std::string singleLine(std::string text, size_t maxBytes) {
    // Truncating first bounds the work below. The limit still holds afterwards, since no
    // replacement is longer than what it replaces.
    std::string line = truncateUtf8(std::move(text), maxBytes);
    for (char& c : line)
        if (static_cast<unsigned char>(c) < ' ' || c == 127) c = ' ';
    // Replace Unicode's control characters U+0080 to U+009F and its line and paragraph separators, because
    // some terminals interpret them.
    for (size_t at = 0; (at = line.find('\xC2', at)) != line.npos; ++at)
        if (static_cast<unsigned char>(line[at + 1]) < 0xA0) line.replace(at, 2, " ");
    for (const std::string_view end : {"\u2028", "\u2029"})
        for (size_t at = 0; (at = line.find(end, at)) != line.npos;) line.replace(at, end.size(), " ");
    return line;
}

}  // namespace qor
