#pragma once

#include "display/bitmap.h"
#include "display/bitmap_helper.h"

namespace qor {

// Knows every player's picture. Whose hasn't come yet has the default one.
class IAvatarCacheModel {
public:
    virtual ~IAvatarCacheModel() = default;
    virtual Avatar& _getAvatar(const std::string& profileName) = 0;
};

// A player's picture, so many pixels wide and high. It changes with him.
class AvatarSprite : public Bitmap {
public:
    AvatarSprite(Avatar& avatar, int size);

private:
    void refresh();

    const Avatar& m_avatar;
    const int m_size;
};

}  // namespace qor
