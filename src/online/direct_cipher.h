#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>

#include "base/amf/value.h"

namespace qor {

// Encrypts and authenticates the datagrams between two players, who first exchange their public keys through
// the server.
class DirectCipher {
public:
    DirectCipher();

    std::string publicKey() const;
    void setPeerKey(const std::string& publicKey);  // throws DataError
    bool hasPeerKey() const { return m_hasPeerKey; }

    // Call `setPeerKey` first.
    amf::Bytes encrypt(std::span<const uint8_t> text);
    // Returns nothing if the datagram isn't from the peer, or isn't newer than the last one.
    std::optional<amf::Bytes> decrypt(std::span<const uint8_t> datagram);

private:
    using Key = std::array<unsigned char, 32>;

    Key m_public, m_secret, m_sending, m_receiving;
    // Sequence numbers. At ten datagrams a second, they last for years.
    uint32_t m_lastSent = 0, m_lastReceived = 0;
    bool m_hasPeerKey = false;
};

}  // namespace qor
