/*
 * Removes elements from a FIFO queue of AMF values, and stores the queue as an int32 count
 * followed by its elements.
 */
#include "base/amf/queue.h"

#include <algorithm>

namespace qor {

amf::Value Queue::_poll() {
    amf::Value first = _peek();
    if (!m_queue.empty()) m_queue.pop_front();
    return first;
}

amf::Value Queue::_remove() {
    amf::Value first = _poll();
    if (first.isNull()) throw IllegalOperationError("No such element.");
    return first;
}

void Queue::_removeItem(const amf::Value& element) {
    // Objects are equal only if they are the same object, so a copy with the same content isn't
    // found.
    const auto found = std::find(m_queue.begin(), m_queue.end(), element);
    if (found != m_queue.end()) m_queue.erase(found);
}

void Queue::write(amf::Output& out) const {
    out.writeInt(length());
    for (const amf::Value& element : m_queue) out.writeValue(element);
}

void Queue::read(amf::Input& in) {
    // The whole list is read first. If that throws, the queue keeps its old elements.
    const auto elements = in.readList([&] { return in.readValue(); });
    m_queue.assign(elements.begin(), elements.end());
}

}  // namespace qor
