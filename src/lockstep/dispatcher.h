#pragma once

#include "lockstep/synchronization.h"
#include "world/core/logical_world.h"

namespace qor {

// Stands between the player's orders, the other peers and the battle's world. An order takes effect some
// ticks after it was given, at the same one for everybody; the world never runs ahead of what all have agreed
// on.
class Dispatcher : public IDispatcher {
public:
    struct Pace {
        int safeOffset;    // ticks from the present one to the one that is being reported
        int noopInterval;  // ticks after which a silent player reports that he has nothing to say
    };
    static constexpr Pace SINGLEPLAYER{4, 2};
    static constexpr Pace MULTIPLAYER{20, 5};

    Dispatcher(LogicalWorld& world, ISynchronizationModule& module, Pace pace);
    ~Dispatcher() override;

    void _acceptOperation(const IOperation& operation);
    void _tick(int tick) override;
    void _frameWaited() override;
    // The battle is decided: the world runs on alone, and nothing more is said.
    void _disableSending();
    void _carryOutAlone(const IOperation& last);

    Signal<const Operations&> _confirmed;  // orders of all sides, as they will be carried out

private:
    void _incomingOperationsCallback(int confirmed, const Operations& operations);
    void _sendBuffer();
    void _rebuildOperationsForTick(int tick);
    std::string incoming() const;

    LogicalWorld& m_world;
    ISynchronizationModule& m_module;
    Pace m_pace;
    int m_dispatcherTick;
    int m_lastSentTick = 0;
    bool m_sendsNoop = false;
    bool m_unsent = false;  // the last report couldn't be sent
    bool m_disabled = false;
    Operations m_sendOperationsBuffer;
    Operations m_incomingOperationsBuffer;
};

}  // namespace qor
