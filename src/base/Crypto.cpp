/*
 * Wraps OpenSSL for digests, key derivation, AES-256 in GCM mode, random bytes and Base64.
 * Failures of the library and arguments of a wrong size throw, whereas input that doesn't decrypt
 * or decode gives an absent result, so callers can tell the two apart. EncryptAes and DecryptAes
 * share OpenCipher and one layout: the encrypted message, as long as the plain one, followed by
 * the tag.
 */
#include "base/Crypto.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <limits>
#include <memory>
#include <stdexcept>

namespace {

void RequireDone(bool succeeded, const char* what) {
    if (!succeeded) throw std::runtime_error(std::string("cryptography failed: ") + what);
}

/// The library counts in int.
int Length(ByteView bytes) {
    // Half of int's range leaves room for results longer than their input, such as Base64's four
    // characters for three bytes.
    if (bytes.size() > std::numeric_limits<int>::max() / 2) throw std::length_error("message is too large");
    return static_cast<int>(bytes.size());
}

Bytes Digest(const EVP_MD* algorithm, ByteView bytes) {
    // Starts with room for the longest digest and is then cut to the real size, such as 32 bytes
    // for SHA-256.
    Bytes digest(EVP_MAX_MD_SIZE);
    unsigned size = 0;
    RequireDone(EVP_Digest(bytes.data(), bytes.size(), digest.data(), &size, algorithm, nullptr), "digest");
    digest.resize(size);
    return digest;
}

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

Cipher OpenCipher(ByteView key, ByteView nonce, ByteView clear, bool encrypt) {
    if (key.size() != kAesKeySize) throw std::invalid_argument("the key must have 32 bytes");
    if (nonce.size() != kAesNonceSize) throw std::invalid_argument("the nonce must have 16 bytes");
    Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    RequireDone(cipher != nullptr, "memory");
    // Only chooses the algorithm. GCM expects 12 bytes of nonce by default, so the length has to
    // be set before the second call hands over key and nonce.
    RequireDone(EVP_CipherInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, nullptr, nullptr, encrypt),
                "cipher");
    RequireDone(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_IVLEN, kAesNonceSize, nullptr),
                "nonce size");
    RequireDone(EVP_CipherInit_ex(cipher.get(), nullptr, nullptr, key.data(), nonce.data(), encrypt), "key");
    int written = 0;
    // Without an output buffer the bytes are only covered by the tag, not encrypted. They must
    // precede the message, and decryption needs the same ones.
    if (!clear.empty())
        RequireDone(EVP_CipherUpdate(cipher.get(), nullptr, &written, clear.data(), Length(clear)),
                    "clear part");
    return cipher;
}

}  // namespace

Bytes Sha256(ByteView bytes) {
    return Digest(EVP_sha256(), bytes);
}

std::string Sha256Hex(ByteView bytes) {
    return HexText(Sha256(bytes));
}

std::string Sha256Hex(std::string_view text) {
    return Sha256Hex(AsBytes(text));
}

std::string Md5Hex(ByteView bytes) {
    return HexText(Digest(EVP_md5(), bytes));
}

// PBKDF2 with HMAC-SHA1; the same key comes out only for the same password, salt and iterations.
Bytes DeriveKey(std::string_view password, ByteView salt, int iterations, size_t length) {
    Bytes key(length);
    RequireDone(PKCS5_PBKDF2_HMAC_SHA1(password.data(), Length(AsBytes(password)), salt.data(), Length(salt),
                                       iterations, Length(key), key.data()),
                "key derivation");
    return key;
}

// A nonce must not be used twice with the same key, since GCM's protection depends on that.
Bytes EncryptAes(ByteView message, ByteView key, ByteView nonce, ByteView clear) {
    const Cipher cipher = OpenCipher(key, nonce, clear, true);
    Bytes encrypted(message.size() + kAesTagSize);
    int written = 0;
    if (!message.empty())
        RequireDone(
            EVP_EncryptUpdate(cipher.get(), encrypted.data(), &written, message.data(), Length(message)),
            "encryption");
    uint8_t* tag = encrypted.data() + message.size();
    // In GCM this writes no bytes but completes the tag, which can be fetched only afterwards.
    RequireDone(EVP_EncryptFinal_ex(cipher.get(), tag, &written), "encryption");
    RequireDone(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, kAesTagSize, tag), "tag");
    return encrypted;
}

std::optional<Bytes> DecryptAes(ByteView encrypted, ByteView key, ByteView nonce, ByteView clear) {
    const Cipher cipher = OpenCipher(key, nonce, clear, false);
    // Too short to hold even a tag; an empty message still has one.
    if (encrypted.size() < kAesTagSize) return {};
    Bytes tag(encrypted.end() - kAesTagSize, encrypted.end());
    encrypted = encrypted.first(encrypted.size() - kAesTagSize);
    RequireDone(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, kAesTagSize, tag.data()), "tag");

    Bytes message(encrypted.size());
    int written = 0;
    if (!encrypted.empty())
        RequireDone(
            EVP_DecryptUpdate(cipher.get(), message.data(), &written, encrypted.data(), Length(encrypted)),
            "decryption");
    uint8_t none[kAesTagSize];
    // Here the tag is compared. Until then the decrypted bytes are unverified, so they are
    // returned only after this succeeds.
    if (EVP_DecryptFinal_ex(cipher.get(), none, &written) <= 0) return {};
    return message;
}

Bytes SecureRandomBytes(size_t count) {
    Bytes bytes(count);
    // Compared with 1 because the library may also report failure as -1, which would count as
    // true.
    RequireDone(RAND_bytes(bytes.data(), Length(bytes)) == 1, "random bytes");
    return bytes;
}

bool IsSameSecret(std::string_view a, std::string_view b) {
    // The comparison takes equally long wherever the texts differ; only a difference in length
    // shows in the time.
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

std::string NewGuid() {
    Bytes bytes = SecureRandomBytes(16);
    bytes[6] = (bytes[6] & 0x0F) | 0x40;  // the version and variant of random identifiers
    bytes[8] = (bytes[8] & 0x3F) | 0x80;
    std::string text = HexText(bytes);
    // The places count the hyphens already inserted, so they must go in ascending order. The 32
    // digits become groups of 8, 4, 4, 4 and 12.
    for (const size_t place : {8, 13, 18, 23})
        text.insert(place, 1, '-');
    return text;
}

std::string Base64Encode(ByteView bytes) {
    // Each started group of three bytes takes four characters: 4 bytes need 8, plus the zero.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // the library ends it with a zero
    EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), bytes.data(), Length(bytes));
    text.pop_back();
    return text;
}

std::optional<Bytes> Base64Decode(std::string_view text) {
    if (text.size() % 4 != 0) return {};
    Bytes bytes(text.size() / 4 * 3);
    const ByteView source = AsBytes(text);
    if (EVP_DecodeBlock(bytes.data(), source.data(), Length(source)) != static_cast<int>(bytes.size()))
        return {};
    // The library decodes padding as zero bytes. "TQ==" yields three bytes, and the two removals
    // leave the single "M".
    if (text.ends_with('=')) bytes.pop_back();
    if (text.ends_with("==")) bytes.pop_back();
    // The library lets blanks, misplaced padding and stray bits pass.
    if (Base64Encode(bytes) != text) return {};
    return bytes;
}
