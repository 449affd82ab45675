/*
 * Each text is a component paired with a scene object of its own, whose renderer holds the words,
 * format and look. The setters write straight through to that renderer and keep nothing but the
 * visibility mark on the component. A registry, made by Initialize and required by adding and
 * removing, holds the components along with the picture atlas and locale font that new texts
 * receive.
 */
#include "framework/TextMeshS.h"

#include "engine/Camera.h"
#include "engine/Sprite.h"
#include "engine/TextRenderer.h"
#include "framework/CameraS.h"
#include "framework/ComponentPool.h"
#include "framework/TransformS.h"

using Engine::Camera;
using Engine::FontAsset;
using Engine::SceneObject;
using Engine::SpriteAtlas;
using Engine::TextRenderer;

namespace {

/// Above the sorting orders that anything else has.
constexpr int kOverlayOrder = 30000;

// The font and atlas are read when a text is added, so replacing them leaves existing texts as
// they are.
struct TextMeshRegistry : ComponentPool<TextMeshC> {
    Ref<SpriteAtlas> sprites;
    Ref<FontAsset> localeFont;
};
std::unique_ptr<TextMeshRegistry> g_textMeshes;

// Throws before Initialize and after Shutdown.
TextMeshRegistry& AllTextMeshes() {
    if (!g_textMeshes) ThrowNone("text system");
    return *g_textMeshes;
}

}  // namespace

void TextMeshC::RemoveFromSystem(bool) {
    TextMeshS::RemoveComponent(this);
}

void TextMeshC::OnEntityVisibility(bool visible) {
    // Passes false to keep the mark. Otherwise hiding the entity would mark the text hidden, and
    // showing the entity could not bring it back.
    if (m_wasVisible) TextMeshS::SetVisibility(this, visible, false);
}

void TextMeshC::OnEntityActivity(const ActivitySwitch& how) {
    if (how.visibility) OnEntityVisibility(how.active);
}

void TextMeshS::Initialize() {
    g_textMeshes = std::make_unique<TextMeshRegistry>();
    // Needs the registry from the line above. The empty atlas gives the fallbacks something to be
    // attached to.
    SetDefaultFontSpriteAsset(New<SpriteAtlas>());
}

void TextMeshS::Shutdown() {
    g_textMeshes.reset();
}

TextMeshC* TextMeshS::AddComponent(TransformC* _tc, Vector3 _offset, FontAsset* _font, float _fontSize,
                                   Align _align, const Camera* _camera, Engine::Material* _fontMaterial) {
    TextMeshC* component = AllTextMeshes().pool.AddItem();
    SceneObject* object = SceneObject::Create("Text");
    object->SetParent(_tc->transform, false);
    object->SetLocalPosition(_offset);
    TextRenderer* text = object->Add<TextRenderer>();
    text->SetSharedMaterial(_fontMaterial);
    // The locale font wins over the one asked for.
    text->m_format.font = AllTextMeshes().localeFont ? AllTextMeshes().localeFont.Get() : _font;
    text->m_format.sprites = AllTextMeshes().sprites;
    // Divided here but multiplied for the font size: 24 gives a box 32 high and a font size of 18.
    text->m_format.box.y = _fontSize / PIXEL_POINT_RATIO;
    // A first upper limit that follows the screen, 810 at a height of 1080. SetMaxFontSize
    // replaces it.
    text->m_format.maxFontSize = PIXEL_POINT_RATIO * static_cast<float>(CameraS::m_screenHeight);
    component->m_TC = _tc;
    component->m_go = object;
    component->m_textMesh = text;
    // The field starts as false, and then the text would ignore its entity being shown.
    component->m_wasVisible = true;
    // These setters reach through the handles, so they come after those are filled in.
    SetFontSize(component, _fontSize);
    SetAlign(component, _align);
    SetCamera(component, _camera);
    EntityManager::AddComponentToEntity(_tc->p_entity, component);
    return component;
}

void TextMeshS::RemoveComponent(TextMeshC* _c) {
    // Texts that are on no entity are passed over.
    if (!_c || !_c->p_entity) return;
    // The object is destroyed while the component still knows it; it may be gone already.
    if (SceneObject* object = _c->m_go) object->DestroyNow();
    AllTextMeshes().Remove(_c);
}

// --- Text and size

void TextMeshS::SetText(TextMeshC* _c, std::string _text) {
    _c->m_textMesh->m_text = std::move(_text);
}

void TextMeshS::SetUseRichText(TextMeshC* _c, bool _useRichText) {
    _c->m_textMesh->m_format.richText = _useRichText;
}

void TextMeshS::SetFontSize(TextMeshC* _c, float _size) {
    // 24 pixels become 18.
    _c->m_textMesh->m_format.fontSize = PIXEL_POINT_RATIO * _size;
}

void TextMeshS::SetMinFontSize(TextMeshC* _c, float _size) {
    _c->m_textMesh->m_format.minFontSize = PIXEL_POINT_RATIO * _size;
}

void TextMeshS::SetMaxFontSize(TextMeshC* _c, float _size) {
    _c->m_textMesh->m_format.maxFontSize = PIXEL_POINT_RATIO * _size;
}

void TextMeshS::SetLineSpacing(TextMeshC* _c, float _spacing) {
    _c->m_textMesh->m_format.lineSpacing = PIXEL_POINT_RATIO * _spacing;
}

