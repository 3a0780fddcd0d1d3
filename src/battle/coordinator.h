#pragma once

#include <array>

#include "base/signal.h"

namespace qor {

// Knows which panels of the battle's screen are open. When a panel opens, the others are closed, except for
// the chat and the panels after it: they neither close others nor are closed.
class GuiCoordinator {
public:
    // _closeAll() closes the panels in this order.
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

    // A panel must call these whenever it opens or closes.
    void _opened(Panel panel) { set(panel, true); }
    void _closed(Panel panel) { set(panel, false); }
    bool _isOpened(Panel panel) const { return m_opened[panel]; }

    // Hides all panels until one of them opens.
    void _hide(bool hidden);
    bool _areHidden() const { return m_hidden; }

    // Closes all panels before the chat, except for `but`. Returns false if none of them was open.
    bool _closeAll(Panel but = INSTANT_MESSENGER);

    Signal<Panel> _askedClose;  // asks this panel to close
    Signal<Panel, bool /*open*/> _panelChanged;
    Signal<bool> _hiddenChanged;

private:
    void set(Panel panel, bool opened);

    std::array<bool, COUNT> m_opened{};
    bool m_hidden = false;
};

}  // namespace qor
