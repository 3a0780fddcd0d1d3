#pragma once

#include <functional>

#include "base/clock.h"
#include "base/signal.h"
#include "lockstep/operation.h"

namespace qor {

// Carries orders between the peers of a battle. The dispatcher reports up to which tick the local player has
// said everything; back come the ticks for which all players have, with their orders, in one sequence for all
// peers.
class ISynchronizationModule {
public:
    virtual ~ISynchronizationModule() = default;

    // The dispatcher hands over the battle in which the orders will be carried out.
    virtual void _setWorld(LogicalWorld& /*world*/) {}

    // The player's orders up to and including the tick; none: nothing new. Ticks only grow. False when the
    // other peers can't be reached now: the same must be sent again later.
    virtual bool _send(int tick, const Operations& operations) = 0;

    // The world has run that tick.
    virtual void _ticked(int /*tick*/) {}

    std::function<void(int tick, const Operations&)> _incomingOperationsCallback;

    // Another peer has said what can't be: nothing of his counts any more.
    Signal<const std::string& /*how*/> _otherBrokeRules;
};

// A battle against the computer: confirms by itself all that was reported.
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

// A battle that is seen again: its orders come back, each at its tick, and nobody gives others.
class RecordedSynchronizationModule : public ISynchronizationModule {
public:
    explicit RecordedSynchronizationModule(Operations recorded) : m_recorded(std::move(recorded)) {}

    bool _send(int tick, const Operations& operations) override;

private:
    Operations m_recorded;
};

}  // namespace qor
