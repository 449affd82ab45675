/*
 * Draws text off screen and judges the pixels, either against a named picture or against a second
 * drawing that must come out the same. Tests call Open first, since Add places its boxes by the
 * size of the screen. Add makes a plain text, and AddHeading builds on it with an outline and a
 * copy behind as the shadow. Icons supplies a small atlas made in code, which the fixture holds
 * for texts with sprites. Distances are in pixels from the top left, while the scene has its
 * origin in the middle and y upwards.
 */
#include "engine/TextRenderer.h"
#include "support/Picture.h"

using namespace Engine;

namespace {

constexpr Color kInk{0.23f, 0.17f, 0.12f, 1}, kDark{0.1f, 0.07f, 0.05f, 1};

/// A gold coin and a green gem, drawn with some care for their edges.
SpriteAtlas* Icons() {
    constexpr int kSize = 64;
    Texture* texture = New<Texture>(2 * kSize, kSize, "icons");
    std::vector<Color32> pixels;
    for (int y = 0; y < kSize; ++y) {
        for (int x = 0; x < 2 * kSize; ++x) {
            // Subtracting 31.5 puts the centre between pixels 31 and 32, so both halves of a 64
            // pixel picture mirror each other.
            const float right = static_cast<float>(x % kSize) - 31.5f, up = static_cast<float>(y) - 31.5f;
            const bool isGem = x >= kSize;
            // How far the pixel lies inside the shape, negative outside. The coin is a circle with
            // a radius of 30. The gem is a diamond that would reach 37.5 upwards, so the picture's
            // border at 31.5 gives it flat ends.
            const float edge =
                isGem ? 30 - std::abs(right) - std::abs(up) * 0.8f : 30 - std::sqrt(right * right + up * up);
            // Alpha falls from 1 to 0 over one pixel around the edge: an edge of 0.5 is solid, 0
            // is half and -0.5 is clear.
            const auto alpha = static_cast<uint8_t>(std::clamp(edge + 0.5f, 0.0f, 1.0f) * 255);
            const bool isRim = edge < 5;
            const Color32 gem = isRim ? Color32{10, 90, 40, alpha} : Color32{60, 220, 110, alpha};
            // Clear pixels keep the rim's colour, so averaging them into the smaller versions
            // doesn't tint the border.
            const Color32 coin = isRim ? Color32{160, 90, 10, alpha} : Color32{255, 205, 60, alpha};
            pixels.push_back(isGem ? gem : coin);
        }
    }
    texture->SetPixels(0, 0, 2 * kSize, kSize, pixels);
    texture->SetSmallerVersions(SmallerVersions::Blended);
    texture->Apply();
    SpriteAtlas* atlas = New<SpriteAtlas>();
    // The emoji U+1F48E finds its picture by its code in small hex digits, the coin is asked for
    // by a tag.
    atlas->m_sprites = {New<Sprite>(texture, Rect{0, 0, kSize, kSize}, "coin"),
                        New<Sprite>(texture, Rect{kSize, 0, kSize, kSize}, "1f48e")};
    return atlas;
}

}  // namespace

class TextPictureTest : public PictureTest {
  protected:
    void TearDown() override {
        // Members live until the fixture's destructor, which runs after TearDown. Letting go here
        // means that the base class cleans up with the atlas no longer held.
        m_icons = nullptr;
        PictureTest::TearDown();
    }

    Ref<SpriteAtlas> m_icons = Icons();

    /// Places are those of the box's top left corner, from the top left of the screen.
    TextRenderer* Add(const char* font, std::string text, float pixels, Rect box) {
        TextRenderer* renderer = SceneObject::Create()->Add<TextRenderer>();
        renderer->m_text = std::move(text);
        renderer->m_format.font = Resources::Load<FontAsset>(std::string("fonts/") + font);
        // Font sizes are three quarters of the pixels: 60 pixels are a size of 45.
        renderer->m_format.fontSize = pixels * 0.75f;
        renderer->m_format.box = {box.width, box.height};
        renderer->m_look.color = kInk;
        const Vector2 corner(-Graphics::Width() / 2, Graphics::Height() / 2);
        // The object stands at the middle of its box. On a screen of 200 by 100 the box {10, 10,
        // 180, 80} gives -100 + 10 + 90 = 0 across and 50 - 10 - 40 = 0 up.
        renderer->Owner()->SetPosition(
            {corner.x + box.x + box.width / 2, corner.y - box.y - box.height / 2, 0});
        return renderer;
    }

