#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "base/signal.h"
#include "display/bitmap_data.h"

namespace qor {

// Pictures as bytes. What comes from peers and servers is refused with a DataError when it is no picture, or
// one that is too large: nothing is allocated on its word.
struct BitmapDataHelper {
    // The width, then each pixel as alpha, red, green, blue; the height follows from the number of bytes.
    static std::vector<uint8_t> _toByteArray(const BitmapData& bitmap);
    static std::shared_ptr<BitmapData> _fromByteArray(std::span<const uint8_t> bytes);

    static std::vector<uint8_t> _toByteArrayJPG(const BitmapData& bitmap, int quality = 75);
    // Shrunk as often as wanted: 1, 2, 4 or 8 times.
    static std::shared_ptr<BitmapData> _fromByteArrayJPG(std::span<const uint8_t> bytes, int shrunk = 1);

    // A smooth copy of another size.
    static std::shared_ptr<BitmapData> _scale(const BitmapData& bitmap, int width, int height);
};

// One picture that can be replaced, and tells when it was.
class BitmapImage {
public:
    explicit BitmapImage(std::shared_ptr<const BitmapData> bitmap) { hold(std::move(bitmap)); }

    void _setBitmapData(std::shared_ptr<const BitmapData> bitmap);  // null: ArgumentError
    std::shared_ptr<const BitmapData> _getBitmapData() const { return m_bitmapData; }

    Signal<> _onBitmapDataChanged;

private:
    void hold(std::shared_ptr<const BitmapData> bitmap);

    std::shared_ptr<const BitmapData> m_bitmapData;
};

class Avatar : public BitmapImage {
public:
    Avatar(std::string profileName, std::shared_ptr<const BitmapData> bitmap)
        : BitmapImage(std::move(bitmap)), m_profileName(std::move(profileName)) {}

    const std::string& _getProfileName() const { return m_profileName; }

private:
    std::string m_profileName;
};

}  // namespace qor
