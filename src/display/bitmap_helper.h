#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "base/signal.h"
#include "display/bitmap_data.h"

namespace qor {

// Converts bitmaps to bytes and back. Reading throws a DataError if the bytes aren't a picture, or if the
// picture is too large.
struct BitmapDataHelper {
    // Format: the width in 4 bytes, then alpha, red, green and blue of each pixel.
    static std::vector<uint8_t> _toByteArray(const BitmapData& bitmap);
    static std::shared_ptr<BitmapData> _fromByteArray(std::span<const uint8_t> bytes);

    static std::vector<uint8_t> _toByteArrayJPG(const BitmapData& bitmap, int quality = 75);
    // Divides width and height by `reduction`, which is 1, 2, 4 or 8.
    static std::shared_ptr<BitmapData> _fromByteArrayJPG(std::span<const uint8_t> bytes, int reduction = 1);

    static std::shared_ptr<BitmapData> _scale(const BitmapData& bitmap, int width, int height);
};

class BitmapImage {
public:
    explicit BitmapImage(std::shared_ptr<const BitmapData> bitmap) { assign(std::move(bitmap)); }

    void _setBitmapData(std::shared_ptr<const BitmapData> bitmap);  // throws ArgumentError if null
    std::shared_ptr<const BitmapData> _getBitmapData() const { return m_bitmapData; }

    Signal<> _onBitmapDataChanged;

private:
    void assign(std::shared_ptr<const BitmapData> bitmap);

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
