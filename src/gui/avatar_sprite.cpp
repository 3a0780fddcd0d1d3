#include "gui/avatar_sprite.h"

namespace qor {

AvatarSprite::AvatarSprite(Avatar& avatar, int size) : m_avatar(avatar), m_size(size) {
    name = avatar._getProfileName();
    avatar._onBitmapDataChanged.add(*this, &AvatarSprite::refresh);
    refresh();
}

void AvatarSprite::refresh() {
    constexpr int FINE = 2;  // for windows that enlarge it
    pixels = BitmapDataHelper::_scale(*m_avatar._getBitmapData(), m_size * FINE, m_size * FINE);
    scaleX = scaleY = 1.0 / FINE;
    smooth = true;
}

}  // namespace qor
