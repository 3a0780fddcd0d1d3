#pragma once

#include <string>

namespace qor {

// For those who make maps: people meet on the maps of a list that lies on a web server, in place of the
// game's own. `list` is its address, such as "https://example.org/maps.xml", and may end like a game server's
// with the fingerprint of a certificate. Each map's file lies beside the list or below it. Waits for all of
// them; throws DataError where the list or one of its maps can't be used.
//
//     <maps>
//         <map>
//             <id>100</id>
//             <name>New Land</name>
//             <description>Nobody has been there.</description>
//             <mapDefUrl>new_land.mapDef</mapDefUrl>
//         </map>
//     </maps>
//
// A map fills every screen from 37 columns and 16 rows on. What lies to the left of its grid or above isn't
// shown. Levels are fought on the list's maps too, where these bear the ids of theirs: 100 and more are free.
void loadExternalMaps(const std::string& list);

// The list of this build, by `cmake -DQOR_MAPS=https://...`; empty: people meet on the game's own maps.
extern const char* const EXTERNAL_MAPS;

}  // namespace qor
