#pragma once

#include <array>

#include "base/signal.h"

namespace qor {

// Knows which panels of the battle's screen are open, so that they don't pile up: one that opens makes the
// others close. From the chat on they mind nobody.
class GuiCoordinator {
public:
    // In the order in which they are asked to close.
    enum Panel {
        UPGRADE_CENTER,
        PORTAL_CONTAINER,
        INFOBOX,
        UNITS,
        TOWERS,
        INSTANT_MESSENGER,
        LESSON,
        OPTIONS,
        COUNT
    };

    // The panels say so themselves, whatever opened or closed them.
    void _opened(Panel panel) { set(panel, true); }
    void _closed(Panel panel) { set(panel, false); }
    bool _isOpened(Panel panel) const { return m_opened[panel]; }

    // All together, until the next one opens.
    void _hide(bool hidden);
    bool _areHidden() const { return m_hidden; }

    // Whether any was open. Those that mind nobody stay in any case.
    bool _closeAll(Panel but = INSTANT_MESSENGER);

    Signal<Panel> _askedClose;  // all hear it; the one that is meant closes
    Signal<Panel, bool /*open*/> _panelChanged;
    Signal<bool> _hiddenChanged;

private:
    void set(Panel panel, bool opened);

    std::array<bool, COUNT> m_opened{};
    bool m_hidden = false;
};

}  // namespace qor
