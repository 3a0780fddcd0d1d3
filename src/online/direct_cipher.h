#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>

#include "base/amf/value.h"

namespace qor {

// Encrypts and authenticates the datagrams between two players. Both create a new key pair for each link, and
// exchange their public keys through the server.
class DirectCipher {
public:
    DirectCipher();

    std::string publicKey() const;
    void setPeerKey(const std::string& publicKey);  // throws DataError if the key is invalid
    bool hasPeerKey() const { return m_hasPeerKey; }

    // Call `setPeerKey` first.
    amf::Bytes encrypt(std::span<const uint8_t> text);
    // Returns nothing if the datagram isn't from the peer, or is older than the last one that was decrypted.
    std::optional<amf::Bytes> decrypt(std::span<const uint8_t> datagram);

private:
    using Key = std::array<unsigned char, 32>;

    Key m_public, m_secret, m_sending, m_receiving;
    // Sequence numbers. At ten datagrams a second, they last for years.
    uint32_t m_lastSent = 0, m_lastReceived = 0;
    bool m_hasPeerKey = false;
};

}  // namespace qor
