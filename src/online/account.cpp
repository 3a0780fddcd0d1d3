/*
 * Logs the player in, with an existing or a newly registered account, and off again. Both ways in
 * pass through loginFinished, which requests the player's profile; only when playerReceived gets
 * it does the account count as logged in. m_enteredName carries the name from the request to the
 * cookie. A logoff during a battle is only noted, and _setInBattle makes up for it.
 */
#include "online/account.h"

#include "store/cookies.h"

namespace qor {
namespace {

constexpr const char* LOGIN_USERNAME = "login_username";

}  // namespace

Account::Account(WebServices& services, AnalyticsTracker& tracker, ProfileModel& profile, CookieModel& store)
    : m_services(services), m_tracker(tracker), m_profile(profile), m_store(store) {
    // When the services report that the session is no longer valid, the same steps run as for a
    // logoff by the player.
    services._clientNotAuthenticated.add(*this, &Account::_logOff);
}

void Account::_login(const std::string& name, const std::string& password) {
    LoginRequest request;
    request.Username = m_enteredName = name;
    request.Password = password;
    _processing(true);
    m_services._invoke(LOGIN, std::move(request), *this, &Account::loginFinished<LoginResponse>);
}

void Account::_register(const std::string& name, const std::string& password, const std::string& email) {
    RegisterUserRequest request;
    request.UserName = m_enteredName = name;
    request.Password = password;
    request.Email = email;
    _processing(true);
    m_services._invoke(REGISTER_USER, std::move(request), *this, &Account::registrationFinished);
}

void Account::registrationFinished(const ServiceResult<RegisterUserResponse>& result) {
    if (result.code == ResultCode::success) m_tracker._trackPageview("/menu/register/success");
    loginFinished(result);
}

std::string Account::_lastName() const { return m_store.getText(LOGIN_USERNAME); }

template <class Response>
void Account::loginFinished(const ServiceResult<Response>& result) {
    _processing(false);
    // A failed request may come without a response, and then the refusal has no reasons.
    if (result.code != ResultCode::success)
        return _refused({result, result.response ? result.response->ErrorList : std::vector<std::string>()});
    // The name is stored once the login succeeds, even if the request for the player fails
    // afterwards.
    m_store.setCookie(LOGIN_USERNAME, m_enteredName);
    m_services._invoke(GET_CURRENT_PLAYER, {}, *this, &Account::playerReceived);
}

void Account::playerReceived(const ServiceResult<GetCurrentPlayerResponse>& result) {
    if (result.code != ResultCode::success) return _refused({result, {}});
    m_profile._profileName = result.response->ProfileName;
    m_isAnonymous = false;
    m_tracker._setIsLoggedInState(true);
    _loggedIn();
}

void Account::_logOff() {
    // This also clears the flag when the logoff takes place, so that the end of a later battle
    // doesn't log the player off again.
    m_mustLogOff = m_isInBattle;
    if (m_isInBattle) return;
    _loggingOff();
    m_services._logOff();
    m_profile._profileName = "player";
    m_isAnonymous = true;
    m_tracker._setIsLoggedInState(false);
    _loggedOff();
}

void Account::_setInBattle(bool inBattle) {
    m_isInBattle = inBattle;
    // m_isInBattle must be updated before this, because _logOff reads it to decide whether to
    // wait.
    if (m_mustLogOff) _logOff();
}

}  // namespace qor
