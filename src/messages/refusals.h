#pragma once

#include <string_view>

// Texts by which the server tells why it refuses a request.
namespace qor {

// Sent as an error instead of a response. The game shows texts that it doesn't know unchanged.
inline constexpr const char* TOO_OLD = "ClientVersionObsolete";
inline constexpr const char* WRONG_LOGIN = "invalid username/password";
inline constexpr const char* TOO_MANY_TRIES = "Too many tries. Wait a minute, then try again.";
inline constexpr const char* NO_SUCH_SERVICE = "The requested destination '";  // followed by its name
inline constexpr const char* IS_NOT_ACCESSIBLE = "' is not accessible";

// Sent in the response to a login or a registration.
inline constexpr const char* NOT_ACTIVATED = "NotActivated";
inline constexpr std::string_view BANNED = "Banned:";  // followed by who banned the player, ":" and why
inline constexpr const char* NAME_TAKEN = "DuplicateUserName";
inline constexpr const char* EMAIL_TAKEN = "DuplicateEmail";
inline constexpr const char* INVALID_NAME = "InvalidUserName";
inline constexpr const char* INVALID_PASSWORD = "InvalidPassword";
inline constexpr const char* INVALID_EMAIL = "InvalidEmail";

// Sent in the response to a report of a battle's start, until the opponent has reported it too.
inline constexpr const char* OPPONENT_NOT_READY = "NotBegun";

// Sent in the response to a request for statistics.
inline constexpr const char* NO_SUCH_PLAYER = "User not exist";

}  // namespace qor
