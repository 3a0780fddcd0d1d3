#include "gui/avatar_sprite.h"

namespace qor {

AvatarSprite::AvatarSprite(Avatar& avatar, int size) : m_avatar(avatar), m_size(size) {
    name = avatar._getProfileName();
    avatar._onBitmapDataChanged.add(*this, &AvatarSprite::refresh);
    refresh();
}

void AvatarSprite::refresh() {
    pixels = BitmapDataHelper::_scale(*m_avatar._getBitmapData(), m_size, m_size);
}

}  // namespace qor
