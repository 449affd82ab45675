/*
 * Draws small samples of shaders, one for each set of values, and compares every sheet of them
 * with a stored picture. Icon, Square and Bar each build a mesh and a new material and hand them
 * to Next, which writes the values into the material and places the sample. The place moves on
 * with each call, so the order of the calls decides where a sample is, and one put in between
 * shifts those after it. The size that a test opens must fit the number of its samples.
 */
#include "engine/Resources.h"
#include "gallery/Stage.h"
#include "support/Picture.h"

using namespace Engine;
using namespace Stage;

namespace {

using Values = std::vector<std::pair<const char*, Vector4>>;

/// Shows one thing after the other, in rows from the upper left.
class ShadersTest : public PictureTest {
  protected:
    // The values are written into the material itself, so each sample needs one of its own; a
    // shared one would show the last values everywhere.
    void Next(Mesh* mesh, Vector2 size, Material* material, const Values& values) {
        // In a width of 392 the eighth icon ends at 384 and stays, while a ninth would end at 432
        // and starts a new row. Bars of 92 pixels come four to a row.
        if (m_place.x + size.x > static_cast<float>(Graphics::Width())) NextRow();
        for (const auto& [name, value] : values)
            material->m_properties.SetVector(name, value);
        MeshRenderer* renderer = SceneObject::Create()->Add<MeshRenderer>();
        renderer->SetMesh(mesh);
        renderer->SetSharedMaterial(material);
        const Vector2 corner(-Graphics::Width() / 2, Graphics::Height() / 2);
        // A renderer's place is its middle, so half the size is added. The first icon of a sheet
        // of 392 x 196 lands at -170, 72.
        renderer->Owner()->SetPosition(
            {corner.x + m_place.x + size.x / 2, corner.y - m_place.y - size.y / 2, 0});
        m_place.x += size.x + kGap;
        // The highest sample of the row decides where the next one starts.
        m_rowHeight = std::max(m_rowHeight, size.y);
    }
    void NextRow() {
        m_place = {kGap, m_place.y + m_rowHeight + kGap};
        m_rowHeight = 0;
    }

    void Icon(const char* shader, const Values& values, Color color = kWhite,
              const char* name = "ui/kit#gem") {
        const Sprite* sprite = Sprite::Load(name);
        const Rect part = sprite->UvRect();
        Mesh* mesh = Mesh::Quad(44, 44);
        // Squeezes the coordinates from 0 to 1 into the sprite's part of the sheet, as a plain
        // mesh doesn't know of sprites.
        for (Vector2& uv : mesh->m_uvs)
            uv = Vector2(part.x, part.y) + uv * Vector2(part.width, part.height);
        // One colour for each of the four corners. Some shaders read a state from it instead of a
        // tint.
        mesh->m_colors.assign(4, color);
        Next(mesh, {44, 44}, NewMaterial(shader, *sprite), values);
    }
    /// A whole square with a picture of its own.
    void Square(const char* shader, const Values& values, Texture* picture = nullptr, Color color = kWhite) {
        Mesh* mesh = Mesh::Quad(44, 44);
        mesh->m_colors.assign(4, color);
        Next(mesh, {44, 44}, NewMaterial(shader, picture), values);
    }
    void Bar(const char* shader, const Values& values, Color color = kWhite, Vector4 channel = Vector4(0)) {
        Mesh* mesh = Mesh::Quad(92, 16);
        mesh->m_colors.assign(4, color);
        // A second set of four numbers at each corner, for the shaders that take their amounts
        // from the mesh and not from the material.
        mesh->m_channels[0].assign(4, channel);
        Next(mesh, {92, 16}, NewMaterial(shader), values);
    }

    static constexpr float kGap = 4;
    Vector2 m_place{kGap};
    float m_rowHeight = 0;
};

// Values are handed over as vectors throughout, so a single number goes into the first part.
Vector4 One(float value) {
    return {value, 0, 0, 0};
}
Vector4 Rgb(uint32_t rgb, float alpha = 1) {
    const Color color = FromHex(rgb, alpha);
    return {color.r, color.g, color.b, color.a};
}

}  // namespace

