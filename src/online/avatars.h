#pragma once

#include <map>

#include "gui/avatar_sprite.h"
#include "online/services.h"

namespace qor {

// The pictures of all players who were seen since the game started. Each is fetched once.
class AvatarCacheModel : public IAvatarCacheModel {
public:
    AvatarCacheModel(Network& network, WebServices& services) : m_network(network), m_services(services) {}

    Avatar& _getAvatar(const std::string& profileName) override;
    // The player's own new one: it is seen at once, here and by those who start their game later.
    void _uploadAvatar(const std::string& profileName, std::shared_ptr<const BitmapData> picture);

private:
    Network& m_network;
    WebServices& m_services;
    std::map<std::string, Avatar> m_avatars;
};

}  // namespace qor
