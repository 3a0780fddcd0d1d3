#include "online/services.h"

#include "base/log.h"
#include "messages/build_mode.h"
#include "messages/refusals.h"
#include "messages/remoting.h"

namespace qor {
namespace {

constexpr Logger logger("online.WebServices");

End endOf(const std::string& fault) {
    if (fault == TOO_OLD) return End::versionObsolete;
    if (fault == "TicketInvalid") return End::notAuthenticated;
    if (fault == WRONG_LOGIN) return End::wrongLogin;
    const bool isAway =
        fault.find(NO_SUCH_SERVICE) != fault.npos && fault.find(IS_NOT_ACCESSIBLE) != fault.npos;
    return isAway || fault == "LobbyIsOffline" ? End::lobbyOffline : End::fault;
}

End endOf(int status) {
    switch (status) {
        case 200:
            return End::done;
        case 401:
            return End::notAuthenticated;
        case 500:
            return End::serverAway;
        default:
            return End::refused;
    }
}

}  // namespace

void WebServices::call(const AnyService& service, const amf::Value& request, Answered answered,
                       Envelope envelope) {
    m_network.post(buildMode().gateway, writeCall(service.destination, service.operation, request),
                   [=, this, session = m_ticket](int status, const amf::Bytes& bytes) {
                       amf::Value body;
                       std::string fault;
                       const End end = understand(status, bytes, envelope, body, fault);
                       const bool isExpected = service.shownErrors == ShownErrors::none && status <= 0;
                       if (!fault.empty() && !isExpected)
                           logger.error("{0} response failure: {1}", service.operation, fault);
                       callSafely([&] { answered(end, body, fault); });
                       const bool isOver = end == End::notAuthenticated && session != m_ticket;
                       if (!isOver) tell(end, service.shownErrors, fault);  // he knows, or has another
                   });
}

End WebServices::understand(int status, const amf::Bytes& bytes, Envelope envelope, amf::Value& body,
                            std::string& fault) {
    if (status != 200) {
        fault = status > 0 ? "status " + std::to_string(status) : std::string(bytes.begin(), bytes.end());
        return status == Network::NO_CONNECTION ? End::networkOffline : End::serverAway;
    }
    try {
        const auto message = readAnswer(bytes);
        if (const auto error = std::dynamic_pointer_cast<ErrorMessage>(message)) {
            fault = error->faultString;
            return endOf(fault);
        }
        body = message->body;
    } catch (const DataError& error) {
        fault = error.what();
        return End::lobbyOffline;
    }
    const BaseResponse* response = envelope(body);
    if (!response) {
        fault = "unexpected " + body.describe();
        return End::fault;
    }
    const End end = endOf(response->StatusCode);
    if (end == End::done && !response->Ticket.empty()) m_ticket = response->Ticket;
    return end;
}

void WebServices::tell(End end, ShownErrors shownErrors, const std::string& fault) {
    if (shownErrors == ShownErrors::none) return;
    if (end == End::versionObsolete)
        m_alerts._showPopUpMessage("Error.", "This client version is obsolete. Update first.");
    if (end == End::lobbyOffline || end == End::serverAway)
        m_alerts._showPopUpMessage(SERVER_AWAY, SERVER_AWAY_TEXT);
    if (end == End::fault) m_alerts._showPopUpMessage("Error.", fault);
    if (end == End::networkOffline) m_alerts._showPopUpMessage("Network error", "Connect to Internet");
    const bool isUseless = end == End::versionObsolete || end == End::lobbyOffline;
    if (isUseless || end == End::networkOffline || end == End::serverAway) _serverIsAway();
    if (isUseless) _lobbyIsUseless();
    if (end != End::notAuthenticated || shownErrors != ShownErrors::all) return;
    m_alerts._showPopUpMessage("Session Timed Out", "Your session timed out. Please Log In");
    _clientNotAuthenticated();
}

}  // namespace qor
