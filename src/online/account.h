#pragma once

#include "online/analytics_tracker.h"
#include "online/services.h"
#include "store/profile.h"

namespace qor {

class Account : public Listener {
public:
    Account(WebServices& services, AnalyticsTracker& tracker, ProfileModel& profile, CookieModel& store);

    // `_login` and `_register` report their result by emitting `_loggedIn` or `_refused`.
    void _login(const std::string& name, const std::string& password);
    void _register(const std::string& name, const std::string& password, const std::string& email);
    void _logOff();
    bool _isAnonymous() const { return m_isAnonymous; }  // not logged in

    std::string _lastName() const;  // the name of the last login on this computer, or empty

    // Call when a battle begins or ends. A player whose session ends during a battle is logged off after it.
    void _setInBattle(bool inBattle);

    struct Refusal : RequestResult {
        std::vector<std::string> reasons;  // texts from messages/refusals.h
    };
    Signal<bool> _processing;  // true when a request is sent, false when its result arrives
    Signal<> _loggedIn, _loggedOff;
    Signal<> _loggingOff;  // emitted before the logoff, while requests still succeed
    Signal<const Refusal&> _refused;

private:
    void registrationFinished(const ServiceResult<RegisterUserResponse>& result);
    template <class Response>
    void loginFinished(const ServiceResult<Response>& result);
    void playerReceived(const ServiceResult<GetCurrentPlayerResponse>& result);

    WebServices& m_services;
    AnalyticsTracker& m_tracker;
    ProfileModel& m_profile;
    CookieModel& m_store;
    std::string m_enteredName;
    bool m_isAnonymous = true, m_isInBattle = false, m_mustLogOff = false;
};

}  // namespace qor
