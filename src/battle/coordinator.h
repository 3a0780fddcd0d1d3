#pragma once

#include <array>

#include "base/signal.h"

namespace qor {

// Knows which panels of the battle's screen are open, so that they don't pile up: one that opens makes the
// others close. The route editor and the portals' menu stay open together; the chat minds nobody.
class GuiCoordinator {
public:
    // In the order in which they are asked to close.
    enum Panel { UPGRADE_CENTER, CHECKPOINTS, PORTAL_CONTAINER, INFOBOX, UNITS, TOWERS, INSTANT_MESSENGER };

    // The panels say so themselves, whatever opened or closed them.
    void _opened(Panel panel) { set(panel, true); }
    void _closed(Panel panel) { set(panel, false); }
    bool _isOpened(Panel panel) const { return m_opened[panel]; }

    void _closeAll();  // but for the chat

    Signal<Panel> _askedClose;  // all hear it; the one that is meant closes
    Signal<Panel, bool /*open*/> _panelChanged;

private:
    void set(Panel panel, bool opened);
    void ask(Panel panel) const;

    std::array<bool, INSTANT_MESSENGER + 1> m_opened{};
};

}  // namespace qor
