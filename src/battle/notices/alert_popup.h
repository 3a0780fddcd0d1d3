#pragma once

#include <functional>

#include "gui/button.h"

namespace qor {

// A question with the buttons "Accept" and "Cancel", which both close it.
class AlertPopup : public Container {
public:
    AlertPopup(std::string_view title, std::string_view consequence, std::function<void()> accepted);
};

}  // namespace qor
