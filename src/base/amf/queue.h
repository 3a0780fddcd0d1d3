#pragma once

#include <deque>

#include "base/amf/record.h"

namespace qor {

// A FIFO queue that can be stored as a record.
class Queue : public amf::Record {
public:
    void _offer(amf::Value element) { m_queue.push_back(std::move(element)); }
    amf::Value _peek() const { return m_queue.empty() ? amf::Value() : m_queue.front(); }
    amf::Value _poll();    // removes and returns the first element; null if the queue is empty
    amf::Value _remove();  // like _poll(), but throws IllegalOperationError if the queue is empty
    void _removeItem(const amf::Value& element);  // removes the first equal element
    int length() const { return static_cast<int>(m_queue.size()); }

    void write(amf::Output& out) const override;
    void read(amf::Input& in) override;

private:
    std::deque<amf::Value> m_queue;
};

}  // namespace qor
