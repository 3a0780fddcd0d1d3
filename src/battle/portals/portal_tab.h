#pragma once

#include "display/text_field.h"
#include "gui/button.h"

namespace qor {

// Chooses a portal, whose letter it bears.
class PortalTab : public Button {
public:
    PortalTab(int portal, std::function<void()> onClick);
    void show(bool chosen, bool ready);  // ready: units wait there

private:
    TextField m_letter;
};

}  // namespace qor
