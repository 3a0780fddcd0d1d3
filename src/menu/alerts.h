#pragma once

#include "display/container.h"
#include "gui/alerts.h"

namespace qor {

// A message with an "Ok" button that closes it.
class AlertPopUpInformation : public Container {
public:
    AlertPopUpInformation(const std::string& title, const std::string& text);
};

// Shows all messages that the player hasn't closed yet, the latest on top.
class AlertPopupView : public Container, public IAlerts {
public:
    void _showPopUpMessage(const std::string& title, const std::string& text) override;
    bool _closeLatest();  // returns false if there is no message
};

}  // namespace qor
