#pragma once

#include <list>
#include <map>
#include <mutex>
#include <string>

#include "messages/stream.h"

namespace qor::server {

// Limits the connections of each client address, and the response data that it hasn't read yet. Beyond a
// limit, the connections that have been idle for longest are closed. So one client can't lock out others
// behind the same address.
class ConnectionLimiter {
public:
    static constexpr const char* UNLIMITED = "";  // connections without an address aren't limited

    // The entry of one connection.
    class Slot {
    public:
        Slot(ConnectionLimiter& limiter, const Stream& stream, const std::string& address);
        ~Slot();
        Slot(const Slot&) = delete;

        // Counts the connection for this address from now on, with the size of the response that is being
        // sent. Throws system_error if the limiter has closed the connection.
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
    using Slots = std::list<Slot*>;  // the longest idle one first
    static void closeExcess(Slots& slots);

    std::mutex m_mutex;
    std::map<std::string, Slots> m_slots;  // by address
};

}  // namespace qor::server
