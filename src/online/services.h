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

// How a call has ended.
enum class End {
    done,
    refused,  // the response says why
    notAuthenticated,
    serverAway,  // or silent for a minute, or it has failed itself
    versionObsolete,
    lobbyOffline,
    networkOffline,
    wrongLogin,
    fault,  // another, which the player reads
};

// Also for who notices it otherwise: the player reads it once.
inline constexpr const char *SERVER_AWAY = "Network error.",
                            *SERVER_AWAY_TEXT =
                                "Lobby is offline, possibly due to maintenance. Try again later.";

struct AnyAnswer {
    End end = End::fault;
    std::string fault;
};
template <class Response>
struct Answer : AnyAnswer {
    std::shared_ptr<Response> response;  // of the server, whatever it says; none where there was none
};

// Asks the server in the name of the player. Every call is answered within about a minute, in a later frame.
class WebServices {
public:
    WebServices(Network& network, IAlerts& alerts) : m_network(network), m_alerts(alerts) {
        registerMessages();
    }

    // The listener takes the Answer, or only an AnyAnswer. It hears nothing when it has died meanwhile.
    template <class Request, class Response, class L, class C, class P>
    void _invoke(const Service<Request, Response>& service, Request request, L& listener,
                 void (C::*answered)(P)) {
        if (request.Ticket.empty()) request.Ticket = m_ticket;
        if (request.V2.empty()) request.V2 = SettingsMaster::_registrationSource;
        const auto signal = std::make_shared<Signal<const Answer<Response>&>>();
        signal->add(listener, answered);
        call(
            service, std::make_shared<Request>(std::move(request)),
            [signal](End end, const amf::Value& body, const std::string& fault) {
                (*signal)({{end, fault}, body.object<Response>()});
            },
            [](const amf::Value& body) -> const BaseResponse* { return body.object<Response>().get(); });
    }

    // Whatever comes of it.
    template <class Request, class Response>
    void _tell(const Service<Request, Response>& service, Request request) {
        struct Nobody : Listener {
            void hear(const AnyAnswer&) {}
        } nobody;
        _invoke(service, std::move(request), nobody, &Nobody::hear);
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

    void call(const AnyService& service, const amf::Value& request, Answered answered, Envelope envelope);
    End understand(int status, const amf::Bytes& bytes, Envelope envelope, amf::Value& body,
                   std::string& fault);
    void tell(End end, ShownErrors shownErrors, const std::string& fault);

    Network& m_network;
    IAlerts& m_alerts;
    std::string m_ticket;
};

}  // namespace qor
