#pragma once

#include <functional>

#include "gui/button.h"

namespace qor {

// A question over the whole screen, which must be answered first. Either answer takes it away.
class AlertPopup : public Container {
public:
    AlertPopup(std::string_view title, std::string_view consequence, std::function<void()> accepted);
};

}  // namespace qor
