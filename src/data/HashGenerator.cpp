#include "data/HashGenerator.h"

#include "base/Crypto.h"
#include "data/Config.h"

namespace Corbeline {

std::string HashGenerator::GenerateHash(std::string_view text, ByteView body) {
    std::string signedText;
    signedText.reserve(body.size() + text.size() + Config::m_config->SIGNING_SECRET.size());
    signedText += AsText(body);
    signedText += text;
    signedText += Config::m_config->SIGNING_SECRET;
    return Sha256Hex(signedText);
}

Bytes HashGenerator::SaltedBytes(std::string_view password) {
    // So few rounds because files are saved often; the password is random anyway.
    constexpr int kIterations = 3;
    return DeriveKey(password, AsBytes(Config::m_config->SAVE_SALT), kIterations, kAesKeySize);
}

}  // namespace Corbeline
