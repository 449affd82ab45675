/*
 * Tests text components through what they draw, measure and leave behind. `AddText` gives each
 * text its own entity, centred and seen by the interface camera, with no font of its own. One test
 * compares a drawn picture with a stored one; the others read the renderer's format, look and
 * size, or check that texts disappear with their entities.
 */
#include "engine/TextRenderer.h"
#include "support/Framework.h"
#include "support/Picture.h"

using namespace Engine;

namespace {

using Texts = ScreenTest;

TextMeshC* AddText(std::string text, float size, Vector3 place = Vector3(0)) {
    TextMeshC* added = TextMeshS::AddComponent(EntityManager::AddEntityWithTC(), place, nullptr, size,
                                               Align::Center, CameraS::m_uiCamera);
    TextMeshS::SetText(added, std::move(text));
    return added;
}

TEST_F(Texts, ShowOutlinesGradientsAndAlpha) {
    // A mid-tone background lets both light and dark outlines and the half-transparent text stand
    // out.
    CameraS::m_mainCamera->m_background = {0.3f, 0.45f, 0.3f, 1};
    TextMeshC* outlined = AddText("Outline", 70, {0, 90, 0});
    TextMeshS::SetOutline(outlined, "#402000", 0.4f);
    TextMeshC* thick = AddText("Thick", 50, {-100, 0, 0});
    TextMeshS::SetColor(thick, "FFD040");
    TextMeshS::SetDilation(thick, 0.4f);
    TextMeshC* faded = AddText("Faded", 50, {100, 0, 0});
    TextMeshS::SetOutline(faded);
    TextMeshS::SetAlpha(faded, 0.5f);
    TextMeshS::SetGradients(AddText("Gradient", 70, {0, -90, 0}), "FF4040", "4040FF");
    EXPECT_TRUE(PictureTest::LooksLike("text_components"));
}

TEST_F(Texts, MeasureInPixels) {
    TextMeshC* text = AddText("Varnhold", 40);
    const TextFormat& format = text->m_textMesh->m_format;
    // Sizes are converted on the way to the renderer: 40 becomes a font size of 30, three
    // quarters, and a box 53.33 high, four thirds.
    EXPECT_EQ(format.fontSize, 30);
    EXPECT_NEAR(format.box.y, 53.33, 0.01);
    const Vector2 size = TextMeshS::GetTextSize(text);
    EXPECT_GT(size.x, 3 * size.y);
    TextMeshS::SetFontSize(text, 80);
    // Twice the size gives twice the width, with a pixel left for rounding.
    EXPECT_NEAR(TextMeshS::GetTextSize(text).x, 2 * size.x, 1);
}

TEST_F(Texts, TakeTheLanguagesFontAndPicturesOfTheFallbacks) {
    TextMeshC* before = AddText("<sprite name=\"coin\">", 40);
    // No picture named "coin" is known yet, so the tag takes up no room and isn't shown as letters
    // either.
    EXPECT_EQ(TextMeshS::GetTextSize(before).x, 0);
    SpriteAtlas* icons = New<SpriteAtlas>();
    icons->m_sprites.emplace_back(New<Sprite>(New<Texture>(8, 8), Rect{0, 0, 8, 8}, "coin"));
    TextMeshS::SetFallbackFontSpriteAsset({icons});
    // The font is set between the two texts, and it is the one added afterwards that is checked
    // for it.
    TextMeshS::SetLocaleFont(Resources::Load<FontAsset>("fonts/Rocher"));
    TextMeshC* after = AddText("<sprite name=\"coin\">", 40);
    EXPECT_GT(TextMeshS::GetTextSize(after).x, 0);
    EXPECT_EQ(after->m_textMesh->m_format.font->Name(), "Rocher");
}

TEST_F(Texts, FadeWithTweens) {
    const TextMeshC* text = AddText("fading", 20);
    TweenC* tween = TweenS::AddTransformTween(text->m_TC, TweenedProperty::Alpha, TweenStyle::Linear,
                                              Vector3(0), 1, 0, true);
    TweenS::SetTweenAlphaProperties(tween, false, false, true);
    // The first frame shows the start, so thirty of the sixty count, and alpha is halfway from 1
    // to 0.
    Step(31);
    EXPECT_NEAR(text->m_textMesh->m_look.alpha, 0.5f, 1e-3);
}

TEST_F(Texts, GoWithTheirObjectOrEntity) {
    TextMeshC* text = AddText("gone", 20);
    // Destroys the scene object behind the component's back. Hiding the text and removing its
    // entity must then cope with an object that no longer exists.
    text->m_go->DestroyNow();
    TextMeshS::SetVisibility(text, false, true);
    EntityManager::RemoveEntity(text->p_entity);
    const Handle<TextRenderer> shown = AddText("removed", 20)->m_textMesh;
    EntityManager::RemoveAllEntities();
    EXPECT_FALSE(shown);
    EXPECT_EQ(TextMeshS::LiveCount(), 0);
}

}  // namespace
