#pragma once

#include "messages/messages.h"

namespace qor {

// What a player is told beside the result that he waits for.
enum class Tells {
    nothing,  // he didn't ask for anything
    troubles,
    endOfSession,  // and troubles
};

// One thing that the server does for players.
template <class Request, class Response>
struct Service {
    const char* destination;
    const char* operation;
    Tells tells;
};

// clang-format off
inline constexpr Service<LoginRequest, LoginResponse>
    LOGIN{"LoginService", "Login", Tells::troubles};
inline constexpr Service<RegisterUserRequest, RegisterUserResponse>
    REGISTER_USER{"RegistrationService", "RegisterUser", Tells::troubles};
inline constexpr Service<GetCurrentPlayerRequest, GetCurrentPlayerResponse>
    GET_CURRENT_PLAYER{"UserService2", "GetCurrentPlayer", Tells::troubles};
inline constexpr Service<SaveAvatarRequest, SaveAvatarResponse>
    SAVE_AVATAR{"UserService2", "SaveAvatar", Tells::endOfSession};
inline constexpr Service<ReportUserRequest, ReportUserResponse>
    REPORT_USER{"UserService2", "ReportUser", Tells::endOfSession};
inline constexpr Service<GetLobbyGamesRequest, GetLobbyGamesResponse>
    GET_LOBBY_GAMES{"LobbyService2", "GetLobbyGames", Tells::troubles};
inline constexpr Service<CreateGameRequest, CreateGameResponse>
    CREATE_GAME{"LobbyService2", "CreateGame", Tells::endOfSession};
inline constexpr Service<PublishLobbyGameRequest, PublishLobbyGameResponse>
    PUBLISH_GAME{"LobbyService2", "PublishLobbyGame", Tells::endOfSession};
inline constexpr Service<UnpublishLobbyGameRequest, UnpublishLobbyGameResponse>
    UNPUBLISH_GAME{"LobbyService2", "UnpublishLobbyGame", Tells::endOfSession};
inline constexpr Service<StillAliveRequest, StillAliveResponse>
    STILL_ALIVE{"LobbyService2", "StillAlive", Tells::endOfSession};
inline constexpr Service<UpdateLobbyGameRequest, UpdateLobbyGameResponse>
    UPDATE_GAME{"LobbyService2", "UpdateLobbyGame", Tells::troubles};
inline constexpr Service<GetProfileStatisticsRequest, GetProfileStatisticsResponse>
    GET_STATISTICS{"LobbyService2", "GetProfileStatistics", Tells::troubles};
inline constexpr Service<GetNewsRequest, GetNewsResponse>
    GET_NEWS{"NewsService", "GetNews", Tells::troubles};
inline constexpr Service<SendBattleStartRequest, SendBattleStartResponse>
    SEND_BATTLE_START{"LobbyService2", "SendBattleStart", Tells::nothing};
inline constexpr Service<SendBattleEndRequest, SendBattleEndResponse>
    SEND_BATTLE_END{"LobbyService2", "SendBattleEnd", Tells::nothing};
inline constexpr Service<SendGameModelRequest, SendGameModelResponse>
    SEND_GAME_MODEL{"LoggingService", "SendGameModel", Tells::nothing};
inline constexpr Service<SendOperationRequest, SendOperationResponse>
    SEND_OPERATION{"LoggingService", "SendOperation", Tells::nothing};
inline constexpr Service<GetGameModelRequest, GetGameModelResponse>
    GET_GAME_MODEL{"LoggingService", "GetGameModel", Tells::nothing};
inline constexpr Service<GetGameOperationsRequest, GetGameOperationsResponse>
    GET_GAME_OPERATIONS{"LoggingService", "GetGameOperations", Tells::nothing};
inline constexpr Service<CrashReportRequest, CrashReportResponse>
    CRASH_REPORT{"LoggingService", "CrashReport", Tells::nothing};
// clang-format on

}  // namespace qor
