#pragma once

#include "display/text_field.h"
#include "gui/button.h"

namespace qor {

inline std::string portalLetter(int portal) { return std::string(1, static_cast<char>('A' + portal)); }

// The tab that selects a portal in the menu.
class PortalTab : public Button {
public:
    explicit PortalTab(int portal);
    void show(bool isSelected, bool isReady);  // `isReady`: units are waiting at the portal

private:
    TextField m_letter;
};

}  // namespace qor
