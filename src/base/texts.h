#pragma once

#include <string>
#include <string_view>

namespace qor {

// Dates are milliseconds since 1970 in UTC, and written in local time: "5 March 2012".
double currentDate();
std::string localTime(double date, const char* format);  // "%H:%M:%S" and the like
std::string _dateFormater(double date);
// How long ago: "3 hours ago"; from four days on the date itself.
std::string _dateValidator(double date, double now);
// "1h 2m 5s", without the larger units that are 0.
std::string _formatTimeInterval(double seconds);

// Nothing but white space.
bool _isNullOrEmpty(std::string_view text);

// Its first so many bytes, but no part of a letter.
std::string shortened(std::string text, size_t longest);
// The same as one line, for logs: whatever a stranger says there can't pass for another line.
std::string oneLine(std::string text, size_t longest);

// Which part of a long list is asked for.
struct LimitOffsetPayload {
    int _limit = 0;
    int _offset = 0;
};

}  // namespace qor
