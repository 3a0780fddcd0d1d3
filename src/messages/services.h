#pragma once

#include "messages/messages.h"

namespace qor {

// What a player is told beside the result that he waits for.
enum class Tells {
    nothing,  // he didn't ask for anything
    troubles,
    endOfSession,  // and troubles
};

// One thing that the server does for players. A request whose answer got lost is sent again, so the server
// may do it twice: the second time must change nothing.
struct AnyService {
    const char* destination;
    const char* operation;
    Tells tells;
    void (*registerMessages)(const std::string& prefix);

    std::string name() const { return std::string(destination) + "." + operation; }

    // All that stand below.
    static std::vector<AnyService>& all() {
        static std::vector<AnyService> services;
        return services;
    }
};

template <class Request, class Response>
struct Service : AnyService {
    Service(const char* where, const char* what, Tells told) : AnyService{where, what, told, &Service::add} {
        all().push_back(*this);
    }
    static void add(const std::string& prefix) { amf::aliases().addAll<Request, Response>(prefix); }
};

// clang-format off
inline const Service<LoginRequest, LoginResponse>
    LOGIN{"LoginService", "Login", Tells::troubles};
inline const Service<RegisterUserRequest, RegisterUserResponse>
    REGISTER_USER{"RegistrationService", "RegisterUser", Tells::troubles};
inline const Service<GetCurrentPlayerRequest, GetCurrentPlayerResponse>
    GET_CURRENT_PLAYER{"UserService2", "GetCurrentPlayer", Tells::troubles};
inline const Service<SaveAvatarRequest, SaveAvatarResponse>
    SAVE_AVATAR{"UserService2", "SaveAvatar", Tells::endOfSession};
inline const Service<ReportUserRequest, ReportUserResponse>
    REPORT_USER{"UserService2", "ReportUser", Tells::endOfSession};
inline const Service<GetLobbyGamesRequest, GetLobbyGamesResponse>
    GET_LOBBY_GAMES{"LobbyService2", "GetLobbyGames", Tells::endOfSession};
inline const Service<CreateGameRequest, CreateGameResponse>
    CREATE_GAME{"LobbyService2", "CreateGame", Tells::endOfSession};
inline const Service<PublishLobbyGameRequest, PublishLobbyGameResponse>
    PUBLISH_GAME{"LobbyService2", "PublishLobbyGame", Tells::endOfSession};
inline const Service<UnpublishLobbyGameRequest, UnpublishLobbyGameResponse>
    UNPUBLISH_GAME{"LobbyService2", "UnpublishLobbyGame", Tells::endOfSession};
inline const Service<StillAliveRequest, StillAliveResponse>
    STILL_ALIVE{"LobbyService2", "StillAlive", Tells::endOfSession};
inline const Service<UpdateLobbyGameRequest, UpdateLobbyGameResponse>
    UPDATE_GAME{"LobbyService2", "UpdateLobbyGame", Tells::troubles};
inline const Service<GetProfileStatisticsRequest, GetProfileStatisticsResponse>
    GET_STATISTICS{"LobbyService2", "GetProfileStatistics", Tells::endOfSession};
inline const Service<GetNewsRequest, GetNewsResponse>
    GET_NEWS{"NewsService", "GetNews", Tells::troubles};
inline const Service<SendBattleStartRequest, SendBattleStartResponse>
    SEND_BATTLE_START{"LobbyService2", "SendBattleStart", Tells::nothing};
inline const Service<SendBattleEndRequest, SendBattleEndResponse>
    SEND_BATTLE_END{"LobbyService2", "SendBattleEnd", Tells::nothing};
inline const Service<SendGameModelRequest, SendGameModelResponse>
    SEND_GAME_MODEL{"LoggingService", "SendGameModel", Tells::nothing};
inline const Service<SendOperationRequest, SendOperationResponse>
    SEND_OPERATION{"LoggingService", "SendOperation", Tells::nothing};
inline const Service<GetGameModelRequest, GetGameModelResponse>
    GET_GAME_MODEL{"LoggingService", "GetGameModel", Tells::nothing};
inline const Service<GetGameOperationsRequest, GetGameOperationsResponse>
    GET_GAME_OPERATIONS{"LoggingService", "GetGameOperations", Tells::nothing};
inline const Service<CrashReportRequest, CrashReportResponse>
    CRASH_REPORT{"LoggingService", "CrashReport", Tells::nothing};
// clang-format on

}  // namespace qor
