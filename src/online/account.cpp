#include "online/account.h"

#include "store/cookies.h"

namespace qor {
namespace {

constexpr const char* LOGIN_USERNAME = "login_username";

}  // namespace

Account::Account(WebServices& services, AnalyticsTracker& tracker, ProfileModel& profile, CookieModel& store)
    : m_services(services), m_tracker(tracker), m_profile(profile), m_store(store) {
    services._clientNotAuthenticated.add(*this, &Account::_logOff);
}

void Account::_login(const std::string& name, const std::string& password) {
    LoginRequest request;
    request.Username = m_typedName = name;
    request.Password = password;
    _processing(true);
    m_services._invoke(LOGIN, std::move(request), *this, &Account::answered<LoginResponse>);
}

void Account::_register(const std::string& name, const std::string& password, const std::string& email) {
    RegisterUserRequest request;
    request.UserName = m_typedName = name;
    request.Password = password;
    request.Email = email;
    _processing(true);
    m_services._invoke(REGISTER_USER, std::move(request), *this, &Account::registered);
}

void Account::registered(const Answer<RegisterUserResponse>& answer) {
    if (answer.end == End::done) m_tracker._trackPageview("/menu/register/success");
    answered(answer);
}

std::string Account::_lastName() const { return m_store.getText(LOGIN_USERNAME); }

template <class Response>
void Account::answered(const Answer<Response>& answer) {
    _processing(false);
    if (answer.end != End::done)
        return _refused({answer, answer.response ? answer.response->ErrorList : std::vector<std::string>()});
    m_store.setCookie(LOGIN_USERNAME, m_typedName);
    m_services._invoke(GET_CURRENT_PLAYER, {}, *this, &Account::identified);
}

void Account::identified(const Answer<GetCurrentPlayerResponse>& answer) {
    if (answer.end != End::done) return _refused({answer, {}});
    m_profile._profileName = answer.response->ProfileName;
    m_isAnonymous = false;
    m_tracker._setIsLoggedInState(true);
    _loggedIn();
}

void Account::_logOff() {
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
    if (m_mustLogOff) _logOff();
}

}  // namespace qor
