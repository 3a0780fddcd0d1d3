/*
 * Provides a base for actions that the GUI follows by transaction id, with subclasses supplying
 * the work and updating the progress.
 */
#pragma once

#include <string>

#include "world/core/action.h"

namespace qor {

class IGuiNotifier;

class ActionAbstractGui : public IAction, public IGuiAction {
public:
    ActionAbstractGui(int tick, std::string transactionId, Owner& owner);

    const std::string& _getTransactionId() const override { return m_transactionId; }
    int _progress() const override { return m_progress; }
    // Stays in effect for subclasses without a status of their own, such as ActionPortalSend.
    Status _status() const override { return UNSET_STATUS; }

protected:
    void _setProgress(int percent);
    IGuiNotifier& notifier() const;
    LogicalWorld& world() const;

    Owner& m_owner;

private:
    std::string m_transactionId;
    int m_progress = 0;
};

}  // namespace qor
