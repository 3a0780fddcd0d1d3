#pragma once

#include <map>

#include "gui/avatar_sprite.h"
#include "online/services.h"

namespace qor {

// Downloads the avatars of players, each only once.
class AvatarCacheModel : public IAvatarCacheModel {
public:
    AvatarCacheModel(Network& network, WebServices& services) : m_network(network), m_services(services) {}

    Avatar& _getAvatar(const std::string& profileName) override;
    // Changes the player's own avatar. Other players see it after restarting their game.
    void _uploadAvatar(const std::string& profileName, std::shared_ptr<const BitmapData> picture);

private:
    Network& m_network;
    WebServices& m_services;
    std::map<std::string, Avatar> m_avatars;
};

}  // namespace qor
