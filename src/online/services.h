#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/signal.h"
#include "display/settings.h"
#include "gui/alerts.h"
#include "messages/messages.h"
#include "online/network.h"

namespace qor {

// What a player is told beside the result that he waits for.
enum class Tells {
    nothing,  // he didn't ask for anything
    allButSilence,
    troubles,
    endOfSession,  // and troubles
};

// One thing that the server does for players.
template <class RequestType, class ResponseType>
struct Service {
    using Request = RequestType;
    using Response = ResponseType;
    const char* destination;
    const char* operation;
    Tells tells;
};

// clang-format off
inline constexpr Service<LoginRequest, LoginResponse>
    LOGIN{"LoginService", "Login", Tells::allButSilence};
inline constexpr Service<RegisterUserRequest, RegisterUserResponse>
    REGISTER_USER{"RegistrationService", "RegisterUser", Tells::allButSilence};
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

// How a call has ended.
enum class End {
    done,
    refused,  // the response says why
    notAuthenticated,
    serverError,
    versionObsolete,
    lobbyOffline,
    networkOffline,
    silence,  // for a minute
    fault,    // such as "invalid username/password"
};

template <class Response>
struct Answer {
    End end = End::fault;
    std::shared_ptr<Response> response;  // of the server, whatever it says; none where there was none
    std::string fault;
};

// Asks the server in the name of the player. Every call is answered within about a minute, in a later frame.
class WebServices {
public:
    WebServices(Network& network, IAlerts& alerts) : m_network(network), m_alerts(alerts) {
        registerMessages();
    }

    // The listener hears nothing when it has died meanwhile.
    template <class Request, class Response, class L, class C>
    void _invoke(const Service<Request, Response>& service, Request request, L& listener,
                 void (C::*answered)(const Answer<Response>&)) {
        if (request.Ticket.empty()) request.Ticket = m_ticket;
        request.V2 = SettingsMaster::_registrationSource;
        const auto signal = std::make_shared<Signal<const Answer<Response>&>>();
        signal->add(listener, answered);
        call(
            service.destination, service.operation, service.tells,
            std::make_shared<Request>(std::move(request)),
            [signal](End end, const amf::Value& body, const std::string& fault) {
                (*signal)({end, body.object<Response>(), fault});
            },
            [](const amf::Value& body) -> const BaseResponse* { return body.object<Response>().get(); });
    }

    // What proves who plays. The newest that the server has given counts; none is kept for the next start.
    const std::string& _ticket() const { return m_ticket; }
    void _logOff() { m_ticket.clear(); }

    Signal<> _clientNotAuthenticated;  // the session has ended
    Signal<> _serverIsAway;            // and the player was told
    Signal<> _lobbyIsUseless;          // likewise: it is offline, or this program is too old for it

private:
    using Answered = std::function<void(End end, const amf::Value& body, const std::string& fault)>;
    using Envelope = const BaseResponse* (*)(const amf::Value& body);

    void call(const std::string& destination, const std::string& operation, Tells tells,
              const amf::Value& request, Answered answered, Envelope envelope);
    End understand(int status, const amf::Bytes& bytes, Envelope envelope, amf::Value& body,
                   std::string& fault);
    void tell(End end, Tells tells);

    Network& m_network;
    IAlerts& m_alerts;
    std::string m_ticket;
};

}  // namespace qor
