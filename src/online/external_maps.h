#pragma once

#include <string>

namespace qor {

// Replaces the maps of multiplayer games by those of a list on a web server. `list` is its URL, such as
// "https://example.org/maps.xml". It may end with "#" and the fingerprint of a self-signed certificate. The
// map files must be in the list's folder or below it. Blocks until all files are loaded. Throws DataError if
// the list or a map is invalid.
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
// A map needs at least 37 columns and 16 rows to fill every screen. Graphics to the left of its grid or above
// it aren't shown. A map with the id of one of the game's own maps also replaces it in single-player levels.
// Ids from 100 on are free.
void loadExternalMaps(const std::string& list);

// The URL of the map list, set by `cmake -DQOR_MAPS=https://...`. If it is empty, the game's own maps are
// used.
extern const char* const DEFAULT_MAP_LIST;

}  // namespace qor
