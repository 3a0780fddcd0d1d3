#pragma once

#include <string>

namespace qor {

// Shows messages above everything else until the player closes them.
class IAlerts {
public:
    virtual ~IAlerts() = default;
    virtual void _showPopUpMessage(const std::string& title, const std::string& text) = 0;
};

}  // namespace qor
