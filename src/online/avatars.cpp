/*
 * Keeps one Avatar per player name, which shows a default picture until a download or an upload
 * replaces it. Entries are never erased and std::map doesn't move them, so the references given to
 * callers and captured by downloads stay valid as long as the model exists.
 */
#include "online/avatars.h"

#include <algorithm>

#include "base/log.h"
#include "display/symbol.h"
#include "messages/build_mode.h"

namespace qor {
namespace {

constexpr Logger logger("online.AvatarCacheModel");

// Drawn on the first call and then shared. The pointer must stay the same, because _getAvatar
// compares it to see whether an avatar still has the default picture.
std::shared_ptr<const BitmapData> defaultPicture() {
    static const std::shared_ptr<const BitmapData> picture = [] {
        const Own<Clip> drawing = makeSymbol("DefaultAvatar_DefaultBitmap");
        constexpr int SCALE = 2;  // keeps the picture sharp in large windows
        auto pixels =
            std::make_shared<BitmapData>(int(drawing->width()) * SCALE, int(drawing->height()) * SCALE);
        pixels->draw(*drawing, Matrix::scaling(SCALE, SCALE));
        return pixels;
    }();
    return picture;
}

// Names can come from other players' games, so allow only characters that are safe in a URL.
bool isValidName(const std::string& text) {
    // An empty name or one such as "a/b" fails, and its avatar keeps the default picture.
    return !text.empty() && std::ranges::all_of(text, [](unsigned char c) { return std::isalnum(c); });
}

}  // namespace

Avatar& AvatarCacheModel::_getAvatar(const std::string& profileName) {
    // An existing entry is left as it is. Because only a new one starts a download, a failed
    // download isn't repeated.
    const auto [entry, isNew] = m_avatars.try_emplace(profileName, profileName, defaultPicture());
    Avatar& avatar = entry->second;
    if (!isNew || !isValidName(profileName)) return avatar;
    m_network.get(buildMode().avatars + profileName + ".jpg", [&avatar](int status, const amf::Bytes& jpeg) {
        // The player may have uploaded a new avatar during the download.
        const bool hasNewer = avatar._getBitmapData() != defaultPicture();
        if (status != 200 || hasNewer) return;
        try {
            // If the bytes can't be decoded, the default picture stays.
            avatar._setBitmapData(BitmapDataHelper::_fromByteArrayJPG(jpeg));
        } catch (const DataError& error) {
            logger.warn("{}: {}", avatar._getProfileName(), error.what());
        }
    });
    return avatar;
}

void AvatarCacheModel::_uploadAvatar(const std::string& profileName,
                                     std::shared_ptr<const BitmapData> picture) {
    SaveAvatarRequest request;
    request.Avatar = std::make_shared<amf::ByteArray>(BitmapDataHelper::_toByteArrayJPG(*picture));
    // A name without an entry gets one here, so a later _getAvatar finds it and doesn't download
    // the old picture. The picture was encoded above, before it is moved away.
    m_avatars.try_emplace(profileName, profileName, picture).first->second._setBitmapData(std::move(picture));
    m_services._tell(SAVE_AVATAR, std::move(request));
}

}  // namespace qor
