#pragma once

#include <list>
#include <map>
#include <mutex>
#include <string>

#include "messages/stream.h"

namespace qor::server {

// The connections that ask, and wait for answers. Those of one address have so many places, and so much room
// for answers that they don't read; then the one that was silent longest goes. So nobody can keep out the
// others of his address by what he holds.
class Callers {
public:
    // As long as this lives, the connection may have to go.
    class Place {
    public:
        Place(Callers& callers, const std::string& address, const Stream& stream);
        ~Place();
        Place(const Place&) = delete;

        // He has said something, or is told so many bytes. Throws system_error when he had to go.
        void isUsed(size_t unread = 0);

    private:
        friend Callers;
        Callers& m_callers;
        const std::string m_address;
        Stream m_stream;
        size_t m_unread = 0;
        bool m_isLost = false;
    };

private:
    using Places = std::list<Place*>;  // the one that was silent longest first
    static void makeRoom(Places& places);

    std::mutex m_mutex;
    std::map<std::string, Places> m_places;  // of each address
};

}  // namespace qor::server
