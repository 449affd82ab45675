/*
 * Gives a panel material its text styles, its scale tweens and the basic shapes that looks are
 * painted from. The style getters differ only in the defaults that they hand to Changed(), and the
 * tweens in what they hand to TweenScale(). Faces are painted with a UIPainter of their own, while
 * the two bevel methods use UIPainter::Over() and belong after the face. TakeOverPopup() prepares
 * a popup for a material that paints header and footer itself.
 */
#include "ui/materials/UIMaterial.h"

#include "content/LocalizedFontManager.h"
#include "engine/SceneObject.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/core/UIComponent.h"
#include "ui/draw/UIPainter.h"
#include "ui/widgets/Blocks.h"

using Corbeline::LocalizedFontManager;

// --- Text styles

namespace {

// Null, 0 and an empty optional each mean "as the material has it": {.size = 0.05f} keeps font and
// colours. Colours change only as a whole, so to alter just the shadow, start from a copy of the
// old ones.
FontData Changed(Engine::FontAsset* font, float size, const FontColors& colors, const FontChanges& changes) {
    return {changes.font ? changes.font : font, changes.size == 0 ? size : changes.size,
            changes.colors.value_or(colors)};
}

}  // namespace

FontData UIMaterial::GetHeaderFontData(const FontChanges& _changes) const {
    return Changed(LocalizedFontManager::HeaderFont(), m_headerFontSize, m_headerFontColors, _changes);
}
FontData UIMaterial::GetSubHeaderFontData(const FontChanges& _changes) const {
    return Changed(LocalizedFontManager::HeaderFont(), m_subHeaderFontSize, m_subHeaderFontColors, _changes);
}
FontData UIMaterial::GetBodyFontData(const FontChanges& _changes) const {
    return Changed(LocalizedFontManager::BodyFont(), m_bodyFontSize, m_bodyFontColors, _changes);
}
FontData UIMaterial::GetSmallFontData(const FontChanges& _changes) const {
    return Changed(LocalizedFontManager::BodyFont(), m_smallFontSize, m_smallFontColors, _changes);
}
FontData UIMaterial::GetButtonFontData(const FontChanges& _changes) const {
    return Changed(LocalizedFontManager::HeaderFont(), m_buttonFontSize, m_buttonFontColors, _changes);
}

// --- Tweens

namespace {

TweenC* TweenScale(UIComponent* c, TweenStyle style, Vector3 from, Vector3 to, float seconds) {
    return TweenS::AddTransformTween(c->m_TC, TweenedProperty::Scale, style, from, to, seconds, 0, true);
}

}  // namespace

TweenC* UIMaterial::DefaultTweenIn(UIComponent* _c) {
    // Starts at the scale of a pressed button, not at 0; the elastic curve overshoots 1 before it
    // settles there.
    const Vector3 from(m_buttonTouchInScale, m_buttonTouchInScale, 1);
    return TweenScale(_c, TweenStyle::ElasticOut, from, Vector3(1), 0.5f);
}
TweenC* UIMaterial::DefaultTweenOut(UIComponent* _c) {
    return TweenScale(_c, TweenStyle::CubicInOut, Vector3(1), Vector3(0), 0.2f);
}
TweenC* UIMaterial::ButtonTouchTweenIn(UIComponent* _c) {
    const Vector3 to(m_buttonTouchInScale, m_buttonTouchInScale, 1);
    // Starts from the present scale, so a touch in the middle of another tween doesn't make the
    // button jump. The release and the hit do the same.
    return TweenScale(_c, TweenStyle::Linear, _c->m_TC->transform->LocalScale(), to, 0.04f);
}
TweenC* UIMaterial::ButtonTouchTweenOut(UIComponent* _c) {
    return TweenScale(_c, TweenStyle::Linear, _c->m_TC->transform->LocalScale(), Vector3(1), 0.025f);
}
TweenC* UIMaterial::ButtonHitTween(UIComponent* _c) {
    return TweenScale(_c, TweenStyle::ElasticOut, _c->m_TC->transform->LocalScale(), Vector3(1), 0.4f);
}

// --- Looks

void UIMaterial::ClearDrawHandler(UIComponent* _c) {
    // Making the painter is all that this handler does, so the variable has to stay although
    // nothing uses it.
    UIPainter painter(_c);
}

void UIMaterial::DrawVerticalGradient(UIComponent* _c, UIColor _top, UIColor _mid, UIColor _bot,
                                      float _gradientHeight) {
    // A height of 100 with gradients of 20 leaves a middle of 60, and the outer bands are centred
    // 40 above and below the centre. The gradients may take at most half of the height each, or
    // the middle turns negative.
    const float width = _c->m_actualWidth, middle = _c->m_actualHeight - 2 * _gradientHeight;
    const Vector2 up(0, (_c->m_actualHeight - _gradientHeight) / 2);
    UIPainter painter(_c);
    painter.Fill(DebugDraw::GetRect(width, _gradientHeight, up), VerticalGradient{_mid, _top});
    painter.Fill(DebugDraw::GetRect(width, middle), _mid);
    painter.Fill(DebugDraw::GetRect(width, _gradientHeight, -up), VerticalGradient{_bot, _mid});
}

