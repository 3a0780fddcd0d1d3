#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>

#include "base/amf/value.h"

namespace qor {

// Seals what two players send each other past the server. Nobody else can read it, make it up, or have any of
// it heard twice. Each end makes a new pair of keys; the public ones travel through the room.
class DirectCipher {
public:
    DirectCipher();

    std::string publicKey() const;
    void meet(const std::string& publicKey);  // the other's; throws DataError
    bool hasMet() const { return m_hasMet; }

    amf::Bytes seal(std::span<const uint8_t> text);
    // Nothing for what isn't from him, and for what he sent before the latest.
    std::optional<amf::Bytes> open(std::span<const uint8_t> datagram);

private:
    using Key = std::array<unsigned char, 32>;

    Key m_public, m_secret, m_sending, m_receiving;
    uint32_t m_sent = 0, m_opened = 0;  // numbers of the latest; ten a second last for years
    bool m_hasMet = false;
};

}  // namespace qor
