/*
 * Passes an incoming message to the listeners of its method name.
 */
#include "lockstep/room.h"

#include "base/log.h"

namespace qor {
namespace {

constexpr Logger logger("lockstep.IRoomProxy");

}  // namespace

void IRoomProxy::_messageReceived(const std::string& sender, const std::string& method,
                                  const amf::Bytes& payload) {
    // `find` adds no entry for an unknown name, while the operator[] in _messages would.
    const auto waiting = m_messages.find(method);
    if (waiting == m_messages.end() || waiting->second.empty())
        logger.warn("no listener for {0}, sent by {1}", method, sender);
    else
        waiting->second(sender, method, payload);
}

}  // namespace qor
