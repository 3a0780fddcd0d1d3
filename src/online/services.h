#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/signal.h"
#include "display/settings.h"
#include "gui/alerts.h"
#include "messages/services.h"
#include "online/network.h"

namespace qor {

enum class ResultCode {
    success,
    refused,  // the response says why
    notAuthenticated,
    serverUnavailable,  // the server is unreachable, silent for a minute, or has failed
    versionObsolete,
    lobbyOffline,
    networkOffline,
    wrongLogin,
    error,  // any other error; the player is shown its text
};

inline constexpr const char *SERVER_AWAY = "Network error.",
                            *SERVER_AWAY_TEXT =
                                "Lobby is offline, possibly due to maintenance. Try again later.";

struct RequestResult {
    ResultCode code = ResultCode::error;
    std::string fault;  // the error's text, or empty
};
template <class Response>
struct ServiceResult : RequestResult {
    std::shared_ptr<Response> response;  // null if there was no response
};

// Sends requests to the server, with the ticket that proves the player's login. Handlers are never called
// before _invoke() has returned.
class WebServices {
public:
    WebServices(Network& network, IAlerts& alerts) : m_network(network), m_alerts(alerts) {
        registerMessages();
    }

    // `handler` takes a ServiceResult<Response>, or only a RequestResult. It isn't called if the listener has
    // been destroyed meanwhile.
    template <class Request, class Response, class L, class C, class P>
    void _invoke(const Service<Request, Response>& service, Request request, L& listener,
                 void (C::*handler)(P)) {
        if (request.Ticket.empty()) request.Ticket = m_ticket;
        if (request.V2.empty()) request.V2 = SettingsMaster::_registrationSource;
        const auto signal = std::make_shared<Signal<const ServiceResult<Response>&>>();
        signal->add(listener, handler);
        call(
            service, std::make_shared<Request>(std::move(request)),
            [signal](ResultCode code, const amf::Value& body, const std::string& fault) {
                (*signal)({{code, fault}, body.object<Response>()});
            },
            [](const amf::Value& body) -> const BaseResponse* { return body.object<Response>().get(); });
    }

    // Sends a request and ignores its result.
    template <class Request, class Response>
    void _tell(const Service<Request, Response>& service, Request request) {
        struct Ignore : Listener {
            void handle(const RequestResult&) {}
        } ignore;
        _invoke(service, std::move(request), ignore, &Ignore::handle);
    }

    // The ticket that proves the player's login, or an empty string.
    const std::string& _ticket() const { return m_ticket; }
    void _logOff() { m_ticket.clear(); }

    Signal<> _clientNotAuthenticated;  // the player's login is no longer valid
    Signal<> _serverIsAway;            // the player has been told that the server is unavailable
    Signal<> _lobbyIsUseless;  // the player has been told that the lobby is offline or the program outdated

private:
    using ResultHandler =
        std::function<void(ResultCode code, const amf::Value& body, const std::string& fault)>;
    // Returns null if the body isn't a response of the expected type.
    using ToBaseResponse = const BaseResponse* (*)(const amf::Value& body);

    void call(const AnyService& service, const amf::Value& request, ResultHandler handler,
              ToBaseResponse toResponse);
    ResultCode parse(int status, const amf::Bytes& bytes, ToBaseResponse toResponse, amf::Value& body,
                     std::string& fault);
    void showError(ResultCode code, ShownErrors shownErrors, const std::string& fault);

    Network& m_network;
    IAlerts& m_alerts;
    std::string m_ticket;
};

}  // namespace qor
