/*
 * Filters two kinds of events by player name before emitting them; a console message with an empty
 * reader is for everyone.
 */
#include "battle/gui_notifier.h"

#include "world/core/owner.h"

namespace qor {

void GuiNotifier::_writeToConsole(const std::string& text, const std::string& reader) {
    if (reader.empty() || reader == m_localPlayer) _guiCoordAskedWriteToConsole(text);
}

void GuiNotifier::_unlockControlPanelItem(const std::string& factoryName, Owner& owner) {
    if (owner._getName() == m_localPlayer) _guiNotifActionUnlockItem(factoryName);
}

}  // namespace qor
