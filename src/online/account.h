#pragma once

#include "online/analytics_tracker.h"
#include "online/services.h"
#include "store/profile.h"

namespace qor {

// Who plays: nobody in particular, or somebody whom the server knows.
class Account : public Listener {
public:
    Account(WebServices& services, AnalyticsTracker& tracker, ProfileModel& profile, CookieModel& store);

    // Both log in, and end with `_loggedIn` or `_refused`. What was typed goes out as it is. A password is
    // kept nowhere.
    void _login(const std::string& name, const std::string& password);
    void _register(const std::string& name, const std::string& password, const std::string& email);
    void _logOff();
    bool _isAnonymous() const { return m_isAnonymous; }

    std::string _lastName() const;  // with which somebody logged in here; maybe empty

    // Nobody changes during a battle: who must log off, does it after its end.
    void _setInBattle(bool inBattle);

    struct Refusal : AnyAnswer {
        std::vector<std::string> reasons;  // see refusals.h
    };
    Signal<bool> _processing;  // the player waits for the server, or no more
    Signal<> _loggedIn, _loggedOff;
    Signal<> _loggingOff;  // the last moment in which the server listens to him
    Signal<const Refusal&> _refused;

private:
    void registered(const Answer<RegisterUserResponse>& answer);
    template <class Response>
    void answered(const Answer<Response>& answer);
    void identified(const Answer<GetCurrentPlayerResponse>& answer);

    WebServices& m_services;
    AnalyticsTracker& m_tracker;
    ProfileModel& m_profile;
    CookieModel& m_store;
    std::string m_typedName;
    bool m_isAnonymous = true, m_isInBattle = false, m_mustLogOff = false;
};

}  // namespace qor
