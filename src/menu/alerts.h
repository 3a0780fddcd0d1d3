#pragma once

#include "display/container.h"
#include "gui/alerts.h"

namespace qor {

// A message over a dimmed screen. "Ok" takes it away.
class AlertPopUpInformation : public Container {
public:
    AlertPopUpInformation(const std::string& title, const std::string& text);
};

// All messages that the player hasn't read yet, the latest on top.
class AlertPopupView : public Container, public IAlerts {
public:
    void _showPopUpMessage(const std::string& title, const std::string& text) override;
    bool _closeLatest();  // false: there is none
};

}  // namespace qor
