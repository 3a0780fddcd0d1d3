/*
 * Ties each server operation to its request and response types and to a rule for showing its
 * errors. While a Service is constructed, it puts a copy of its untyped part into one common list,
 * so that code can go through the operations without knowing their types. The function pointer in
 * that copy leads back to the types when their names must be registered. The list is complete once
 * the global services have been constructed.
 */
#pragma once

#include "messages/messages.h"

namespace qor {

// Which errors of a request the player sees.
enum class ShownErrors {
    none,  // for requests that run in the background
    allButSessionEnd,
    all,
};

// A server operation. It must be idempotent, because the game repeats a request whose response got lost.
struct AnyService {
    const char* destination;
    const char* operation;
    ShownErrors shownErrors;
    void (*registerMessages)(const std::string& prefix);

    std::string name() const { return std::string(destination) + "." + operation; }

    // Each service adds itself to this list in its constructor.
    static std::vector<AnyService>& all() {
        // Created on the first call, so global services can add themselves no matter which source
        // file is initialized first.
        static std::vector<AnyService> services;
        return services;
    }
};

template <class Request, class Response>
struct Service : AnyService {
    Service(const char* destinationName, const char* operationName, ShownErrors errors)
        : AnyService{destinationName, operationName, errors, &Service::addAliases} {
        // Copies the AnyService part alone. The names are copied as pointers, so their text must
        // outlive the list, as string literals do.
        all().push_back(*this);
    }
    // Static, so that its address fits the plain function pointer registerMessages.
    static void addAliases(const std::string& prefix) { amf::aliases().addAll<Request, Response>(prefix); }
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
