#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Maths.h"
#include "framework/Component.h"

class TransformC;

namespace Engine {
class Camera;
class FontAsset;
class Material;
class SceneObject;
class SpriteAtlas;
class TextRenderer;
}  // namespace Engine

/// Where a text stands in its rectangle. Capline is the middle of capital letters, midline that of all that
/// is seen; flush stretches the last line as well.
enum class Align {
    TopLeft = 257,
    Top = 258,
    TopRight = 260,
    TopJustified = 264,
    TopFlush = 272,
    TopGeoAligned = 288,
    Left = 513,
    Center = 514,
    Right = 516,
    Justified = 520,
    Flush = 528,
    CenterGeoAligned = 544,
    BottomLeft = 1025,
    Bottom = 1026,
    BottomRight = 1028,
    BottomJustified = 1032,
    BottomFlush = 1040,
    BottomGeoAligned = 1056,
    BaselineLeft = 2049,
    Baseline = 2050,
    BaselineRight = 2052,
    BaselineJustified = 2056,
    BaselineFlush = 2064,
    BaselineGeoAligned = 2080,
    MidlineLeft = 4097,
    Midline = 4098,
    MidlineRight = 4100,
    MidlineJustified = 4104,
    MidlineFlush = 4112,
    MidlineGeoAligned = 4128,
    CaplineLeft = 8193,
    Capline = 8194,
    CaplineRight = 8196,
    CaplineJustified = 8200,
    CaplineFlush = 8208,
    CaplineGeoAligned = 8224,
};

/// A text under a transform.
class TextMeshC final : public BasicComponent {
  public:
    TYPE_NAME(TextMeshC)
    TextMeshC() : BasicComponent(ComponentType::TextMesh) {}

    /// As it was last marked; showing the whole entity leaves hidden what isn't.
    bool m_wasVisible = false;
    Handle<TransformC> m_TC;
    /// The text's own object, and what it shows there.
    Handle<Engine::SceneObject> m_go;
    Handle<Engine::TextRenderer> m_textMesh;

    void RemoveFromSystem(bool removeSharedMaterials) override;
    void OnEntityVisibility(bool visible) override;
    void OnEntityActivity(const ActivitySwitch& how) override;
};

/// Texts. Sizes are in pixels, colours "RRGGBB" or "RRGGBBAA", with or without a "#".
class TextMeshS {
  public:
    static void Initialize();
    static void Shutdown();

    /// An empty white text without wrapping; the offset is its local position. The font's own material shows
    /// it unless another is given.
    static TextMeshC* AddComponent(TransformC* _tc, Vector3 _offset, Engine::FontAsset* _font,
                                   float _fontSize, Align _align, const Engine::Camera* _camera,
                                   Engine::Material* _fontMaterial = nullptr);
    static void RemoveComponent(TextMeshC* _c);

    static void SetText(TextMeshC* _c, std::string _text);
    static void SetUseRichText(TextMeshC* _c, bool _useRichText);
    static void SetFontSize(TextMeshC* _c, float _size);
    /// For texts that choose their size.
    static void SetMinFontSize(TextMeshC* _c, float _size);
    static void SetMaxFontSize(TextMeshC* _c, float _size);
    static void SetLineSpacing(TextMeshC* _c, float _spacing);
    static void SetAlign(TextMeshC* _c, Align _align);
    static void SetRectTransformSize(TextMeshC* _c, float _width, float _height);
    /// Over all else that its camera shows.
    static void SetOverlay(TextMeshC* _c, bool _overlay);

    /// An empty colour changes nothing.
    static void SetColor(TextMeshC* _c, std::string_view _color);
    static void SetColor(TextMeshC* _c, Color _color);
    static void SetAlpha(TextMeshC* _c, float _alpha);
    /// Colours that run over each line, times that of the text.
    static void SetGradients(TextMeshC* _c, std::string_view _top, std::string_view _bottom);
    static void SetGradients(TextMeshC* _c, std::string_view _topLeft, std::string_view _topRight,
                             std::string_view _bottomLeft, std::string_view _bottomRight);
    static void DisableGradients(TextMeshC* _c);
    /// Around the letters, which keep their form. An empty colour is an outline that isn't seen.
    static void SetOutline(TextMeshC* _c, std::string_view _color = "000000", float _width = 0.2f);
    /// Thickens the letters, or thins them.
    static void SetDilation(TextMeshC* _c, float _dilation);

    static void SetCamera(TextMeshC* _c, const Engine::Camera* _camera);
    static void SetVisibility(TextMeshC* _c, bool _visible, bool _markVisibility);
    static void SetVisibilityByTransformComponent(TransformC* _tc, bool _visible, bool _affectChildren,
                                                  bool _affectWholeHierarchy);

    /// Of the lines as they are laid out now.
    static Vector2 GetTextSize(const TextMeshC* _c);

    // --- For texts that are added from then on.
    /// Replaces whatever font is asked for, for languages that need their own; none ends it.
    static void SetLocaleFont(Engine::FontAsset* _font);
    /// Where pictures in texts come from.
    static void SetDefaultFontSpriteAsset(Engine::SpriteAtlas* _sprites);
    /// What the default pictures lack is looked for here; also by the texts that are there already.
    static void SetFallbackFontSpriteAsset(const std::vector<Engine::SpriteAtlas*>& _sprites);

    /// The renderer's font size for each pixel asked for.
    static constexpr float PIXEL_POINT_RATIO = 0.75f;

    static int LiveCount();
};
