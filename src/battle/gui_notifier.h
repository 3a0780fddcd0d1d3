#pragma once

#include "base/signal.h"
#include "world/core/gui_notifier.h"

namespace qor {

// Emits the events of a battle as signals, immediately and in order. An exception that a listener throws
// doesn't reach the simulation.
class GuiNotifier : public IGuiNotifier {
public:
    // Messages and unlocked items of other players are left out.
    explicit GuiNotifier(std::string localPlayer) : m_localPlayer(std::move(localPlayer)) {}

    // The orders of both players. Listeners may keep the pointer to see the order's later state.
    SafeSignal<const std::shared_ptr<IGuiAction>&> _guiNotifActionFirstRound, _guiNotifActionFinished,
        _guiNotifActionPaused, _guiNotifActionResumed, _guiNotifActionCanceled;

    SafeSignal<Entity&> _guiNotifTowerHit;
    SafeSignal<Entity&> _guiNotifContinualRangeChanged;            // also when a tower is built or removed
    SafeSignal<const GridTileDefinition&> _guiNotifMapDefChanged;  // a building was added or removed
    SafeSignal<const std::string& /*factory name*/> _guiNotifActionUnlockItem;
    SafeSignal<Player&> _guiNotifPlayerLost;  // emitted again if the player loses more lives
    SafeSignal<const AnonymousAnnouncement&> _guiNotifObjectForSignal;
    SafeSignal<const std::string& /*player*/, const UserNotificationSettings&> _guiNotifActionNotifUser;
    // Shows a message to the player. Panels may emit it, too.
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