TEST_F(ShadersTest, PicturesFollowTheirValues) {
    // Four rows of eight samples with gaps of 4 pixels fill this exactly: 4 + 4 * 48 is 196.
    Open(392, 196);
    const char* adjust = "Shaders/BrindlemarkCustomColorAdjust";
    // Without values the shader's defaults show, for comparison with those that follow; other
    // shaders below begin the same way.
    Icon(adjust, {});
    Icon(adjust, {{"_Saturation", One(-1)}});
    Icon(adjust, {{"_Brightness", One(-0.3f)}});
    Icon(adjust, {{"_Contrast", One(-0.6f)}});
    Icon(adjust, {{"_TintColor", Rgb(0xffd800)}, {"_TintAmount", One(0.5f)}});
    Icon(adjust, {{"_MainAlpha", One(0.4f)}});
    Icon("Shaders/BrindlemarkGreyscale", {});
    Icon("Shaders/BrindlemarkColoredSilhouette", {{"_Color", Rgb(0x26293a)}});

    // The numbers go into the mesh's colour here, and the material gets none.
    Icon("Shaders/BrindlemarkUILerpWhite", {}, {0.5f, 0, 0, 0});
    Icon("Shaders/BrindlemarkSpriteBlendAdd", {{"_ColorTint", Rgb(0xffffff, 0.5f)}});
    Icon("Shaders/DarkenedPart",
         {{"_DarkenDirX", One(1)}, {"_DarkenMinX", One(0.16f)}, {"_DarkenAmountX", One(0.6f)}});
    Icon("Shaders/DarkenedPart", {{"_DarkenDirY", One(1)}, {"_DarkenMaxY", One(0.94f)}});
    const char* cooldown = "Shaders/BrindlemarkRadialCooldownIndicator";
    Icon(cooldown, {{"_Progress", One(0)}});
    Icon(cooldown, {{"_Progress", One(0.3f)}});
    Icon(cooldown, {{"_Progress", One(0.3f)}, {"_ZeroAngle", One(0)}, {"_DarkenAmount", One(1)}});
    Icon(cooldown, {});

    const char* flash = "Shaders/BrindlemarkDirectionalFlash";
    Icon(flash, {});
    Icon(flash, {{"_FlashStart", One(0)}, {"_FlashLength", One(1)}});
    Icon(flash, {{"_FlashStart", One(0)}, {"_FlashLength", One(1)}, {"_FlashDirection", One(90)}});
    Icon(flash, {{"_FlashStart", One(0.4f)},
                 {"_FlashBiasColor", Rgb(0xd9b3ff)},
                 {"_FlashBiasAmount", One(8)},
                 {"_FlashBiasSteepness", One(9)}});
    Icon(flash, {{"_FlashStart", One(0.2f)},
                 {"_FlashColor", Rgb(0xffd93b)},
                 {"_FlashBrightness", One(1.5f)},
                 {"_FlashGlowiness", One(2)},
                 {"_FlashTintAmount", One(0.6f)},
                 {"_FlashEdgeSteepness", One(4)}});
    const char* highlight = "Shaders/BrindlemarkRotatingHighlight";
    Icon(highlight, {{"_EndOpacity", One(0)}});
    Icon(highlight, {{"_EndOpacity", One(0)}, {"_Phase", One(0.25f)}, {"_FadeBias", One(1.5f)}});

    Texture* wood = Repeating("ui/wood");
    Square("Framework/Shaders/RoundedTexture", {{"_Radius", One(0.3f)}}, wood);
    Square("Framework/Shaders/UpdatedShaders/TransparentColorGradient", {{"_CenterWidth", One(1.2f)}});
    const char* ring = "Shaders/BrindlemarkRadialProgress";
    Square(ring, {});
    Square(ring, {{"_Progress", One(0.6f)}, {"_Color", Rgb(0xff6d79)}, {"_ColorFull", Rgb(0x43ff5d)}});
    // The progress goes beyond 1 here, to show what a ring does with too much.
    Square(ring, {{"_Progress", One(1.1f)}, {"_InnerCircle", One(0.2f)}, {"_OuterCircle", One(0.5f)}}, wood);
    Square(ring, {{"_Progress", One(0.3f)}, {"_BgAlphaMultiplier", One(0.7f)}});

    // The mask lies to the left at first, and then to the right.
    for (const float amount : {0.0f, 0.5f, 1.0f}) {
        Material* ground = NewMaterial("Brindlemark/TerrainTransition");
        ground->m_properties.SetTexture("_TopTerrain", Repeating("ui/grass"));
        ground->m_properties.SetTexture("_BottomTerrain", Repeating("ui/earth"));
        for (const char* mask : {"_MaskA", "_MaskB"})
            ground->m_properties.SetTexture(mask, Resources::Load<Texture>("ui/kit"));
        // Both masks use the same strip of the texture, 0.12 wide. The first reads it from 0 to
        // 0.12; the second, with its negative scale and the offset, from 0.12 to 0, so it is
        // mirrored.
        ground->SetTextureScale("_MaskA", {0.12f, 0.12f});
        ground->SetTextureScale("_MaskB", {-0.12f, 0.12f});
        ground->SetTextureOffset("_MaskB", {0.12f, 0});
        Next(Mesh::Quad(44, 44), {44, 44}, ground, {{"_Amount", One(amount)}});
    }
    EXPECT_TRUE(LooksLike("gallery_pictures"));
}

