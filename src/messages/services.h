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

extern const Service<LoginRequest, LoginResponse> LOGIN;
extern const Service<RegisterUserRequest, RegisterUserResponse> REGISTER_USER;
extern const Service<GetCurrentPlayerRequest, GetCurrentPlayerResponse> GET_CURRENT_PLAYER;
extern const Service<SaveAvatarRequest, SaveAvatarResponse> SAVE_AVATAR;
extern const Service<ReportUserRequest, ReportUserResponse> REPORT_USER;
extern const Service<GetLobbyGamesRequest, GetLobbyGamesResponse> GET_LOBBY_GAMES;
extern const Service<CreateGameRequest, CreateGameResponse> CREATE_GAME;
extern const Service<PublishLobbyGameRequest, PublishLobbyGameResponse> PUBLISH_GAME;
extern const Service<UnpublishLobbyGameRequest, UnpublishLobbyGameResponse> UNPUBLISH_GAME;
extern const Service<StillAliveRequest, StillAliveResponse> STILL_ALIVE;
extern const Service<UpdateLobbyGameRequest, UpdateLobbyGameResponse> UPDATE_GAME;
extern const Service<GetProfileStatisticsRequest, GetProfileStatisticsResponse> GET_STATISTICS;
extern const Service<GetNewsRequest, GetNewsResponse> GET_NEWS;
extern const Service<SendBattleStartRequest, SendBattleStartResponse> SEND_BATTLE_START;
extern const Service<SendBattleEndRequest, SendBattleEndResponse> SEND_BATTLE_END;
extern const Service<SendGameModelRequest, SendGameModelResponse> SEND_GAME_MODEL;
extern const Service<SendOperationRequest, SendOperationResponse> SEND_OPERATION;
extern const Service<GetGameModelRequest, GetGameModelResponse> GET_GAME_MODEL;
extern const Service<GetGameOperationsRequest, GetGameOperationsResponse> GET_GAME_OPERATIONS;
extern const Service<CrashReportRequest, CrashReportResponse> CRASH_REPORT;

}  // namespace qor
