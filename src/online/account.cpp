#include "online/account.h"

namespace qor {

Account::Account(WebServices& services, ProfileModel& profile) : m_services(services), m_profile(profile) {
    services._clientNotAuthenticated.add(*this, &Account::_logOff);
}

void Account::_login(const std::string& name, const std::string& password) {
    LoginRequest request;
    request.Username = name;
    request.Password = password;
    m_services._invoke(LOGIN, std::move(request), *this, &Account::answered<LoginResponse>);
}

void Account::_register(const std::string& name, const std::string& password, const std::string& email) {
    RegisterUserRequest request;
    request.UserName = name;
    request.Password = password;
    request.Email = email;
    m_services._invoke(REGISTER_USER, std::move(request), *this, &Account::answered<RegisterUserResponse>);
}

template <class Response>
void Account::answered(const Answer<Response>& answer) {
    if (answer.end == End::done)
        m_services._invoke(GET_CURRENT_PLAYER, {}, *this, &Account::identified);
    else
        _refused({answer.end, answer.response ? answer.response->ErrorList : std::vector<std::string>(),
                  answer.fault});
}

void Account::identified(const Answer<GetCurrentPlayerResponse>& answer) {
    if (answer.end != End::done) return _refused({answer.end, {}, answer.fault});
    m_profile._profileName = answer.response->ProfileName;
    m_isAnonymous = false;
    _loggedIn();
}

void Account::_logOff() {
    m_services._logOff();
    m_profile._profileName = "player";
    m_isAnonymous = true;
    _loggedOff();
}

}  // namespace qor
