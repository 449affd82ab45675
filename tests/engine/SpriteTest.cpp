/*
 * Checks how sprite atlases are read from JSON against a picture of 128 by 64 pixels. ReadAtlas
 * hands the text to SpriteAtlas::FromText, which gives null for what it refuses. One test follows
 * the values of a sound atlas, one lists broken texts, and the last damages a sound text at random
 * and accepts either a refusal or sprites that lie within the picture.
 */
#include "engine/Sprite.h"

#include <gtest/gtest.h>

#include "support/Damage.h"

using namespace Engine;

namespace {

SpriteAtlas* ReadAtlas(std::string_view json) {
    return SpriteAtlas::FromText(json, New<Texture>(128, 64));
}

}  // namespace

TEST(SpriteTest, AtlasesNameThePartsOfAPicture) {
    const SpriteAtlas* atlas = ReadAtlas(R"({"frames": [
        {"filename": "bow.png", "frame": {"x": 10, "y": 20, "w": 64, "h": 32}, "rotated": false, "trimmed": false},
        {"filename": "icons/arrow.png", "frame": {"x": 0, "y": 0, "w": 8, "h": 8}, "pivot": {"x": 0.5, "y": 0.25}},
        {"filename": "bow.png", "frame": {"x": 0, "y": 0, "w": 1, "h": 1}}], "pixelsPerUnit": 32})");
    ASSERT_NE(atlas, nullptr);
    ASSERT_EQ(atlas->m_sprites.size(), 3u);
    const Sprite* bow = atlas->Find("bow");
    ASSERT_EQ(bow, atlas->m_sprites[0]) << "the first of a name";
    // The JSON counts y from the top, PixelRect from the bottom: 64 - 20 - 32 = 12.
    EXPECT_EQ(bow->PixelRect(), (Rect{10, 12, 64, 32}));
    // The pixel rectangle divided by the picture's size: 10/128, 12/64, 64/128 and 32/64.
    EXPECT_EQ(bow->UvRect(), (Rect{0.078125f, 0.1875f, 0.5f, 0.5f}));
    // 64 by 32 pixels at the 32 pixels per unit that the JSON asks for.
    EXPECT_EQ(bow->Size(), Vector2(2, 1));
    EXPECT_EQ(atlas->Find("icons/arrow")->Pivot(), Vector2(0.5f, 0.25f));
    EXPECT_EQ(atlas->Find("shield"), nullptr);
}

TEST(SpriteTest, DamagedAtlasesAreRefused) {
    const std::pair<const char*, const char*> cases[] = {
        {"cut off", R"({"frames": [{"filename")"},
        {"without frames", R"({"meta": 1})"},
        {"outside of the picture",
         R"({"frames": [{"filename": "a.png", "frame": {"x": 0, "y": 0, "w": 9999, "h": 8}}]})"},
        {"a frame without a height",
         R"({"frames": [{"filename": "a.png", "frame": {"x": 0, "y": 0, "w": 8}}]})"},
        {"a frame without a name", R"({"frames": [{"frame": {"x": 0, "y": 0, "w": 8, "h": 8}}]})"},
    };
    for (const auto& [what, json] : cases)
        EXPECT_EQ(ReadAtlas(json), nullptr) << what;

    constexpr std::string_view kSound =
        R"({"frames": [{"filename": "a.png", "frame": {"x": 1, "y": 2, "w": 3, "h": 4}}]})";
    // Were this text refused as well, the loop below could pass without looking at a single
    // sprite.
    ASSERT_NE(ReadAtlas(kSound), nullptr);
    Random random(5);
    for (int i = 0; i < 3000; ++i) {
        const Bytes bytes = Damaged({reinterpret_cast<const uint8_t*>(kSound.data()), kSound.size()}, random);
        const SpriteAtlas* atlas = ReadAtlas({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
        for (const Ref<Sprite>& sprite : atlas ? atlas->m_sprites : std::vector<Ref<Sprite>>()) {
            const Rect rect = sprite->PixelRect();
            EXPECT_TRUE(rect.x >= 0 && rect.y >= 0 && rect.x + rect.width <= 128 &&
                        rect.y + rect.height <= 64);
        }
    }
}