    /// As headings of the game are: white, with an outline and a shadow below.
    TextRenderer* AddHeading(const char* font, std::string text, float pixels, Rect box, bool fits = false) {
        TextRenderer* heading = Add(font, std::move(text), pixels, box);
        heading->m_format.sprites = m_icons;
        if (fits) {
            heading->m_format.autoSize = true;
            heading->m_format.alignment = 514;
        }
        heading->m_look.color = kWhite;
        heading->m_look.dilation = heading->m_look.outlineWidth = 0.2f;
        heading->m_look.outlineColor = kDark;
        // Copied when text, font and box are set, so the shadow shares them. What a caller changes
        // on the returned heading afterwards doesn't reach the shadow.
        TextRenderer* shadow = heading->Owner()->Copy()->Find<TextRenderer>();
        // Replaces the whole look, so the outline that came with the copy is gone. The larger
        // dilation makes the shadow wider than the letters.
        shadow->m_look = {.color = kDark, .dilation = 0.375f};
        // The drop grows with the letters, about 5.7 units at a font size of 67.5. The 1 in z puts
        // the shadow behind the heading.
        shadow->Owner()->SetPosition(heading->Owner()->Position() +
                                     Vector3(0, -0.085f * heading->FontSize(), 1));
        return heading;
    }
};

TEST_F(TextPictureTest, Sizes) {
    Open(1400, 600, {0.95f, 0.92f, 0.85f, 1});
    float top = 6;
    for (const int pixels : {8, 10, 12, 16, 24, 48, 100, 200}) {
        const float size = static_cast<float>(pixels);
        Add("AlphiiRg_Bold_SDF", "Guard the tower! 123456789", size, {10, top, 700, size * 1.2f});
        Add("NotoSansTC_RegularSDF", "保衛高塔 마을을 지켜라 1234", size,
            {size < 100 ? 710 : 1400.0f, top, 700, size * 1.2f});
        // A quarter more than the letters plus 4 pixels. The last row starts at 306.5 and its box
        // ends at 546.5, within the 600.
        top += size * 1.25f + 4;
    }
    EXPECT_TRUE(LooksLike("text_sizes"));
}

TEST_F(TextPictureTest, LettersAreAsDetailedAsTheirPixels) {
    Open(200, 100);
    Add("Rocher", "Tower", 60, {10, 10, 180, 80});
    Graphics::SetSharpness(2);
    Graphics::DrawFrame();
    // Twice the sharpness gives 400 by 200 pixels for a screen of 200 by 100. They are kept
    // because the next frame draws over them.
    const Ref<Texture> sharp = Graphics::ReadPixels({0, 0, 400, 200});
    Graphics::OpenOffScreen(400, 200);
    Graphics::DrawFrame();
    EXPECT_EQ(Differences(*Screen(), *sharp), 0);
}

TEST_F(TextPictureTest, OutlinesFadeWithTheirObject) {
    Open(200, 120, {0.85f, 0.78f, 0.66f, 1});
    TextRenderer* text = Add("Rocher", "-1", 90, {20, 5, 160, 110});
    text->m_look = {.color = kWhite, .outlineWidth = 0.3f, .outlineColor = kDark};
    for (const float alpha : {0.5f, 0.0f}) {
        text->m_look.alpha = alpha;
        Graphics::DrawFrame();
        const Ref<Texture> expected = Screen();
        // Back to full alpha, so that the fading below comes from the object alone. The difference
        // expected here proves that the text can be seen at all.
        text->m_look.alpha = 1;
        Graphics::DrawFrame();
        EXPECT_GT(Differences(*Screen(), *expected), 500);
        text->Owner()->SetOpacity(alpha);
        Graphics::DrawFrame();
        EXPECT_EQ(Differences(*Screen(), *expected), 0) << alpha;
        // The next round draws its expected picture first and needs an object at full opacity.
        text->Owner()->SetOpacity(1);
    }
}

