#include "messages/line.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

namespace qor {

void keepTrying(int socket) {
    // The first is known since Linux 6.15; the second helps where little is under way.
    constexpr int LONGEST_PAUSE = 44, EVEN_PAUSES = TCP_THIN_LINEAR_TIMEOUTS;
    const int milliseconds = 1000, yes = 1;
    setsockopt(socket, IPPROTO_TCP, LONGEST_PAUSE, &milliseconds, sizeof milliseconds);
    setsockopt(socket, IPPROTO_TCP, EVEN_PAUSES, &yes, sizeof yes);
}

}  // namespace qor
