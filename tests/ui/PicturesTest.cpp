#include <gtest/gtest.h>

#include "UITest.h"
#include "content/ResourceManager.h"
#include "engine/Bundle.h"
#include "engine/Files.h"
#include "engine/Sprite.h"
#include "engine/Texture.h"
#include "framework/SpriteS.h"

/// The pictures that the game comes with.
class Pictures : public UITest {
  protected:
    void SetUp() override {
        UITest::SetUp();
        m_texture = ResourceManager::GetTexture(BM_RESOURCE::ui_atlas_Texture2D);
        const Engine::TextAsset* text = ResourceManager::GetTextAsset(BM_RESOURCE::ui_atlas_TextAsset);
        m_atlas = text ? TextureAtlas::FromText(text->Text()) : nullptr;
        ASSERT_TRUE(m_texture && m_atlas);
    }

    void TearDown() override {
        m_texture = nullptr;
        m_atlas = nullptr;
        UITest::TearDown();
    }

    Ref<Engine::Texture> m_texture;
    Ref<TextureAtlas> m_atlas;
};

TEST_F(Pictures, ShowEveryResource) {
    for (const auto& [key, resource] : BMUIConfig::ResourceUIDatas()) {
        EXPECT_TRUE(m_atlas->Find(resource.frameName)) << resource.frameName;
        EXPECT_TRUE(m_atlas->Find(resource.rewardFrameName)) << resource.rewardFrameName;
    }
}

TEST_F(Pictures, LieApartInTheirTexture) {
    const std::vector<std::string> names = m_atlas->GetFrameNames("");
    const float width = static_cast<float>(m_texture->Width()),
                height = static_cast<float>(m_texture->Height());
    constexpr float kBorder = 4;
    for (size_t i = 0; i < names.size(); ++i) {
        const Rect a = *m_atlas->Find(names[i]);
        EXPECT_TRUE(a.x >= kBorder && a.y >= kBorder && a.x + a.width <= width - kBorder &&
                    a.y + a.height <= height - kBorder)
            << names[i];
        for (size_t k = 0; k < i; ++k) {
            const Rect b = *m_atlas->Find(names[k]);
            EXPECT_TRUE(a.x + a.width + 2 * kBorder <= b.x || b.x + b.width + 2 * kBorder <= a.x ||
                        a.y + a.height + 2 * kBorder <= b.y || b.y + b.height + 2 * kBorder <= a.y)
                << names[i] << " and " << names[k];
        }
    }
}

TEST_F(Pictures, StandInTexts) {
    const auto* icons = Engine::Resources::Load<Engine::SpriteAtlas>("UI/inline_atlas");
    const auto* ornaments = Engine::Resources::Load<Engine::SpriteAtlas>("UI/title_atlas");
    ASSERT_TRUE(icons && ornaments);
    EXPECT_TRUE(icons->Find("resource_gold"));
    EXPECT_TRUE(ornaments->Find("titleornament_gold_2"));
}

TEST_F(Pictures, MakeEveryBattlefieldWhole) {
    const std::string folder = Engine::Files::ShippedFolder() + "/streaming";
    int fields = 0;
    for (const std::string& file : Engine::Files::List(folder)) {
        if (!file.starts_with("field_") || !file.ends_with("bundle_android") ||
            file.starts_with("field_road") || file.find("_icon") != std::string::npos)
            continue;
        ++fields;
        std::string names;
        const Ref<Engine::Bundle> bundle = Engine::Bundle::Open(folder + "/" + file);
        ASSERT_TRUE(bundle) << file;
        for (const Ref<Engine::Asset>& asset : bundle->LoadAll()) {
            if (const auto* sprite = dynamic_cast<const Engine::Sprite*>(asset.Get()))
                names += sprite->Name() + " ";
        }
        for (const char* role : {"texture1", "texture2", "mask", "gradient", "decoration", "crack_rotated",
                                 "border_top", "border_bottom"})
            EXPECT_NE(names.find(role), std::string::npos) << file << " has no " << role;
    }
    EXPECT_GT(fields, 15);
}