TEST_F(ShadersTest, BarsFollowTheirValues) {
    // Room for four rows of four bars: 4 + 4 * 20 is 84, and the rest is left below.
    Open(392, 88, {0.5f, 0.42f, 0.3f, 1});
    const char* bar = "Shaders/BrindlemarkGradientProgress";
    // Makes the entry that many samples share, so their lists name just what differs.
    const auto fill = [](float amount) {
        return std::pair<const char*, Vector4>("_FillAmount", One(amount));
    };
    Bar(bar, {});
    Bar(bar, {fill(0.6f), {"_EdgeColorFill", Rgb(0xffffff, 0.6f)}, {"_EdgeWidth", One(0.2f)}});
    Bar(bar, {fill(0.6f),
              {"_TopColorFill", Rgb(0xff6d79)},
              {"_BottomColorFill", Rgb(0xfe3e4e)},
              {"_Rounding", One(0.1f)}});
    Bar(bar, {fill(0.6f), {"_StepCount", One(5)}, {"_StepWidth", One(0.2f)}, {"_StepDarkness", One(0.8f)}});
    Bar(bar, {fill(0.3f),
              {"_TopColorBG", Rgb(0x414141)},
              {"_BottomColorBG", Rgb(0x676767)},
              {"_EdgeColorBG", Rgb(0xffffff)}});
    // The ratio is that of the sample itself, 92 / 16.
    Bar(bar, {fill(0.6f), {"_DrawBackground", One(0)}, {"_WidthToHeightRatio", One(5.75f)}});
    Bar(bar, {{"_Flash", One(1)},
              {"_FlashStart", One(0.7f)},
              {"_FlashEnd", One(0.4f)},
              {"_FlashEndAlpha", One(0.5f)},
              {"_FlashGlow", One(0)}});
    // Start and end meet at 0.5, so the opposite angles and biases alone shape the flash.
    Bar(bar, {{"_Flash", One(1)},
              {"_FlashStart", One(0.5f)},
              {"_FlashEnd", One(0.5f)},
              {"_FlashStartEdgeBias", One(1)},
              {"_FlashEndEdgeBias", One(-1)},
              {"_FlashStartAngle", One(45)},
              {"_FlashEndAngle", One(-45)},
              {"_FlashColor", Rgb(0x00a0ff)},
              {"_FlashEndAlpha", One(1)}});

    const char* two = "Shaders/Brindlemark2ColorProgressBar";
    Bar(two, {{"_FillAmount1", One(0.4f)}, {"_FillAmount2", One(0.7f)}});
    const char* points = "Shaders/BrindlemarkPlayerProgressBar";
    Bar(points, {{"_PointProgress", One(0.4f)}, {"_BonusProgress", One(0.8f)}});
    // The target lies between points and bonus here, and below the points in the sample after it.
    Bar(points,
        {{"_PointProgress", One(0.4f)}, {"_BonusProgress", One(0.8f)}, {"_TargetProgress", One(0.6f)}});
    Bar(points,
        {{"_PointProgress", One(0.6f)}, {"_BonusProgress", One(0.8f)}, {"_TargetProgress", One(0.4f)}});
    const char* plain = "Shaders/OptimizedProgressBar";
    // Colour and amounts come from the mesh alone, as they do for the health bars below, so the
    // list of values stays empty.
    Bar(plain, {}, {0.67f, 0.87f, 0.93f, 1}, {0.4f, 0, 0, 0});
    Bar(plain, {}, {0.67f, 0.87f, 0.93f, 1}, {1, 1, 0, 0});
    const Vector4 blue(0, 0.82f, 0.97f, 0), red(0.89f, 0.09f, 0.16f, 0);
    Bar("Shaders/HealthBar", {}, {0.5f, 0.7f, 0, 1}, blue);
    Bar("Shaders/HealthBar", {}, {0.9f, 0, 1, 0.5f}, red);
    EXPECT_TRUE(LooksLike("gallery_bars"));
}

