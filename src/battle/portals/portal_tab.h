#pragma once

#include "display/text_field.h"
#include "gui/button.h"

namespace qor {

inline std::string portalLetter(int portal) { return std::string(1, static_cast<char>('A' + portal)); }

// Chooses a portal, whose letter it bears.
class PortalTab : public Button {
public:
    explicit PortalTab(int portal);
    void show(bool chosen, bool ready);  // ready: units wait there

private:
    TextField m_letter;
};

}  // namespace qor
