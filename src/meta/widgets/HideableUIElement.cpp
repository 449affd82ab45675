#include "meta/widgets/HideableUIElement.h"

#include "content/ResourceManager.h"
#include "engine/Mesh.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIConfig.h"

namespace Brindlemark {

using enum RelativeTo;

// --- Sliding out of view

void HideableUIElement::Initialize() {
    m_visiblePosition = m_uiComponent->m_TC->transform->Position();
    const float unit = m_uiComponent->GetRelativeSize(m_hiddenOffsetRelativeTo);
    m_hiddenPosition = m_visiblePosition + Vector3(m_hiddenOffset * unit, 0);
    m_initialized = true;
}

void HideableUIElement::OverrideTweenProperties(TweenStyle showStyle, float showTime, TweenStyle hideStyle,
                                                float hideTime) {
    m_showTweenStyle = showStyle;
    m_elementTweenTimeShow = showTime;
    m_hideTweenStyle = hideStyle;
    m_elementTweenTimeHide = hideTime;
}

void HideableUIElement::ShowUI(bool useTween, float delay) {
    if (m_isVisible || m_uiComponent->IsRetired()) return;
    m_isVisible = true;
    const auto finished = [this] {
        if (d_onShowFinished) d_onShowFinished();
    };
    if (!useTween) {
        TransformS::SetGlobalPosition(m_uiComponent->m_TC, m_visiblePosition);
        return finished();
    }
    TweenS::RemoveAllTweensFromEntity(m_uiComponent->m_entity);
    TweenC* tween = TweenS::AddTransformTween(m_uiComponent->m_TC, TweenedProperty::Position,
                                              m_showTweenStyle, m_uiComponent->m_TC->transform->Position(),
                                              m_visiblePosition, m_elementTweenTimeShow, delay, true, true);
    TweenS::AddTweenEndEventListener(tween, {this, [finished] { finished(); }});
}

void HideableUIElement::HideUI(bool useTween, bool destroyAfter, float additionalZOffset) {
    if (!m_isVisible || m_uiComponent->IsRetired()) return;
    if (!m_initialized) Initialize();
    m_isVisible = false;
    if (d_onHideStart) d_onHideStart();
    if (!useTween) return TransformS::SetGlobalPosition(m_uiComponent->m_TC, m_hiddenPosition);

    TweenS::RemoveAllTweensFromEntity(m_uiComponent->m_entity);
    const Vector3 away(0, 0, additionalZOffset);
    TweenC* tween =
        TweenS::AddTransformTween(m_uiComponent->m_TC, TweenedProperty::Position, m_hideTweenStyle,
                                  m_uiComponent->m_TC->transform->Position() + away, m_hiddenPosition + away,
                                  m_elementTweenTimeHide, 0, true, true);
    if (destroyAfter)
        TweenS::AddTweenEndEventListener(tween, {this, [this] { m_uiComponent->DestroyNow(); }});
}

void HideableUIElement::Updated() {
    if (!m_isVisible && !m_uiComponent->IsRetired())
        TransformS::SetGlobalPosition(m_uiComponent->m_TC, m_hiddenPosition);
}

// --- Pointing at something

void HighlightPulseUI::Construct(UIComponent* parent) {
    UIComponent::Construct(parent, false, "Ring");
    Place({.depth = -10, .ignoreParentMargins = true});  // before what is beside its parent
    m_material = New<Engine::Material>(*ResourceManager::GetMaterial(RESOURCE_FRAMEWORK::Line8Mat_Material));
    // Its own one needs a texture's coordinates, which the ring hasn't.
    m_material->SetShader(
        ResourceManager::GetShader(RESOURCE_FRAMEWORK::VertexColorUnlitTransparentV2_Shader));
    SetDrawHandler({this, &HighlightPulseUI::CircleDrawHandler});
}

void HighlightPulseUI::CircleDrawHandler(UIComponent* c) {
    const float width = 0.003f * static_cast<float>(UIManager::ScreenHeight);
    UIPainter(c).Stroke(DebugDraw::GetCircle(c->m_actualHeight / 2, 90, Vector2(0), true), kWhite,
                        {width, GeometryGenerator::Position::Center}, {.material = m_material});
}

void HighlightPulseUI::SetAlpha(float alpha) {
    m_material->SetMainColor({1, 1, 1, alpha});
}

void HighlightPulseUI::DoPulse(float delay, bool destroyAfter, int repeatCount) {
    for (Handle<TweenC>* tween : {&m_fadeInTween, &m_pulseTween, &m_fadeOutTween})
        TweenS::RemoveComponent(std::exchange(*tween, nullptr));
    m_destroyAfter = destroyAfter;
    m_repeatCount = repeatCount;
    Update();
    SetAlpha(0);
    m_fadeInTween = TweenS::AddFloatTween(m_entity, TweenStyle::Linear, 0, 1, 0.15f, delay,
                                          {this, &HighlightPulseUI::SetAlpha});
    TweenS::SetRemoveComponentAtFinish(m_fadeInTween, true);
    TransformS::SetScale(m_TC, 0);
    m_pulseTween = TweenS::AddTransformTween(m_TC, TweenedProperty::Scale, TweenStyle::CubicOut,
                                             Vector3(1.5f, 1.5f, 1), 0.6f, delay + 0.05f, true);
    m_fadeOutTween = TweenS::AddFloatTween(m_entity, TweenStyle::Linear, 1, 0, 0.4f, delay + 0.2f,
                                           {this, &HighlightPulseUI::SetAlpha});
    TweenS::AddTweenEndEventListener(m_fadeOutTween, {this, &HighlightPulseUI::OnPulseEnd});
}

void HighlightPulseUI::OnPulseEnd() {
    TweenS::RemoveComponent(std::exchange(m_fadeOutTween, nullptr));
    if (--m_repeatCount > 0) return DoPulse(0, m_destroyAfter, m_repeatCount);
    if (m_destroyAfter) DestroyNow();
}

Corbeline::UICButton* InfoButton::CreateInfoButton(UIComponent* parent) {
    auto* button = New<Corbeline::UICButton>(parent);
    button->SetMargins(0);
    auto* letter = New<Corbeline::UICTextbox>(button, "i", UIConfig::StoneMaterial()->GetButtonFontData());
    letter->SetTextAlign(Align::Center);
    letter->SetFontSize(1, OwnHeight);
    return button;
}

}  // namespace Brindlemark
