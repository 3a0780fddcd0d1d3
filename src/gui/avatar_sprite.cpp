#include "gui/avatar_sprite.h"

namespace qor {

AvatarSprite::AvatarSprite(Avatar& avatar, int size) : m_avatar(avatar), m_size(size) {
    name = avatar._getProfileName();
    avatar._onBitmapDataChanged.add(*this, &AvatarSprite::refresh);
    refresh();
}

void AvatarSprite::refresh() {
    constexpr int DENSITY = 2;  // keeps the avatar sharp if the window is enlarged
    pixels = BitmapDataHelper::_scale(*m_avatar._getBitmapData(), m_size * DENSITY, m_size * DENSITY);
    scaleX = scaleY = 1.0 / DENSITY;
    smooth = true;
}

}  // namespace qor
