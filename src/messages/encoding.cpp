/*
 * Converts bytes to hexadecimal or Base64 text and back from Base64, using libsodium, and makes
 * random ids from the same hexadecimal conversion.
 */
#include "messages/encoding.h"

#include <sodium.h>

namespace qor {
namespace {

constexpr int BASE64 = sodium_base64_VARIANT_ORIGINAL;

}  // namespace

std::string toHex(std::span<const uint8_t> bytes) {
    // libsodium also writes a terminating zero, which pop_back() removes: two bytes need a buffer
    // of 5 and give 4 digits.
    std::string text(2 * bytes.size() + 1, '\0');
    sodium_bin2hex(text.data(), text.size(), bytes.data(), bytes.size());
    text.pop_back();
    return text;
}

std::string randomId(size_t bytes) {
    amf::Bytes id(bytes);
    randombytes_buf(id.data(), id.size());
    return toHex(id);
}

std::string toBase64(std::span<const uint8_t> bytes) {
    // The macro's length already includes the terminating zero.
    std::string text(sodium_base64_ENCODED_LEN(bytes.size(), BASE64), '\0');
    sodium_bin2base64(text.data(), text.size(), bytes.data(), bytes.size(), BASE64);
    text.pop_back();
    return text;
}

amf::Bytes fromBase64(std::string_view text) {
    if (text.empty()) return {};  // libsodium doesn't accept a null pointer
    // Large enough, since four characters decode to at most three bytes; resize() then cuts the
    // rest.
    amf::Bytes bytes(text.size());
    size_t size = 0;
    if (sodium_base642bin(bytes.data(), bytes.size(), text.data(), text.size(), nullptr, &size, nullptr,
                          BASE64) != 0)
        return {};
    bytes.resize(size);
    return bytes;
}

}  // namespace qor
