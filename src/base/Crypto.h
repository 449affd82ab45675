#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/Bytes.h"

// Digests, keys, encryption and secure chance. The random numbers of the game's rules are in Random.h.

Bytes Sha256(ByteView bytes);

/// As 64 lower-case hexadecimal digits.
std::string Sha256Hex(ByteView bytes);
std::string Sha256Hex(std::string_view text);

/// As 32 lower-case hexadecimal digits. For checksums only: MD5 protects nothing.
std::string Md5Hex(ByteView bytes);

/// A key of `length` bytes made from a password by PBKDF2 with HMAC-SHA1.
Bytes DeriveKey(std::string_view password, ByteView salt, int iterations, size_t length);

inline constexpr size_t kAesKeySize = 32;
inline constexpr size_t kAesNonceSize = 16;
inline constexpr size_t kAesTagSize = 16;

/// AES-256 in GCM mode: the encrypted message followed by its tag. A nonce must never serve twice with the
/// same key. `clear` is protected against changes too, but not part of the result. Throws when the key or the
/// nonce has another size than the constants above.
Bytes EncryptAes(ByteView message, ByteView key, ByteView nonce, ByteView clear = {});

/// The message, or absent when anything differs from what was encrypted.
std::optional<Bytes> DecryptAes(ByteView encrypted, ByteView key, ByteView nonce, ByteView clear = {});

/// Bytes that nobody can guess.
Bytes SecureRandomBytes(size_t count);

/// Takes as long for a near guess as for a bad one.
bool IsSameSecret(std::string_view a, std::string_view b);

/// A new random identifier: 32 lower-case hexadecimal digits in five groups, 36 characters.
std::string NewGuid();

/// With padding, without line breaks.
std::string Base64Encode(ByteView bytes);

/// Absent for text that Base64Encode() would not have written.
std::optional<Bytes> Base64Decode(std::string_view text);
