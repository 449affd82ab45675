/*
 * Checks the pictures that are shipped: the frames of the interface atlas, the sprites used inside
 * texts and the sprites of each battlefield bundle. The fixture loads the atlas texture and the
 * text that describes its frames, and most checks work on this pair. The last test draws many of
 * the frames in one screen and compares it with a stored picture, which catches what names and
 * rectangles can't show.
 */
#include <gtest/gtest.h>

#include "UITest.h"
#include "content/ResourceManager.h"
#include "engine/Bundle.h"
#include "engine/Files.h"
#include "engine/Sprite.h"
#include "engine/Texture.h"
#include "framework/CameraS.h"
#include "framework/SpriteS.h"
#include "framework/TextMeshS.h"
#include "support/Picture.h"
#include "ui/widgets/FrameworkComponents.h"

using enum RelativeTo;

/// The pictures that the game comes with.
class Pictures : public UITest {
  protected:
    Pictures() {
        // Set in the constructor, so the size is known before the base fixture's SetUp runs.
        m_screenWidth = 800;
        m_screenHeight = 450;
    }

    void SetUp() override {
        UITest::SetUp();
        m_texture = ResourceManager::GetTexture(BM_RESOURCE::ui_atlas_Texture2D);
        const Engine::TextAsset* text = ResourceManager::GetTextAsset(BM_RESOURCE::ui_atlas_TextAsset);
        m_atlas = text ? TextureAtlas::FromText(text->Text()) : nullptr;
        // A fatal failure here keeps the test body from running, so the tests may use both without
        // asking again.
        ASSERT_TRUE(m_texture && m_atlas);
    }

    void TearDown() override {
        m_texture = nullptr;
        m_atlas = nullptr;
        UITest::TearDown();
    }

    /// What touches an edge of the ground is drawn on beyond it. At the right two fields meet.
    static void ExpectFreeEdges(const Engine::Sprite& mask, const std::string& field) {
        // Every pixel on the edges needs a red value above this, of 255 at most; the other
        // channels aren't looked at. The left column is read over its whole height, the lowest and
        // the highest row over nine tenths of the width. With a width of 200 that is columns 0 to
        // 179, so the strip at the right stays out.
        constexpr uint8_t kFree = 240;
        const Rect place = mask.PixelRect();
        const auto x = static_cast<int>(place.x), y = static_cast<int>(place.y),
                   width = static_cast<int>(place.width), height = static_cast<int>(place.height);
        const Engine::Texture& texture = *mask.GetTexture();
        for (const auto& edge : {texture.Pixels(x, y, 1, height), texture.Pixels(x, y, width * 9 / 10, 1),
                                 texture.Pixels(x, y + height - 1, width * 9 / 10, 1)})
            EXPECT_TRUE(std::ranges::all_of(edge, [](const auto& pixel) { return pixel.r > kFree; }))
                << field;
    }

    Ref<Engine::Texture> m_texture;
    Ref<TextureAtlas> m_atlas;
};

TEST_F(Pictures, ShowEveryResource) {
    for (const auto& [key, resource] : BMUIConfig::ResourceUIDatas()) {
        // Each resource has two frames, one for its usual icon and one for rewards, and each has
        // to be there.
        EXPECT_TRUE(m_atlas->Find(resource.frameName)) << resource.frameName;
        EXPECT_TRUE(m_atlas->Find(resource.rewardFrameName)) << resource.rewardFrameName;
    }
}

TEST_F(Pictures, LieApartInTheirTexture) {
    const std::vector<std::string> names = m_atlas->GetFrameNames("");
    const float width = static_cast<float>(m_texture->Width()),
                height = static_cast<float>(m_texture->Height());
    // A frame keeps this distance from the rim of the texture, and twice as much from another
    // frame, as if each had a border of its own. A frame from x = 4 with a width of 100 ends at
    // 104, so its neighbour may begin at 112.
    constexpr float kBorder = 4;
    for (size_t i = 0; i < names.size(); ++i) {
        // The names come from the atlas itself, so each of them is found and can be dereferenced.
        const Rect a = *m_atlas->Find(names[i]);
        EXPECT_TRUE(a.x >= kBorder && a.y >= kBorder && a.x + a.width <= width - kBorder &&
                    a.y + a.height <= height - kBorder)
            << names[i];
        // Compares with the earlier frames only, so each pair is checked once. One direction in
        // which two frames are far enough apart is enough.
        for (size_t k = 0; k < i; ++k) {
            const Rect b = *m_atlas->Find(names[k]);
            EXPECT_TRUE(a.x + a.width + 2 * kBorder <= b.x || b.x + b.width + 2 * kBorder <= a.x ||
                        a.y + a.height + 2 * kBorder <= b.y || b.y + b.height + 2 * kBorder <= a.y)
                << names[i] << " and " << names[k];
        }
    }
}

