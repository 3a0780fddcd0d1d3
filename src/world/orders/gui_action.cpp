/*
 * Implements what GUI actions share: it rejects an empty transaction id, stores the progress, and
 * reaches the world and its notifier through the owner.
 */
#include "world/orders/gui_action.h"

#include "base/errors.h"
#include "base/texts.h"
#include "world/core/logical_world.h"
#include "world/core/owner.h"

namespace qor {

ActionAbstractGui::ActionAbstractGui(int tick, std::string transactionId, Owner& owner)
    : IAction(tick), m_owner(owner), m_transactionId(std::move(transactionId)) {
    if (_isNullOrEmpty(m_transactionId)) throw ArgumentError("transactionId is invalid");
}

void ActionAbstractGui::_setProgress(int percent) {
    // Repeated values end here, so _progressChanged runs only when the percentage differs.
    if (percent == m_progress) return;
    m_progress = percent;
    _progressChanged();
}

LogicalWorld& ActionAbstractGui::world() const { return m_owner._getLogicalWorld(); }
IGuiNotifier& ActionAbstractGui::notifier() const { return world()._getGuiNotifier(); }

}  // namespace qor
