#include "ui/widgets/UICRadialProgresser.h"

#include "content/ResourceManager.h"
#include "engine/Material.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/draw/UIPainter.h"

namespace Brindlemark {

void UICRadialProgressBar::Construct(UIComponent* parent, UIColor color) {
    UICanvas::Construct(parent, false, "Radial progress bar");
    m_radialProgressMaterial =
        New<Engine::Material>(ResourceManager::GetShader(BM_RESOURCE::BrindlemarkRadialProgress_Shader));
    m_radialProgressMaterial->SetMainColor(color);
    SetEndColor(color);
    SetDrawHandler({this, &UICRadialProgressBar::DrawHandler});
}

void UICRadialProgressBar::SetProgressValue(float value) {
    m_radialProgressMaterial->m_properties.SetFloat("_Progress", value);
}
void UICRadialProgressBar::SetEndColor(UIColor color) {
    m_radialProgressMaterial->m_properties.SetColor("_ColorFull", color);
}
void UICRadialProgressBar::SetTexture(Engine::Texture* texture) {
    m_radialProgressMaterial->SetMainTexture(texture);
}
void UICRadialProgressBar::SetBgAlphaMultiplier(float value) {
    m_radialProgressMaterial->m_properties.SetFloat("_BgAlphaMultiplier", value);
}
void UICRadialProgressBar::SetOuterCircle(float value) {
    m_radialProgressMaterial->m_properties.SetFloat("_OuterCircle", value);
}

void UICRadialProgressBar::Layout() {
    UICanvas::Layout();
    if (m_isFlipped) TransformS::SetScale(m_TC, Vector3(-1, -1, 1));
}

void UICRadialProgressBar::DrawHandler(UIComponent* c) {
    UIPainter painter(c);
    painter.Fill(painter.Rect(), kWhite, {.material = m_radialProgressMaterial, .uv = kWholeTexture});
}

void UICRadialProgresser::Construct(UIComponent* parent) {
    UICanvas::Construct(parent);
    m_radialProgressBar = New<UICRadialProgressBar>(this, kWhite);
    m_radialProgressBar->Hide();
}

void UICRadialProgresser::StartProgressing(Delegate<void()> finishedAction) {
    float start = TakeProgress();
    if (start < 0.01f) start = m_startProgressBoost;
    m_finishedAction = std::move(finishedAction);
    Tween(start, 1, (1 - start) * m_increaseDuration);
}

void UICRadialProgresser::StartRegressing() {
    const float start = TakeProgress();
    m_finishedAction = nullptr;
    if (start <= 0) return CancelProgress();
    Tween(start, 0, start * m_decreaseDuration);
}

void UICRadialProgresser::Tween(float from, float to, float duration) {
    m_radialProgressBar->Show();
    m_tweenC = TweenS::AddTween(m_entity, TweenStyle::Linear, from, to, duration, 0);
    TweenS::AddTweenEndEventListener(m_tweenC, {this, &UICRadialProgresser::OnTweenEnd});
}

float UICRadialProgresser::TakeProgress() {
    const float progress = m_tweenC ? m_tweenC->currentValue.x : 0;
    TweenS::RemoveComponent(m_tweenC, false);
    return progress;
}

void UICRadialProgresser::OnTweenEnd() {
    CancelProgress();
    if (const auto finished = std::exchange(m_finishedAction, nullptr)) finished();
}

void UICRadialProgresser::CancelProgress() {
    TakeProgress();
    if (!m_radialProgressBar) return;
    m_radialProgressBar->SetProgressValue(0);
    m_radialProgressBar->Hide();
}

void UICRadialProgresser::Step() {
    if (m_tweenC) m_radialProgressBar->SetProgressValue(m_tweenC->currentValue.x);
    UICanvas::Step();
}

}  // namespace Brindlemark
