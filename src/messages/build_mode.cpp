/*
 * Picks the server paths at compile time: the macro QOR_MODE expands to a member name of the local
 * struct, so an unknown mode doesn't compile.
 */
#include "messages/build_mode.h"

#include "messages/remoting.h"
#include "messages/room.h"

namespace qor {

const BuildMode& buildMode() {
    static const struct {
        // DEVELOP copies LOCAL_DEBUG and must therefore be declared after it.
        BuildMode LOCAL_DEBUG{"/fluorine/Gateway.aspx", "/lobby4-dev/room/", "/avatars/"},
            DEVELOP = LOCAL_DEBUG, STAGING{GATEWAY_PATH, ROOMS_PATH, "/avatars-staging/"},
            PRODUCTION{GATEWAY_PATH, ROOMS_PATH, AVATARS_PATH},
            TESTING{"/fluorine-test/Gateway.aspx", "/lobby4-dev/room/", "/avatars-test/"};
    } modes;
    return modes.QOR_MODE;
}

}  // namespace qor