TEST_F(TextPictureTest, Styles) {
    Open(1400, 780, {0.85f, 0.78f, 0.66f, 1});
    AddHeading("Rocher", "Victory! Wave 25", 90, {20, 10, 900, 110})->m_look.color = {1, 0.85f, 0.35f, 1};
    TextRenderer* gradient = AddHeading("Rocher", "Legendary", 80, {880, 10, 500, 110});
    gradient->m_look.hasGradient = true;
    // Two equal pairs of corners, so the colour changes in one direction alone.
    gradient->m_look.gradient = {{1, 1, 0.6f, 1}, {1, 1, 0.6f, 1}, {1, 0.45f, 0.1f, 1}, {1, 0.45f, 0.1f, 1}};
    AddHeading("Repo_Black_cyrillic_SDF", "Победа! Волна 25", 48, {20, 130, 600, 60});
    AddHeading("NotoSansKR_RegularSDF", "승리! 웨이브 25", 48, {520, 130, 400, 60});
    AddHeading("AlibabaSansTC_75_SDF_Extra", "勝利！第25波 塔之怒", 48, {900, 130, 500, 60});

    const char* paragraph =
        "The <b>bold</b> watch keeps the <i>old</i> tower, <u>whatever comes</u>. <s>Nobody</s> knows "
        "<color=#B01010>who</color> built it; some say it cost <size=140%>1,000,000</size> "
        "<sprite name=\"coin\"> and a \U0001F48E as large as a fist.";
    for (const int alignment : {257, 258, 260, 264}) {
        // The low bits hold the alignment across, one bit for each kind, and its position picks
        // the column: 257, 258, 260 and 264 give 0 to 3 and so 20, 360, 700 and 1040.
        const float left =
            20 + 340.0f * static_cast<float>(std::countr_zero(static_cast<unsigned>(alignment & 15)));
        TextRenderer* text = Add("AlphiiRg_Bold_SDF", paragraph, 22, {left, 210, 320, 210});
        text->m_format.sprites = m_icons;
        text->m_format.wrap = true;
        text->m_format.alignment = alignment;
    }
    const char* translated[] = {
        "Храбрая стража хранит старую башню, что бы ни случилось. Никто не знает, кто её построил.",
        "용감한 파수꾼들은 무슨 일이 있어도 낡은 탑을 지킵니다. 누가 지었는지는 아무도 모릅니다.",
        "勇敢的守衛無論如何都會守護這座古老的高塔。沒有人知道是誰建造了它，「據說」花了一百萬枚金幣。",
        "勇敢的守卫无论如何都会守护这座古老的高塔。没有人知道是谁建造了它，“据说”花了一百万枚金币。"};
    const char* fonts[] = {"OpenSans_SemiBold_cyrillic_SDF", "NotoSansKR_RegularSDF", "NotoSansTC_RegularSDF",
                           "HurmeRegularSDF"};
    for (int i = 0; i < 4; ++i) {
        TextRenderer* text =
            Add(fonts[i], translated[i], 22, {20 + 340.0f * static_cast<float>(i), 440, 320, 150});
        text->m_format.wrap = true;
    }

    Material* solid = New<Material>(Shader::Find("Sprites/Default"));
    const auto addPanel = [&](Rect box) {
        MeshRenderer* panel = SceneObject::Create()->Add<MeshRenderer>();
        panel->SetMesh(Mesh::Quad(box.width, box.height));
        // One colour for each corner of the quad.
        panel->GetMesh()->m_colors.assign(4, {0.35f, 0.55f, 0.2f, 1});
        panel->SetSharedMaterial(solid);
        // The same reckoning as in Add, with 700 and 390 as half of this screen. A z of 5 lies
        // behind the headings at 0 and their shadows at 1.
        panel->Owner()->SetPosition({box.x + box.width / 2 - 700, 390 - box.y - box.height / 2, 5});
    };
    // Labels shrink until they fit their buttons.
    const char* labels[] = {"Upgrade", "Upgrade the tower", "Alle Türme sofort verbessern",
                            "1250<space=0.25em><voffset=-0.125em><sprite name=\"coin\">"};
    for (int i = 0; i < 4; ++i) {
        const Rect box{20 + 250.0f * static_cast<float>(i), 620, 230, 70};
        addPanel(box);
        // The label has 200 by 54 pixels, the panel less 15 at the sides and 8 above and below.
        AddHeading("Rocher", labels[i], 60, {box.x + 15, box.y + 8, box.width - 30, box.height - 16}, true);
    }
    for (const TextOverflow overflow : {TextOverflow::Show, TextOverflow::Ellipsis, TextOverflow::Truncate}) {
        // The value of the enum picks the column, so reordering TextOverflow would move the boxes
        // in the picture.
        const Rect box{20 + 250.0f * static_cast<float>(overflow), 710, 230, 60};
        addPanel(box);
        TextRenderer* text =
            Add("HurmeRegularSDF", "Nobody knows who built it, and nobody asks any more.", 20, box);
        text->m_format.overflow = overflow;
        text->m_format.wrap = true;
    }
    EXPECT_TRUE(LooksLike("text_styles"));
}
