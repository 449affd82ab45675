#include "base/Zip.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "support/Damage.h"

namespace {

Bytes Level(size_t size) {
    Random random(5);
    Bytes bytes(size);
    for (uint8_t& byte : bytes)
        byte = static_cast<uint8_t>(random.Range(0, 20));
    return bytes;
}

TEST(Zip, GivesBackWhatWasPackedAtEveryLevel) {
    const Bytes level = Level(100000);
    for (int strength = -1; strength <= 9; ++strength) {
        const Bytes archive =
            WriteZip({{"LevelData", level}, {"empty", {}}, {"k\u00f6nig/a.txt", {1}}}, strength);
        EXPECT_EQ(archive.size() < level.size() * 3 / 4, strength != 0) << strength;
        const ZipReader reader(archive);
        EXPECT_EQ(reader.Names(), (std::vector<std::string>{"LevelData", "empty", "k\u00f6nig/a.txt"}));
        EXPECT_EQ(reader.Read("LevelData"), level);
        EXPECT_EQ(reader.Read("empty"), Bytes());
        EXPECT_FALSE(reader.Read("missing"));
        EXPECT_FALSE(reader.Read("LevelData", level.size() - 1));
    }
    EXPECT_EQ(WriteZip({{"a", level}}), WriteZip({{"a", level}}));
    EXPECT_THROW(WriteZip({{"a", {}}, {"a", {}}}), std::runtime_error);
}

TEST(Zip, DamageIsNoticed) {
    const Bytes archive = WriteZip({{"LevelData", Level(1000)}});
    EXPECT_FALSE(ZipReader({}).IsOpen());
    EXPECT_FALSE(ZipReader(Bytes(archive.begin(), archive.end() - 10)).IsOpen());
    Bytes changed = archive;
    changed[200] ^= 4;
    EXPECT_FALSE(ZipReader(changed).Read("LevelData"));
}

TEST(Zip, AClaimedSizeCostsNoMemory) {
    Bytes archive = WriteZip({{"LevelData", Level(1000)}});
    // The directory near the end holds the unpacked size 24 bytes after its mark.
    const Bytes mark{'P', 'K', 1, 2};
    const auto directory = std::search(archive.begin(), archive.end(), mark.begin(), mark.end());
    ASSERT_NE(directory, archive.end());
    for (const uint8_t claim : {0x3F, 0x7F, 0xFF}) {
        directory[27] = claim;
        EXPECT_FALSE(ZipReader(archive).Read("LevelData", SIZE_MAX));
    }
}

TEST(Zip, NoDamageBreaksTheReader) {
    const Bytes level = Level(300);
    const Bytes archive = WriteZip({{"a", level}, {"b", {1, 2, 3}}});
    Random random(1);
    int readable = 0;
    for (int i = 0; i < 10000; ++i) {
        const ZipReader reader(Damaged(archive, random));
        for (const std::string& name : reader.Names()) {
            const std::optional<Bytes> content = reader.Read(name);
            if (!content) continue;
            ++readable;
            ASSERT_TRUE(content->empty() || *content == level || *content == Bytes({1, 2, 3}));
        }
    }
    EXPECT_GT(readable, 1000);
    EXPECT_LT(readable, 19000);
}

}  // namespace
