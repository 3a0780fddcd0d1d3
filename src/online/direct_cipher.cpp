/*
 * Derives one key per direction from the own key pair and the peer's public key, then seals each
 * datagram with ChaCha20-Poly1305. A rising sequence number travels in clear text in front, serves
 * as the nonce and lets the receiver drop repeated or late datagrams. The peer's key must be set
 * before anything is encrypted.
 */
#include "online/direct_cipher.h"

#include <sodium.h>

#include <algorithm>

#include "base/amf/input.h"
#include "base/amf/output.h"
#include "messages/encoding.h"

namespace qor {
namespace {

// Sizes in bytes. A datagram consists of its sequence number, the encrypted text and an authentication tag.
constexpr size_t NUMBER_SIZE = 4;
constexpr size_t TAG_SIZE = crypto_aead_chacha20poly1305_ietf_ABYTES;

using Nonce = std::array<unsigned char, crypto_aead_chacha20poly1305_ietf_NPUBBYTES>;

Nonce nonceOf(std::span<const uint8_t> datagram) {
    Nonce nonce{};
    // The number fills the last 4 bytes and the rest stay zero. It must not repeat under one key,
    // because a reused nonce breaks the encryption.
    std::copy_n(datagram.begin(), NUMBER_SIZE, nonce.end() - NUMBER_SIZE);
    return nonce;
}

}  // namespace

DirectCipher::DirectCipher() {
    static_assert(crypto_kx_PUBLICKEYBYTES == sizeof(Key) && crypto_kx_SECRETKEYBYTES == sizeof(Key) &&
                  crypto_kx_SESSIONKEYBYTES == sizeof(Key));
    // A positive result only means that the library was initialized before.
    if (sodium_init() < 0) throw Error("libsodium can't be initialized");
    crypto_kx_keypair(m_public.data(), m_secret.data());
}

std::string DirectCipher::publicKey() const { return toHex(m_public); }

void DirectCipher::setPeerKey(const std::string& publicKey) {
    Key other;
    size_t size = 0;
    sodium_hex2bin(other.data(), other.size(), publicKey.data(), publicKey.size(), nullptr, &size, nullptr);
    // libsodium needs one player as the client and the other as the server. The keys decide which.
    const auto derive = other < m_public ? crypto_kx_client_session_keys : crypto_kx_server_session_keys;
    if (size != other.size() || other == m_public ||
        derive(m_receiving.data(), m_sending.data(), m_public.data(), m_secret.data(), other.data()) != 0)
        throw DataError("invalid key: " + publicKey);
    m_hasPeerKey = true;
}

amf::Bytes DirectCipher::encrypt(std::span<const uint8_t> text) {
    amf::Output out;
    out.writeUint(++m_lastSent);
    amf::Bytes datagram = out.take();
    const Nonce nonce = nonceOf(datagram);
    // For example, 10 bytes of text give 4 + 10 + 16 = 30 bytes.
    datagram.resize(NUMBER_SIZE + text.size() + TAG_SIZE);
    crypto_aead_chacha20poly1305_ietf_encrypt(datagram.data() + NUMBER_SIZE, nullptr, text.data(),
                                              text.size(), nullptr, 0, nullptr, nonce.data(),
                                              m_sending.data());
    return datagram;
}

std::optional<amf::Bytes> DirectCipher::decrypt(std::span<const uint8_t> datagram) {
    if (!m_hasPeerKey || datagram.size() < NUMBER_SIZE + TAG_SIZE) return std::nullopt;
    const uint32_t number = amf::Input(datagram).readUint();
    // The first number sent is 1, so 0 means that nothing has arrived yet. After 7, a late 6 is
    // dropped.
    if (number <= m_lastReceived) return std::nullopt;
    amf::Bytes text(datagram.size() - NUMBER_SIZE - TAG_SIZE);
    if (crypto_aead_chacha20poly1305_ietf_decrypt(
            text.data(), nullptr, nullptr, datagram.data() + NUMBER_SIZE, datagram.size() - NUMBER_SIZE,
            nullptr, 0, nonceOf(datagram).data(), m_receiving.data()) != 0)
        return std::nullopt;
    // Updated only after authentication, or a corrupt datagram with a high number would block the
    // genuine ones that follow.
    m_lastReceived = number;
    return text;
}

}  // namespace qor
