#pragma once

#include "display/bitmap.h"
#include "display/bitmap_helper.h"

namespace qor {

// Returns the avatars of players: the default picture until the server has sent the real one.
class IAvatarCacheModel {
public:
    virtual ~IAvatarCacheModel() = default;
    virtual Avatar& _getAvatar(const std::string& profileName) = 0;
};

// Updates itself when the avatar changes. `size` is the width and height in pixels.
class AvatarSprite : public Bitmap {
public:
    AvatarSprite(Avatar& avatar, int size);

private:
    void refresh();

    const Avatar& m_avatar;
    const int m_size;
};

}  // namespace qor
