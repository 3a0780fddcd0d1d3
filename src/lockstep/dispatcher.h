#pragma once

#include "lockstep/synchronization.h"
#include "world/core/logical_world.h"

namespace qor {

// Sends the local player's orders to the other peers and passes the confirmed orders of all players to the
// world. An order takes effect some ticks after it was given, at the same tick on every peer.
class Dispatcher : public IDispatcher {
public:
    struct Pace {
        int safeOffset;    // ticks between sending an order and its effect
        int noopInterval;  // after this many ticks without orders, an empty message is sent
    };
    static constexpr Pace SINGLEPLAYER{4, 2};
    static constexpr Pace MULTIPLAYER{20, 5};

    Dispatcher(LogicalWorld& world, ISynchronizationModule& module, Pace pace);
    ~Dispatcher() override;

    void _acceptOperation(const IOperation& operation);
    void _tick(int tick) override;
    void _frameWaited() override;
    // Call once the battle is decided. The world then runs on without waiting for other players.
    void _disableSending();
    // Disables sending and carries out one last order on this machine only. Does nothing if already disabled.
    void _carryOutAlone(const IOperation& last);

    Signal<const Operations&> _confirmed;  // newly confirmed orders of all players

private:
    void _incomingOperationsCallback(int confirmed, const Operations& operations);
    void _sendBuffer();
    void _rebuildOperationsForTick(int tick);
    std::string describeIncoming() const;

    LogicalWorld& m_world;
    ISynchronizationModule& m_module;
    Pace m_pace;
    int m_dispatcherTick;
    int m_lastSentTick = 0;
    bool m_isNoopDue = false;
    bool m_lastReportFailed = false;
    bool m_disabled = false;
    Operations m_sendOperationsBuffer;
    Operations m_incomingOperationsBuffer;
};

}  // namespace qor
