#pragma once

#include "online/services.h"
#include "store/profile.h"

namespace qor {

// Who plays: nobody in particular, or somebody whom the server knows.
class Account : public Listener {
public:
    Account(WebServices& services, ProfileModel& profile);

    // Both log in, and end with `_loggedIn` or `_refused`. What was typed goes out as it is and is kept
    // nowhere.
    void _login(const std::string& name, const std::string& password);
    void _register(const std::string& name, const std::string& password, const std::string& email);
    void _logOff();
    bool _isAnonymous() const { return m_isAnonymous; }

    struct Refusal {
        End end;
        std::vector<std::string> reasons;  // as the server names them: "NotActivated", "DuplicateEmail"
        std::string fault;                 // "invalid username/password"
    };
    Signal<> _loggedIn, _loggedOff;
    Signal<const Refusal&> _refused;

private:
    template <class Response>
    void answered(const Answer<Response>& answer);
    void identified(const Answer<GetCurrentPlayerResponse>& answer);

    WebServices& m_services;
    ProfileModel& m_profile;
    bool m_isAnonymous = true;
};

}  // namespace qor
