#include "base/Crypto.h"

#include <gtest/gtest.h>

#include <numeric>
#include <set>
#include <stdexcept>

namespace {

TEST(Crypto, DigestsAndKeysMatchPublishedValues) {
    EXPECT_EQ(Sha256Hex("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(Sha256Hex(""), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
    EXPECT_EQ(Md5Hex({}), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(Md5Hex(AsBytes("message digest")), "f96b697d7cb7938d525a2f31aaf161d0");
    EXPECT_EQ(HexText(DeriveKey("password", AsBytes("salt"), 2, 20)),
              "ea6c014dc72d6f8ccd1ed92ace1d41f0d8de8957");
}

TEST(Crypto, EncryptedFilesStayReadable) {
    Bytes key(32), nonce(16);
    std::iota(key.begin(), key.end(), 0);
    std::iota(nonce.begin(), nonce.end(), 0);
    const Bytes encrypted = EncryptAes(AsBytes("the treasure"), key, nonce, AsBytes("version 1"));
    EXPECT_EQ(HexText(encrypted), "1304c5564d962f49ee8aa94c973ef01c311eb039c6c6f97ad539e30f");
    EXPECT_EQ(DecryptAes(EncryptAes({}, key, nonce), key, nonce), Bytes());
}

TEST(Crypto, AnyChangeToWhatWasEncryptedIsNoticed) {
    const Bytes key = SecureRandomBytes(kAesKeySize), nonce = SecureRandomBytes(kAesNonceSize);
    const ByteView clear = AsBytes("version 1");
    const Bytes encrypted = EncryptAes(AsBytes("the treasure"), key, nonce, clear);
    const std::optional<Bytes> message = DecryptAes(encrypted, key, nonce, clear);
    ASSERT_TRUE(message);
    EXPECT_EQ(AsText(*message), "the treasure");
    for (size_t i = 0; i < encrypted.size(); ++i) {
        Bytes changed = encrypted;
        changed[i] ^= 1;
        EXPECT_FALSE(DecryptAes(changed, key, nonce, clear)) << i;
    }
    EXPECT_FALSE(DecryptAes(encrypted, key, nonce, AsBytes("version 2")));
    EXPECT_FALSE(DecryptAes(ByteView(encrypted).first(15), key, nonce, clear));
    EXPECT_THROW(EncryptAes(encrypted, ByteView(key).first(31), nonce), std::invalid_argument);
    EXPECT_THROW(EncryptAes(encrypted, key, ByteView(nonce).first(12)), std::invalid_argument);
}

TEST(Crypto, Base64IsReadOnlyAsItIsWritten) {
    const std::pair<const char*, const char*> cases[] = {
        {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xff\xfe?", "//4/"}};
    for (const auto& [plain, encoded] : cases) {
        EXPECT_EQ(Base64Encode(AsBytes(plain)), encoded);
        ASSERT_TRUE(Base64Decode(encoded)) << encoded;
        EXPECT_EQ(AsText(*Base64Decode(encoded)), plain);
    }
    for (const char* broken :
         {"Z", "Zg=", "Zg", "Zh==", "=Zg=", "====", " Zm9v", "Zm9v\n", "Zm-_", "Zg==Zg=="})
        EXPECT_FALSE(Base64Decode(broken)) << broken;
}

TEST(Crypto, IdentifiersAreRandomAndWellFormed) {
    std::set<std::string> seen;
    for (int i = 0; i < 1000; ++i) {
        const std::string id = NewGuid();
        ASSERT_EQ(id.size(), 36u);
        ASSERT_EQ(id.find_first_not_of("0123456789abcdef-"), std::string::npos);
        ASSERT_EQ(id[8], '-');
        ASSERT_EQ(id[23], '-');
        ASSERT_EQ(id[14], '4');
        ASSERT_TRUE(seen.insert(id).second);
    }
}

}  // namespace
