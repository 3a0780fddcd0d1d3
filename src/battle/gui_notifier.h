#pragma once

#include "base/signal.h"
#include "world/core/gui_notifier.h"

namespace qor {

// Emits the events of a battle as signals. Exceptions that a listener throws don't reach the simulation.
class GuiNotifier : public IGuiNotifier {
public:
    // Ignores messages and unlocked items for other players.
    explicit GuiNotifier(std::string localPlayer) : m_localPlayer(std::move(localPlayer)) {}

    // Emitted for orders of either player. Listeners may keep the pointer to read the order's state later.
    SafeSignal<const std::shared_ptr<IGuiAction>&> _guiNotifActionFirstRound, _guiNotifActionFinished,
        _guiNotifActionPaused, _guiNotifActionResumed, _guiNotifActionCanceled;

    SafeSignal<Entity&> _guiNotifTowerHit;
    // Emitted when a tower's range has changed, and when a tower was built or removed.
    SafeSignal<Entity&> _guiNotifContinualRangeChanged;
    SafeSignal<const GridTileDefinition&> _guiNotifMapDefChanged;  // a building was added or removed
    SafeSignal<const std::string& /*factory name*/> _guiNotifActionUnlockItem;
    SafeSignal<Player&> _guiNotifPlayerLost;  // emitted again at each later hit on this player's base
    SafeSignal<const AnonymousAnnouncement&> _guiNotifObjectForSignal;
    SafeSignal<const std::string& /*player*/, const UserNotificationSettings&> _guiNotifActionNotifUser;
    // A message for the player.
    SafeSignal<const std::string&> _guiCoordAskedWriteToConsole;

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
