#pragma once

namespace qor {

// For both ends of a player's connection: what got lost is sent again every second, so that a line that was
// cut goes on soon after.
void keepTrying(int socket);

}  // namespace qor
