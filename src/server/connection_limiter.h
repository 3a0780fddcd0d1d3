#pragma once

#include <list>
#include <map>
#include <mutex>
#include <string>

#include "messages/stream.h"

namespace qor::server {

// Limits the connections and the unread response data of each client address. Beyond a limit, the connections
// that have been idle for longest are closed, so that one client can't lock out others behind the same
// address.
class ConnectionLimiter {
public:
    static constexpr const char* UNLIMITED = "";  // an address whose connections aren't limited

    // While a slot exists, its connection counts towards the limits of the client's address.
    class Slot {
    public:
        Slot(ConnectionLimiter& limiter, const Stream& stream, const std::string& address);
        ~Slot();
        Slot(const Slot&) = delete;

        // Counts the connection and `unreadBytes` towards the limits of this address. Throws system_error if
        // the limiter has closed the connection.
        void assignTo(const std::string& address, size_t unreadBytes = 0);

    private:
        friend ConnectionLimiter;
        void remove();

        ConnectionLimiter& m_limiter;
        Stream m_stream;
        std::string m_address;
        size_t m_unreadBytes = 0;
        bool m_isClosed = false;
    };

private:
    using Slots = std::list<Slot*>;  // sorted by idle time, the longest first
    static void closeExcess(Slots& slots);

    std::mutex m_mutex;
    std::map<std::string, Slots> m_slots;  // key: client address
};

}  // namespace qor::server
