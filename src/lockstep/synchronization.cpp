#include "lockstep/synchronization.h"

#include "base/errors.h"

namespace qor {

bool LocalSynchronizationModule::_send(int tick, const Operations& operations) {
    if (tick <= m_bufferLastTick) throw ArgumentError("m_bufferLastTick >= tick");
    m_bufferLastTick = tick;
    m_buffer.insert(m_buffer.end(), operations.begin(), operations.end());
    return true;
}

void LocalSynchronizationModule::confirm() {
    if (m_timerLastSentTick == m_bufferLastTick || !_incomingOperationsCallback) return;
    m_timerLastSentTick = m_bufferLastTick;
    _incomingOperationsCallback(m_bufferLastTick, std::exchange(m_buffer, {}));
}

// The first call delivers all recorded orders. The dispatcher keeps each order until its tick.
bool RecordedSynchronizationModule::_send(int tick, const Operations& /*operations*/) {
    _incomingOperationsCallback(tick, std::exchange(m_recorded, {}));
    return true;
}

}  // namespace qor