void UIMaterial::DrawBevels(UIComponent* _c, const Points& _verts, const ColorsByDirection& _colors,
                            float _bevelWidth) {
    Points closed = _verts;
    // Without the first point at the end, the last edge would get no bevel. An outline that is
    // closed already is left alone, as a second copy would add an edge without length.
    if (!closed.empty() && closed.front() != closed.back()) closed.push_back(closed.front());
    UIPainter::Over(_c).Stroke(closed, _colors, _bevelWidth, {.depth = -0.1f});
}

void UIMaterial::DrawSideBevels(UIComponent* _c, const ColorsByDirection& _colors, float _bevelWidth,
                                float _heightMultiplier, Engine::Material* _texture) {
    const float x = _c->m_actualWidth / 2, y = _c->m_actualHeight * _heightMultiplier / 2;
    const UILook look{.depth = -0.5f, .material = _texture, .uv = TextureOn(_c)};
    UIPainter painter = UIPainter::Over(_c);
    // The left side runs up and the right side down, clockwise like a whole outline. The tone
    // follows from the direction, so swapping the points of a side would give it the tone of the
    // opposite one.
    painter.Stroke({{-x, -y}, {-x, y}}, _colors, _bevelWidth, look);
    painter.Stroke({{x, y}, {x, -y}}, _colors, _bevelWidth, look);
}

void UIMaterial::DrawCross(UIComponent* _c, float _thickness, const VerticalGradient& _face,
                           UIColor _shadowColor, float _shadowOffset) {
    // The thickness is a share of the shorter side: 0.2 on 100 by 100 makes t 20. The outline then
    // goes clockwise from (50, -30) over (30, -50) to the notch at (0, -20), and so on round the
    // centre.
    const float x = _c->m_actualWidth / 2, y = _c->m_actualHeight / 2, t = 2 * std::min(x, y) * _thickness;
    const Points cross{{x, t - y},  {x - t, -y}, {0, -t}, {t - x, -y}, {-x, t - y}, {-t, 0},
                       {-x, y - t}, {t - x, y},  {0, t},  {x - t, y},  {x, y - t},  {t, 0}};
    UIPainter painter(_c);
    // The offset is a share of the height and goes down. The shadow is also shrunk to 0.95, and
    // the face gets a lower depth to lie in front of it.
    const PrefabC* shadow = painter.Fill(cross, _shadowColor, {.offset = {0, -2 * y * _shadowOffset}});
    if (shadow) shadow->p_object->SetLocalScale(shadow->p_object->LocalScale() * 0.95f);
    painter.Fill(cross, _face, {.depth = -0.1f});
}

Rect UIMaterial::TextureOn(UIComponent* _c, Vector2 _scale, bool _updatePosition) {
    constexpr float kRepeats = 1.75f;  // in the screen's height
    // The width's count is multiplied by the aspect ratio to keep the texture's proportions: at a
    // ratio of 0.5 it repeats 0.875 times across the screen and 1.75 times up.
    const Vector2 repeats = _scale * kRepeats * Vector2(UIManager::ScreenAspectRatio(), 1);
    return _c->GetUVRect(repeats.x, repeats.y, _updatePosition);
}

UIMaterial::PopupParts UIMaterial::TakeOverPopup(UIComponent* _c) {
    const auto* popup = dynamic_cast<Corbeline::IPopup*>(_c);
    // Anything but a popup with both header and content is left untouched, and the caller gets
    // empty parts.
    if (!popup || !popup->m_header || !popup->m_content) return {};
    const auto scrolls = [](UIComponent* c) {
        return dynamic_cast<Corbeline::IScrollableContainer*>(c) != nullptr;
    };
    UIComponent* header = popup->m_header.Component();
    const UIComponent* content = popup->m_content.Component();
    // Content counts as scrollable if it scrolls itself or if its one and only child does; a
    // scrolling child among several doesn't count.
    PopupParts parts{.title = popup->m_header->IsTitle() ? header : nullptr,
                     .footer = popup->m_footer.Component(),
                     .isScrollable = scrolls(popup->m_content.Component()) ||
                                     (content->m_childs.size() == 1 && scrolls(content->m_childs.front())),
                     .titleDrawsItself = popup->m_header->m_drawWithSeparateDrawhandler};
    // The header loses its handler even if it isn't a title, in which case parts.title is null.
    // The footer is optional.
    header->RemoveDrawHandler();
    if (parts.footer) parts.footer->RemoveDrawHandler();
    PrefabS::RemoveComponentsByEntity(_c->m_entity);
    return parts;
}
