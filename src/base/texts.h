#pragma once

#include <string>
#include <string_view>

namespace qor {

// Dates are milliseconds since 1970 in UTC. Texts show dates in local time.
double currentDate();
std::string localTime(double date, const char* format);  // `format` as in strftime(): "%H:%M:%S"
std::string _dateFormater(double date);                  // such as "5 March 2012"
// Returns how long ago `date` was, such as "3 hours ago". From four days on, returns the date instead.
std::string _dateValidator(double date, double now);
// Returns a duration such as "1h 2m 5s" or "5s".
std::string _formatTimeInterval(double seconds);

// Also true for white space.
bool _isNullOrEmpty(std::string_view text);

// Truncates a text without cutting a character in two.
std::string truncateUtf8(std::string text, size_t maxBytes);
// Truncates a text and replaces line breaks and control characters by blanks, so that texts of players can't
// forge log lines.
std::string singleLine(std::string text, size_t maxBytes);

struct LimitOffsetPayload {
    int _limit = 0;
    int _offset = 0;
};

}  // namespace qor