TEST_F(ShadersTest, UnitsShowWhatHappensToThem) {
    // Two rows of eight samples: six made from the shader and ten from materials that are loaded.
    Open(392, 100, {0.49f, 0.6f, 0.35f, 1});
    const auto add = [this](Material* material, const Values& values, Color state) {
        material->SetMainTexture(Resources::Load<Texture>("units/soldier"));
        // Shows a quarter of the sheet in each direction, from 0.62 to 0.87 across and from 0.68
        // to 0.93 upwards.
        material->SetTextureScale("_MainTex", {0.25f, 0.25f});
        material->SetTextureOffset("_MainTex", {0.62f, 0.68f});
        Mesh* mesh = Mesh::Quad(44, 44);
        // The unit's state travels in the colour. The first samples raise red, green and blue one
        // at a time from 0, and then lower alpha to 0.5.
        mesh->m_colors.assign(4, state);
        Next(mesh, {44, 44}, material, values);
    };
    const char* unit = "Shaders/BrindlemarkMegaShader";
    add(NewMaterial(unit), {}, {0, 0, 0, 1});
    add(NewMaterial(unit), {}, {0.75f, 0, 0, 1});
    add(NewMaterial(unit), {}, {0, 0.7f, 0, 1});
    add(NewMaterial(unit), {}, {0, 0, 0.9f, 1});
    add(NewMaterial(unit), {}, {0, 0, 0, 0.5f});
    add(NewMaterial(unit), {{"_TransparencyIntensity", One(1.3f)}}, {0, 0, 0, 1});
    const std::string folder = "Effects/Materials/";
    const auto addMaterial = [&](const char* name, float state) {
        // Works on a copy, since add sets the texture, its scale and its offset, which would
        // otherwise change the loaded material for whoever uses it next.
        add(New<Material>(*Resources::Load<Material>(folder + name)), {}, {0, state, 0, 1});
    };
    addMaterial("UnitMaterials/EtherealArtifactUnitMaterial", 0);
    for (const char* name : {"EffectFrozenMat", "EffectMindControlledMat", "UnitMaterials/EffectBurnMat",
                             "UnitMaterials/EffectCharmMat", "UnitMaterials/EffectDemoralizeMat",
                             "UnitMaterials/EffectDoubleMat", "UnitMaterials/EffectFearMat",
                             "UnitMaterials/EffectPlagueMat", "UnitMaterials/EffectStoneMat"})
        addMaterial(name, 0.6f);
    EXPECT_TRUE(LooksLike("gallery_units"));
}