void TextMeshS::SetAlign(TextMeshC* _c, Align _align) {
    // The renderer gets the bare number, so the enum's values must stay as they are. Each adds a
    // row and a column: Center is 512 + 2, Left 512 + 1.
    _c->m_textMesh->m_format.alignment = static_cast<int>(_align);
}

void TextMeshS::SetRectTransformSize(TextMeshC* _c, float _width, float _height) {
    // Not multiplied by the ratio, unlike the font sizes. Replaces the height set when the text
    // was added.
    _c->m_textMesh->m_format.box = {_width, _height};
}

Vector2 TextMeshS::GetTextSize(const TextMeshC* _c) {
    const Rect bounds = _c->m_textMesh->TextBounds();
    return {bounds.width, bounds.height};
}

// --- Look

void TextMeshS::SetOverlay(TextMeshC* _c, bool _overlay) {
    // Switching it off goes back to 0, not to an earlier order.
    _c->m_textMesh->m_sortingOrder = _overlay ? kOverlayOrder : 0;
}

void TextMeshS::SetColor(TextMeshC* _c, std::string_view _color) {
    // A colour that can't be read changes nothing either.
    if (const std::optional<Color> color = ParseColor(_color)) SetColor(_c, *color);
}

void TextMeshS::SetColor(TextMeshC* _c, Color _color) {
    Engine::TextLook& look = _c->m_textMesh->m_look;
    // Opacity is kept apart from the colour, so SetAlpha can change it alone. Setting a colour
    // later overwrites that alpha.
    look.color = {_color.r, _color.g, _color.b, 1};
    look.alpha = _color.a;
}

void TextMeshS::SetAlpha(TextMeshC* _c, float _alpha) {
    _c->m_textMesh->m_look.alpha = _alpha;
}

void TextMeshS::SetGradients(TextMeshC* _c, std::string_view _top, std::string_view _bottom) {
    // Equal colours on both sides leave a gradient that runs only from top to bottom.
    SetGradients(_c, _top, _top, _bottom, _bottom);
}

void TextMeshS::SetGradients(TextMeshC* _c, std::string_view _topLeft, std::string_view _topRight,
                             std::string_view _bottomLeft, std::string_view _bottomRight) {
    // A corner that can't be read becomes white, which leaves the text's own colour as it is
    // there.
    const auto read = [](std::string_view color) { return ParseColor(color).value_or(kWhite); };
    Engine::TextLook& look = _c->m_textMesh->m_look;
    look.hasGradient = true;
    look.gradient = {read(_topLeft), read(_topRight), read(_bottomLeft), read(_bottomRight)};
}

void TextMeshS::DisableGradients(TextMeshC* _c) {
    _c->m_textMesh->m_look.hasGradient = false;
}

void TextMeshS::SetOutline(TextMeshC* _c, std::string_view _color, float _width) {
    Engine::TextLook& look = _c->m_textMesh->m_look;
    look.outlineColor = ParseColor(_color).value_or(kClear);
    // The letters are thickened by as much as the outline is wide. This replaces an earlier
    // dilation, so call SetDilation afterwards if it should differ.
    look.outlineWidth = look.dilation = _width;
}

void TextMeshS::SetDilation(TextMeshC* _c, float _dilation) {
    _c->m_textMesh->m_look.dilation = _dilation;
}

// --- Camera and visibility

void TextMeshS::SetCamera(TextMeshC* _c, const Camera* _camera) {
    SceneObject* object = _c->m_go;
    // Takes over the camera's layer as it is now; later changes of it aren't followed. Without a
    // camera the layer stays.
    if (_camera && object) object->SetLayer(_camera->Owner()->Layer());
}

void TextMeshS::SetVisibility(TextMeshC* _c, bool _visible, bool _markVisibility) {
    if (SceneObject* object = _c->m_go) object->SetActive(_visible);
    // Unmarked changes last only until the entity's visibility changes next.
    if (_markVisibility) _c->m_wasVisible = _visible;
}

void TextMeshS::SetVisibilityByTransformComponent(TransformC* _tc, bool _visible, bool _affectChildren,
                                                  bool _affectWholeHierarchy) {
    for (const TransformC* tc : TransformS::GetHierarchy(_tc, _affectChildren, _affectWholeHierarchy)) {
        for (TextMeshC* text : EntityManager::GetComponentsByEntity<TextMeshC>(tc->p_entity)) {
            // An entity's texts may hang on other transforms, which are passed over here.
            if (text->m_TC == tc) SetVisibility(text, _visible, true);
        }
    }
}

// --- Shared by texts

void TextMeshS::SetLocaleFont(FontAsset* _font) {
    AllTextMeshes().localeFont = _font;
}

void TextMeshS::SetDefaultFontSpriteAsset(SpriteAtlas* _sprites) {
    AllTextMeshes().sprites = _sprites;
}

void TextMeshS::SetFallbackFontSpriteAsset(const std::vector<SpriteAtlas*>& _sprites) {
    // Changes the default atlas itself, which is why texts that share it notice. The list replaces
    // the former one, and the default atlas must not be none.
    AllTextMeshes().sprites->m_fallbacks.assign(_sprites.begin(), _sprites.end());
}

int TextMeshS::LiveCount() {
    return AllTextMeshes().pool.Count();
}
