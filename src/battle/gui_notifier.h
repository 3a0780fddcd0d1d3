#pragma once

#include "base/signal.h"
#include "world/core/gui_notifier.h"

namespace qor {

// The battle's reports for as many listeners as want them, in the order in which they happen. They arrive
// within the tick; what a listener throws there never reaches it.
class GuiNotifier : public IGuiNotifier {
public:
    // Whose screen this is: what only concerns another player isn't reported.
    explicit GuiNotifier(std::string localPlayer) : m_localPlayer(std::move(localPlayer)) {}

    // Orders of both sides. Whoever keeps one can follow it beyond its end.
    SafeSignal<const std::shared_ptr<IGuiAction>&> _guiNotifActionFirstRound, _guiNotifActionFinished,
        _guiNotifActionPaused, _guiNotifActionResumed, _guiNotifActionCanceled;

    SafeSignal<Entity&> _guiNotifTowerHit;
    SafeSignal<Entity&> _guiNotifContinualRangeChanged;            // of a tower; also when it comes or goes
    SafeSignal<const GridTileDefinition&> _guiNotifMapDefChanged;  // something was built there, or is gone
    SafeSignal<const std::string& /*factory name*/> _guiNotifActionUnlockItem;
    SafeSignal<Player&> _guiNotifPlayerLost;  // again at every later loss
    SafeSignal<const AnonymousAnnouncement&> _guiNotifObjectForSignal;
    SafeSignal<const std::string& /*player*/, const UserNotificationSettings&> _guiNotifActionNotifUser;
    SafeSignal<const std::string&> _guiCoordAskedWriteToConsole;  // by the battle, or a panel

private:
    void _continualRangeChanged(Entity& tower) override { _guiNotifContinualRangeChanged(tower); }
    void _towerHit(Entity& tower) override { _guiNotifTowerHit(tower); }
    void _actionFirstRound(const std::shared_ptr<IGuiAction>& order) override {
        _guiNotifActionFirstRound(order);
    }
    void _actionFinished(const std::shared_ptr<IGuiAction>& order) override {
        _guiNotifActionFinished(order);
    }
    void _actionPaused(const std::shared_ptr<IGuiAction>& order) override { _guiNotifActionPaused(order); }
    void _actionResumed(const std::shared_ptr<IGuiAction>& order) override { _guiNotifActionResumed(order); }
    void _actionCancelled(const std::shared_ptr<IGuiAction>& order) override {
        _guiNotifActionCanceled(order);
    }
    void _mapDefChanged(const GridTileDefinition& tile) override { _guiNotifMapDefChanged(tile); }
    void _playerLost(Player& loser) override { _guiNotifPlayerLost(loser); }
    void _dispatchAnonymeSignalWithMessage(const AnonymousAnnouncement& announced) override {
        _guiNotifObjectForSignal(announced);
    }
    void _notifyPlayer(const std::string& player, const UserNotificationSettings& message) override {
        _guiNotifActionNotifUser(player, message);
    }
    void _writeToConsole(const std::string& text, const std::string& reader) override;
    void _unlockControlPanelItem(const std::string& factoryName, Owner& owner) override;

    const std::string m_localPlayer;
};

}  // namespace qor
