#pragma once

#include <string_view>

// The reasons for which the server refuses requests.
namespace qor {

// Errors that the server sends instead of a response.
inline constexpr const char* TOO_OLD = "ClientVersionObsolete";
inline constexpr const char* WRONG_LOGIN = "invalid username/password";
inline constexpr const char* TOO_MANY_TRIES = "Too many tries. Wait a minute, then try again.";
// The name of the missing service stands between these two texts.
inline constexpr const char* NO_SUCH_SERVICE = "The requested destination '";
inline constexpr const char* IS_NOT_ACCESSIBLE = "' is not accessible";

// Reasons for refusing a login or a registration:
inline constexpr const char* NOT_ACTIVATED = "NotActivated";
inline constexpr std::string_view BANNED = "Banned:";  // followed by "MODERATOR:REASON"
inline constexpr const char* NAME_TAKEN = "DuplicateUserName";
inline constexpr const char* EMAIL_TAKEN = "DuplicateEmail";
inline constexpr const char* INVALID_NAME = "InvalidUserName";
inline constexpr const char* INVALID_PASSWORD = "InvalidPassword";
inline constexpr const char* INVALID_EMAIL = "InvalidEmail";

// The opponent hasn't reported yet that the battle has begun.
inline constexpr const char* OPPONENT_NOT_READY = "NotBegun";

inline constexpr const char* NO_SUCH_PLAYER = "User not exist";

}  // namespace qor
