#pragma once

#include <string_view>

// The texts by which the server says why not.
namespace qor {

// Instead of an answer. The player reads any other as it stands.
inline constexpr const char* TOO_OLD = "ClientVersionObsolete";
inline constexpr const char* WRONG_LOGIN = "invalid username/password";
inline constexpr const char* TOO_MANY_TRIES = "Too many tries. Wait a minute, then try again.";
inline constexpr const char* NO_SUCH_SERVICE = "The requested destination '";  // and its name
inline constexpr const char* IS_NOT_ACCESSIBLE = "' is not accessible";

// In the answer to a login or a registration.
inline constexpr const char* NOT_ACTIVATED = "NotActivated";
inline constexpr std::string_view BANNED = "Banned:";  // by whom, a colon and why
inline constexpr const char* NAME_TAKEN = "DuplicateUserName";
inline constexpr const char* EMAIL_TAKEN = "DuplicateEmail";
inline constexpr const char* INVALID_NAME = "InvalidUserName";
inline constexpr const char* INVALID_PASSWORD = "InvalidPassword";
inline constexpr const char* INVALID_EMAIL = "InvalidEmail";

// In the answer to who reports that a battle has begun, until the other says so too.
inline constexpr const char* OTHER_IS_MISSING = "NotBegun";

// In the answer to who asks for a player's statistics.
inline constexpr const char* NO_SUCH_PLAYER = "User not exist";

}  // namespace qor
