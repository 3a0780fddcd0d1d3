#pragma once

#include <list>
#include <map>
#include <mutex>
#include <string>

#include "messages/stream.h"

namespace qor::server {

// The connections over which players ask. Those of one address have so many places, and so much room for
// answers that nobody reads. Where more is needed, those go that were silent longest, or that haven't read
// for longest. So nobody keeps his neighbours out by what he holds.
class Callers {
public:
    static constexpr const char* NOBODY = "";  // what is his takes no place

    // Of one connection.
    class Place {
    public:
        Place(Callers& callers, const Stream& stream, const std::string& owner);
        ~Place();
        Place(const Place&) = delete;

        // From now on the connection serves this address, for which so many bytes are under way. Throws
        // system_error when it had to go.
        void belongTo(const std::string& owner, size_t unread = 0);

    private:
        friend Callers;
        void leave();

        Callers& m_callers;
        Stream m_stream;
        std::string m_owner;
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
