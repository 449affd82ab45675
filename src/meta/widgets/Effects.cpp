#include "meta/widgets/Effects.h"

#include <cmath>

#include "content/SoundManager.h"
#include "engine/Material.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/PrefabS.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/ForEver.h"

namespace Brindlemark {

using enum RelativeTo;

PrefabC* ShowParticles(const UIComponent* place, ResourceManager::Key effect, float scale, Vector3 offset) {
    const Engine::ObjectTemplate* look = ResourceManager::GetObjectTemplate(effect);
    if (!look) return nullptr;
    PrefabC* particles = PrefabS::AddComponent(place->m_TC, offset, look, "particles");
    particles->p_object->SetLocalScale(Vector3(scale));
    PrefabS::SetCamera(particles, place->m_camera);
    return particles;
}

void AppearOnFallenChest(UIComponent* thing, float opacity) {
    constexpr float kFall = 0.26f;
    thing->Appear({.to = opacity, .seconds = 0.1f, .after = kFall});
}

float BeatingScale(float growth) {
    const auto time = static_cast<float>(std::fmod(Main::m_gameTimeSinceAppStarted, 1.0));
    return 1 + growth * (time < 0.5f ? std::pow(2.0f, 20 * time - 10) : 2 - 2 * time);
}

// --- Over a tab

void UICSidetabHighlighter::Construct(UIComponent* tab, UIColor color, bool isTopTab) {
    UICanvas::Construct(tab);
    Place({.ignoreParentMargins = true});
    m_effectColor = color;
    m_isTopTab = isTopTab;
    m_highlightMat = New<Engine::Material>(
        ResourceManager::GetShader(RESOURCE_FRAMEWORK::TransparentColorGradient_Shader));
    constexpr float kGlow = 0.45f;  // the tab's wood stays visible
    m_highlightMat->m_properties.SetColor("_Color", {color.r, color.g, color.b, kGlow});
    SetDrawHandler({this, &UICSidetabHighlighter::HighlightTabDrawhandler});
    SwingForEver(TweenS::AddFloatTween(m_entity, TweenStyle::Linear, 0.4f, 3, 1, 0,
                                       {m_highlightMat, [material = m_highlightMat.Get()](float width) {
                                            material->m_properties.SetFloat("_CenterWidth", width);
                                        }}));
}

void UICSidetabHighlighter::HighlightTabDrawhandler(UIComponent* c) {
    const UIMaterial& wood = *UIConfig::WoodMaterial();
    Points outline = DebugDraw::GetRoundedRectFlatRightSide(c->m_actualWidth, c->m_actualHeight,
                                                            wood.m_roundedRectRadiusSmall, 2);
    if (m_isTopTab) {
        const float larger = wood.m_roundedRectRadiusDefault / 2.3f;
        outline[3].y -= larger;
        outline[4].x += larger;
    }
    UIPainter painter(c);
    painter.Fill(outline, kWhite, {.depth = -0.1f, .material = m_highlightMat, .uv = Rect{0, 0, 1, 1}});
    painter.Stroke(outline, UIButtonDrawer::CreateColorsByDirection(m_effectColor, m_effectColor, kWhite),
                   UIConfig::StoneMaterial()->m_defaultBevelWidth);
}

// --- Locks

void UICLockBreakParticles::Construct(UIComponent* parent, float scale, Vector2 offset, std::string sound) {
    UICanvas::Construct(parent);
    Place({.depth = -20});
    m_scale = scale;
    m_offset = offset;
    m_soundEffect = std::move(sound);
    SetDrawHandler({this, &UICLockBreakParticles::Burst});
}

void UICLockBreakParticles::Burst() {
    if (std::exchange(m_hasBurst, true)) return;
    if (!m_soundEffect.empty()) SoundManager::PlayUISound(m_soundEffect);
    ShowParticles(this, BM_RESOURCE::EffectLockOpen_Template, m_scale * m_actualHeight,
                  Vector3(m_offset * m_actualHeight, 0));
}

void UILock::Construct(UIComponent* parent, const std::string& picture) {
    UICSpriteFitted::Construct(parent, SpriteS::GetFrame(picture));
    SetDepthOffset(-5);
}

void UILock::Wiggle() {
    if (m_wiggle || m_isShaking) return;
    m_wiggle = TweenS::AddTransformTween(m_TC, TweenedProperty::Rotation, TweenStyle::ElasticOut, {0, 0, -70},
                                         Vector3(0), 0.6f, 0, true);
    SoundManager::PlayUISound("/LockWiggle");
}

void UILock::Break(Delegate<void()> then, UIComponent* over) {
    if (std::exchange(m_isShaking, true)) return;
    m_broken = std::move(then);
    m_over = over ? over : m_parent.Get();
    TweenS::RemoveComponent(m_wiggle, true);
    SoundManager::PlayUISound("/UILockVibration");
    TimerS::CallLater(m_entity, "break", kBreakDelay, {this, &UILock::Burst});
}

void UILock::Burst() {
    if (m_over) New<UICLockBreakParticles>(m_over)->Update();
    const Delegate<void()> broken = std::exchange(m_broken, nullptr);
    DestroyNow();
    if (broken) broken();
}

/// Faster and faster, less and less far, and the lock grows until it bursts.
void UILock::Step() {
    UICSpriteFitted::Step();
    if (!m_isShaking || IsRetired()) return;
    const float seconds = Main::m_gameDeltaTime;
    m_speed += 9.5f * seconds;
    m_time += seconds;
    m_phase += seconds * m_speed;
    m_angle *= 1 - 0.8f * seconds;
    TransformS::SetRotation(m_TC, {0, 0, m_angle * std::sin(m_phase * 180 * kDegreesToRadians)});
    TransformS::SetScale(m_TC, Vector3(1 + 0.11f * m_time));
}

}  // namespace Brindlemark