TEST_F(Pictures, StandInTexts) {
    // Texts take their sprites from atlases of their own, not from the one that the fixture loads.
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
        // Takes the bundles of whole battlefields and leaves out roads and icons, which have no
        // such set of sprites to check.
        if (!file.starts_with("field_") || !file.ends_with("bundle_android") ||
            file.starts_with("field_road") || file.find("_icon") != std::string::npos)
            continue;
        ++fields;
        std::string names;
        const Ref<Engine::Bundle> bundle = Engine::Bundle::Open(folder + "/" + file);
        ASSERT_TRUE(bundle) << file;
        for (const Ref<Engine::Asset>& asset : bundle->LoadAll()) {
            const auto* sprite = dynamic_cast<const Engine::Sprite*>(asset.Get());
            if (!sprite) continue;
            // Names are gathered in one string and the roles are searched as parts of it, so a
            // sprite may carry a prefix or a suffix around its role.
            names += sprite->Name() + " ";
            if (sprite->Name().ends_with("mask")) ExpectFreeEdges(*sprite, file);
        }
        for (const char* role : {"texture1", "texture2", "mask", "gradient", "decoration", "crack_rotated",
                                 "border_top", "border_bottom"})
            EXPECT_NE(names.find(role), std::string::npos) << file << " has no " << role;
    }
    // Without this the test would pass on an empty folder or after a change of the file names, as
    // the loop would check nothing.
    EXPECT_GT(fields, 15);
}

TEST_F(Pictures, LookLikeOneGame) {
    CameraS::m_mainCamera->m_background = Color{0.36f, 0.5f, 0.27f, 1};
    // A copy of the shared material, so that the texture set below doesn't change the one that
    // ResourceManager hands out.
    Engine::Material* material =
        New<Engine::Material>(*ResourceManager::GetMaterial(RESOURCE_CORBELINE::UIAtlasMaterial_Material));
    material->SetMainTexture(m_texture);
    // The frames are fetched by name further down, so the sheet has to be registered before that.
    SpriteS::AddSpriteSheet(CameraS::m_uiCamera, material, m_atlas);
    // The sprite tags in the text below name sprites of this atlas.
    TextMeshS::SetFallbackFontSpriteAsset({Engine::Resources::Load<Engine::SpriteAtlas>("UI/inline_atlas")});

    auto* root = Add<UIComponent>(nullptr, {});
    const auto show = [&](UIComponent* parent, const std::string& frame, const UIPlace& place) {
        Add<Corbeline::UICSpriteFitted>(parent, place, SpriteS::GetFrame(frame));
    };
    // Counts in shares of the screen's width. With steps of 0.053 the nineteenth resource stands
    // at 0.02 + 18 * 0.053 = 0.974; a twentieth would pass 1.
    float x = 0.02f;
    for (const auto& [key, resource] : BMUIConfig::ResourceUIDatas()) {
        show(root, resource.frameName, {.height = 0.06 * ParentHeight, .align = {x, 0.98f}});
        show(root, resource.rewardFrameName, {.height = 0.08 * ParentHeight, .align = {x, 0.86f}});
        x += 0.053f;
    }
    x = 0.02f;
    for (const char* icon : {"surrender", "icon_settings", "button_message_center", "worldmap_icon", "lock",
                             "army_editor_button_exit_icon", "timer_base", "gizmo_trash"}) {
        auto* button = Add<UICanvas>(
            root, {.width = 1 * OwnHeight, .height = 0.14 * ParentHeight, .align = {x, 0.56f}, .depth = -5});
        // The button is as wide as it is high, and the icon's margin is a share of the height as
        // well, so both keep their shape on other screens.
        button->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::ButtonDrawHandler});
        show(button, icon, {.margins = {0.15, 0, OwnHeight}, .depth = -5});
        x += 0.13f;
    }
    x = 0.02f;
    for (const char* tab : {"battle", "army", "sagamap", "event_skirmish", "event", "shop"}) {
        // The frame name is put together from the tab and its state; the active icon is drawn
        // larger and above the other one.
        show(root, std::string("side_tab_icon_") + tab + "_on",
             {.height = 0.17 * ParentHeight, .align = {x, 0.3f}});
        show(root, std::string("side_tab_icon_") + tab + "_off",
             {.height = 0.12 * ParentHeight, .align = {x, 0.1f}});
        x += 0.1f;
    }
    auto* text = Add<Corbeline::UICTextFitted>(
        root,
        {.width = 0.35 * ParentWidth, .height = 0.09 * ParentHeight, .align = {0.98f, 0.28f}, .depth = -5},
        std::string("<sprite name=\"resource_gold\"> 1500  <sprite name=\"resource_diamond\"> 20"),
        UIConfig::WoodMaterial()->GetHeaderFontData());
    show(root, "ls_royal_banner", {.height = 0.1 * ParentHeight, .align = {0.98f, 0.05f}});
    Add<UIMirroredSprite>(
        root, {.width = 0.11 * ParentWidth, .height = 0.22 * ParentHeight, .align = {0.68f, 0.1f}},
        SpriteS::GetFrame("debrief_reward_container"));
    Add<UIMirroredFittedSprite>(root, {.height = 0.12 * ParentHeight, .align = {0.98f, 0.72f}},
                                SpriteS::GetFrame("tome_slot_empty"));
    root->Update();
    Step(2);
    EXPECT_TRUE(text);
    EXPECT_TRUE(PictureTest::LooksLike("pictures_of_the_interface"));
}
