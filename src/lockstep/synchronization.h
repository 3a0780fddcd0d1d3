#pragma once

#include <functional>

#include "base/clock.h"
#include "base/signal.h"
#include "lockstep/operation.h"

namespace qor {

// Exchanges orders between the peers of a battle. Once the orders of all players for a tick are known,
// `_incomingOperationsCallback` gets them, in the same sequence on every peer.
class ISynchronizationModule {
public:
    virtual ~ISynchronizationModule() = default;

    // Called by the dispatcher before all other functions.
    virtual void _setWorld(LogicalWorld& /*world*/) {}

    // Sends the player's orders for all ticks up to and including `tick`, which must be higher than in the
    // last successful call. Returns false if the orders must be sent again later.
    virtual bool _send(int tick, const Operations& operations) = 0;

    // Called after the world has run `tick`.
    virtual void _ticked(int /*tick*/) {}

    std::function<void(int tick, const Operations&)> _incomingOperationsCallback;

    // Emitted when a peer has sent something that an unmodified game never sends.
    Signal<const std::string& /*how*/> _otherBrokeRules;
};

// For battles against the computer: confirms the player's orders at regular intervals.
class LocalSynchronizationModule : public ISynchronizationModule, public Listener {
public:
    explicit LocalSynchronizationModule(Timers& timers) {
        timers.interval(*this, 50, [this] { confirm(); });
    }

    bool _send(int tick, const Operations& operations) override;

private:
    void confirm();

    int m_bufferLastTick = -1;
    int m_timerLastSentTick = -1;
    Operations m_buffer;
};

// Replays the orders of a recorded battle, and ignores new orders.
class RecordedSynchronizationModule : public ISynchronizationModule {
public:
    explicit RecordedSynchronizationModule(Operations recorded) : m_recorded(std::move(recorded)) {}

    bool _send(int tick, const Operations& operations) override;

private:
    Operations m_recorded;
};

}  // namespace qor
