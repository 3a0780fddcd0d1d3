#include "online/direct_cipher.h"

#include <sodium.h>

#include <algorithm>

#include "base/amf/input.h"
#include "base/amf/output.h"
#include "messages/encoding.h"

namespace qor {
namespace {

constexpr size_t NUMBER = 4;  // bytes before the sealed text
constexpr size_t SEAL = crypto_aead_chacha20poly1305_ietf_ABYTES;

using Nonce = std::array<unsigned char, crypto_aead_chacha20poly1305_ietf_NPUBBYTES>;

Nonce nonceOf(std::span<const uint8_t> datagram) {
    Nonce nonce{};
    std::copy_n(datagram.begin(), NUMBER, nonce.end() - NUMBER);
    return nonce;
}

}  // namespace

DirectCipher::DirectCipher() {
    static_assert(crypto_kx_PUBLICKEYBYTES == sizeof(Key) && crypto_kx_SECRETKEYBYTES == sizeof(Key) &&
                  crypto_kx_SESSIONKEYBYTES == sizeof(Key));
    if (sodium_init() < 0) throw Error("no random numbers on this machine");
    crypto_kx_keypair(m_public.data(), m_secret.data());
}

std::string DirectCipher::publicKey() const { return toHex(m_public); }

void DirectCipher::meet(const std::string& publicKey) {
    Key other;
    size_t size = 0;
    sodium_hex2bin(other.data(), other.size(), publicKey.data(), publicKey.size(), nullptr, &size, nullptr);
    // One of them must be the client and the other the server.
    const auto derive = other < m_public ? crypto_kx_client_session_keys : crypto_kx_server_session_keys;
    if (size != other.size() || other == m_public ||
        derive(m_receiving.data(), m_sending.data(), m_public.data(), m_secret.data(), other.data()) != 0)
        throw DataError("no key: " + publicKey);
    m_hasMet = true;
}

amf::Bytes DirectCipher::seal(std::span<const uint8_t> text) {
    amf::Output out;
    out.writeUint(++m_sent);
    amf::Bytes datagram = out.take();
    const Nonce nonce = nonceOf(datagram);
    datagram.resize(NUMBER + text.size() + SEAL);
    crypto_aead_chacha20poly1305_ietf_encrypt(datagram.data() + NUMBER, nullptr, text.data(), text.size(),
                                              nullptr, 0, nullptr, nonce.data(), m_sending.data());
    return datagram;
}

std::optional<amf::Bytes> DirectCipher::open(std::span<const uint8_t> datagram) {
    if (!m_hasMet || datagram.size() < NUMBER + SEAL) return std::nullopt;
    const uint32_t number = amf::Input(datagram).readUint();
    if (number <= m_opened) return std::nullopt;
    amf::Bytes text(datagram.size() - NUMBER - SEAL);
    if (crypto_aead_chacha20poly1305_ietf_decrypt(text.data(), nullptr, nullptr, datagram.data() + NUMBER,
                                                  datagram.size() - NUMBER, nullptr, 0,
                                                  nonceOf(datagram).data(), m_receiving.data()) != 0)
        return std::nullopt;
    m_opened = number;
    return text;
}

}  // namespace qor
