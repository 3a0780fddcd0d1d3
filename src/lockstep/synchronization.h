#pragma once

#include <functional>

#include "base/clock.h"
#include "base/signal.h"
#include "lockstep/operation.h"

namespace qor {

// Exchanges orders between the peers of a battle. The dispatcher reports the local player's orders, complete
// up to a given tick. Ticks that all players have reported are confirmed by `_incomingOperationsCallback`,
// with the orders of all players in the same sequence on every peer.
class ISynchronizationModule {
public:
    virtual ~ISynchronizationModule() = default;

    // Called by the dispatcher before all other functions.
    virtual void _setWorld(LogicalWorld& /*world*/) {}

    // Reports the player's orders up to and including `tick`, which must be higher than in the last report.
    // Returns false if the other peers can't be reached: the orders must then be sent again later.
    virtual bool _send(int tick, const Operations& operations) = 0;

    // Called after the world has run `tick`.
    virtual void _ticked(int /*tick*/) {}

    std::function<void(int tick, const Operations&)> _incomingOperationsCallback;

    // Another peer has sent what an unmodified game never sends. Its further messages are ignored.
    Signal<const std::string& /*how*/> _otherBrokeRules;
};

// For a battle against the computer: regularly confirms everything that was reported.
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

// Replays the orders of a recorded battle and ignores all others.
class RecordedSynchronizationModule : public ISynchronizationModule {
public:
    explicit RecordedSynchronizationModule(Operations recorded) : m_recorded(std::move(recorded)) {}

    bool _send(int tick, const Operations& operations) override;

private:
    Operations m_recorded;
};

}  // namespace qor
