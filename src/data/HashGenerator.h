#pragma once

#include <string>
#include <string_view>

#include "base/Bytes.h"

namespace Corbeline {

/// Digests and keys that only this game and its server can make, since the build's secrets go into them.
/// Plain checksums are in base/Crypto.h.
class HashGenerator {
  public:
    /// The digest that signs a request or an answer, in hexadecimal digits: of the body, then the text.
    static std::string GenerateHash(std::string_view text, ByteView body = {});
    static std::string GenerateHash(ByteView bytes) { return GenerateHash({}, bytes); }

    /// 32 bytes, always the same for a password.
    static Bytes SaltedBytes(std::string_view password);
};

}  // namespace Corbeline
