#include "lockstep/dispatcher.h"

#include <climits>

#include "base/errors.h"
#include "base/log.h"

namespace qor {

static constexpr Logger logger("controller.Dispatcher");

Dispatcher::Dispatcher(LogicalWorld& world, ISynchronizationModule& module, Pace pace)
    : m_world(world), m_module(module), m_pace(pace), m_dispatcherTick(pace.safeOffset - 1) {
    registerOperationAliases();
    world._setDispatcher(this);
    module._setWorld(world);
    module._incomingOperationsCallback = [this](int tick, const Operations& operations) {
        _incomingOperationsCallback(tick, operations);
    };
}

Dispatcher::~Dispatcher() {
    m_world._setDispatcher(nullptr);
    m_module._incomingOperationsCallback = nullptr;
}

// Copies the order through the network format, so that all machines carry out exactly the same order.
void Dispatcher::_acceptOperation(const IOperation& operation) {
    m_sendOperationsBuffer.push_back(amf::deepCopy(operation));
}

void Dispatcher::_tick(int tick) {
    m_dispatcherTick = tick + m_pace.safeOffset;
    if (!m_disabled) {
        m_module._ticked(tick);
        _sendBuffer();
        m_isNoopDue = m_dispatcherTick - m_pace.noopInterval + 1 >= m_lastSentTick;
    }
    _rebuildOperationsForTick(tick + 1);
}

// Sends the orders again after a failure, because the other players may be waiting for them.
void Dispatcher::_frameWaited() {
    if (m_lastReportFailed && !m_disabled) _sendBuffer();
}

// If sending fails, the orders stay in the buffer, to be sent again for a later tick.
void Dispatcher::_sendBuffer() {
    if (m_sendOperationsBuffer.empty() && !m_isNoopDue) return;
    for (const auto& operation : m_sendOperationsBuffer) operation->tick = m_dispatcherTick + 1;
    const bool sent = m_module._send(m_dispatcherTick, m_sendOperationsBuffer);
    if (!sent && !m_lastReportFailed)
        logger.warn("the report for tick {0} could not be sent", m_dispatcherTick);
    m_lastReportFailed = !sent;
    if (!sent) return;
    m_lastSentTick = m_dispatcherTick;
    m_sendOperationsBuffer.clear();
}

void Dispatcher::_rebuildOperationsForTick(int tick) {
    for (size_t i = 0; i < m_incomingOperationsBuffer.size();) {
        const std::shared_ptr<IOperation> operation = m_incomingOperationsBuffer[i];
        if (operation->tick == tick) {
            m_incomingOperationsBuffer.erase(m_incomingOperationsBuffer.begin() + static_cast<ptrdiff_t>(i));
            if (auto action = operation->_decode(m_world)) m_world._addDispatcherAction(std::move(action));
            continue;
        }
        if (operation->tick < tick && !m_disabled)
            throw IllegalOperationError("rebuildTick = " + std::to_string(tick) + describeIncoming());
        ++i;
    }
}

void Dispatcher::_incomingOperationsCallback(int confirmed, const Operations& operations) {
    if (confirmed > m_dispatcherTick) {
        logger.fatal("sync error. buffer overrun dispatcher!tick > m_dispatcherTick, {0} > {1}", confirmed,
                     m_dispatcherTick);
        throw IllegalOperationError("sync error. buffer overrun dispatcher!");
    }
    for (const auto& operation : operations) {
        m_incomingOperationsBuffer.push_back(operation);
        if (operation->tick <= m_world._getStopTick() && !m_disabled)
            throw IllegalOperationError("eror operation tick = " + std::to_string(operation->tick) +
                                        describeIncoming());
    }
    m_world._setStopTick(confirmed);
    if (!operations.empty()) _confirmed(operations);
}

void Dispatcher::_disableSending() {
    m_disabled = true;
    m_world._setStopTick(INT_MAX);
}

void Dispatcher::_carryOutAlone(const IOperation& last) {
    if (m_disabled) return;
    const Operations orders{amf::deepCopy(last)};
    // The orders for tick `_getStopTick() + 1` may already have been passed to the world.
    orders[0]->tick = m_world._getStopTick() + 2;
    _disableSending();
    m_incomingOperationsBuffer.push_back(orders[0]);
    _confirmed(orders);
}

std::string Dispatcher::describeIncoming() const {
    std::string text = "; stopTick = " + std::to_string(m_world._getStopTick()) + "\n";
    for (const auto& operation : m_incomingOperationsBuffer)
        text += operation->_name() + " @ " + std::to_string(operation->tick) + "\n";
    return text;
}

}  // namespace qor
