#pragma once

#include <array>

#include "base/signal.h"

namespace qor {

// Keeps track of which panels are open during a battle.
class GuiCoordinator {
public:
    enum Panel {
        // Opening one of these panels closes the others.
        UPGRADE_CENTER,
        PORTAL_CONTAINER,
        INFOBOX,
        UNITS,
        TOWERS,
        // These panels can be open together with any other panel:
        INSTANT_MESSENGER,
        LESSON,
        OPTIONS,
        COUNT
    };

    // Each panel must call these functions when it opens and closes.
    void _opened(Panel panel) { set(panel, true); }
    void _closed(Panel panel) { set(panel, false); }
    bool _isOpened(Panel panel) const { return m_opened[panel]; }

    // Hidden panels also reappear when one of them opens.
    void _hide(bool hidden);
    bool _areHidden() const { return m_hidden; }

    // Closes all panels except `but`, the chat, the tutorial and the options menu. Returns whether it has
    // closed any.
    bool _closeAll(Panel but = INSTANT_MESSENGER);

    Signal<Panel> _askedClose;  // tells the given panel to close
    Signal<Panel, bool /*open*/> _panelChanged;
    Signal<bool> _hiddenChanged;

private:
    void set(Panel panel, bool opened);

    std::array<bool, COUNT> m_opened{};
    bool m_hidden = false;
};

}  // namespace qor
