/*
 * Posts requests to the gateway and sorts each answer into a ResultCode. call() sends the request
 * and, when the answer arrives, lets parse() decode it, then runs the caller's handler, and last
 * lets showError() inform the player and emit the signals. The stages share the ticket: parse()
 * replaces it when a successful response brings a new one, and call() compares it to see whether
 * an answer belongs to an earlier login.
 */
#include "online/services.h"

#include "base/log.h"
#include "messages/build_mode.h"
#include "messages/refusals.h"
#include "messages/remoting.h"

namespace qor {
namespace {

constexpr Logger logger("online.WebServices");

ResultCode codeOf(const std::string& fault) {
    if (fault == TOO_OLD) return ResultCode::versionObsolete;
    if (fault == "TicketInvalid") return ResultCode::notAuthenticated;
    if (fault == WRONG_LOGIN) return ResultCode::wrongLogin;
    const bool isAway =
        fault.find(NO_SUCH_SERVICE) != fault.npos && fault.find(IS_NOT_ACCESSIBLE) != fault.npos;
    return isAway || fault == "LobbyIsOffline" ? ResultCode::lobbyOffline : ResultCode::error;
}

// Takes the status inside the decoded response. The HTTP status is judged earlier, in parse().
ResultCode codeOf(int status) {
    switch (status) {
        case 200:
            return ResultCode::success;
        case 401:
            return ResultCode::notAuthenticated;
        case 500:
            return ResultCode::serverUnavailable;
        default:
            return ResultCode::refused;
    }
}

}  // namespace

void WebServices::call(const AnyService& service, const amf::Value& request, ResultHandler handler,
                       ToBaseResponse toResponse) {
    // The lambda keeps the ticket of the moment of sending, to compare it with the current one
    // when the answer arrives.
    m_network.post(buildMode().gateway, writeCall(service.destination, service.operation, request),
                   [=, this, oldTicket = m_ticket](int status, const amf::Bytes& bytes) {
                       amf::Value body;
                       std::string fault;
                       const ResultCode code = parse(status, bytes, toResponse, body, fault);
                       // A service that shows no errors also logs none when there was no HTTP
                       // status at all. A status such as 500 is still logged for it.
                       const bool isExpected = service.shownErrors == ShownErrors::none && status <= 0;
                       if (!fault.empty() && !isExpected)
                           logger.error("{0} response failure: {1}", service.operation, fault);
                       // The handler runs before the ticket is compared, so if it logs the player
                       // off, a notAuthenticated answer counts as outdated and isn't shown.
                       callSafely([&] { handler(code, body, fault); });
                       // Ignore the end of a session if the player has logged off or logged in again since.
                       const bool isOutdated = code == ResultCode::notAuthenticated && oldTicket != m_ticket;
                       if (!isOutdated) showError(code, service.shownErrors, fault);
                   });
}

ResultCode WebServices::parse(int status, const amf::Bytes& bytes, ToBaseResponse toResponse,
                              amf::Value& body, std::string& fault) {
    if (status != 200) {
        // Without a positive HTTP status, the bytes hold the error's text instead of an answer.
        fault = status > 0 ? "status " + std::to_string(status) : std::string(bytes.begin(), bytes.end());
        return status == Network::NO_CONNECTION ? ResultCode::networkOffline : ResultCode::serverUnavailable;
    }
    try {
        const auto message = readAnswer(bytes);
        if (const auto error = std::dynamic_pointer_cast<ErrorMessage>(message)) {
            fault = error->faultString;
            return codeOf(fault);
        }
        body = message->body;
    } catch (const DataError& error) {
        // An answer that can't be decoded didn't come from a working lobby, so it counts as
        // offline and not as an error of this request.
        fault = error.what();
        return ResultCode::lobbyOffline;
    }
    const BaseResponse* response = toResponse(body);
    if (!response) {
        fault = "unexpected " + body.describe();
        return ResultCode::error;
    }
    const ResultCode code = codeOf(response->StatusCode);
    // A response without a ticket leaves the current one in place.
    if (code == ResultCode::success && !response->Ticket.empty()) m_ticket = response->Ticket;
    return code;
}

// Shows a message first and emits the signals after it. For `refused` and `wrongLogin` nothing
// happens here, so the handler has to tell the player.
void WebServices::showError(ResultCode code, ShownErrors shownErrors, const std::string& fault) {
    if (shownErrors == ShownErrors::none) return;
    if (code == ResultCode::versionObsolete)
        m_alerts._showPopUpMessage("Error.", "This client version is obsolete. Update first.");
    if (code == ResultCode::lobbyOffline || code == ResultCode::serverUnavailable)
        m_alerts._showPopUpMessage(SERVER_AWAY, SERVER_AWAY_TEXT);
    if (code == ResultCode::error) m_alerts._showPopUpMessage("Error.", fault);
    if (code == ResultCode::networkOffline)
        m_alerts._showPopUpMessage("Network error", "Connect to Internet");
    // An obsolete version or an offline lobby emits both signals below, while an unavailable
    // server or network emits just _serverIsAway.
    const bool isUseless = code == ResultCode::versionObsolete || code == ResultCode::lobbyOffline;
    if (isUseless || code == ResultCode::networkOffline || code == ResultCode::serverUnavailable)
        _serverIsAway();
    if (isUseless) _lobbyIsUseless();
    // An expired session is reported only for services that show all errors.
    if (code != ResultCode::notAuthenticated || shownErrors != ShownErrors::all) return;
    m_alerts._showPopUpMessage("Session Timed Out", "Your session timed out. Please Log In");
    _clientNotAuthenticated();
}

}  // namespace qor
