#include "ui/widgets/UIBackgroundShadow.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/Mesh.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TweenS.h"
#include "ui/draw/UIPainter.h"

namespace Brindlemark {

using enum RelativeTo;

namespace {

/// A plate with a rim that runs from one colour to another.
struct SoftPlate {
    SoftPlate(Engine::Mesh* coreMesh, Engine::Mesh* fringeMesh) : core(coreMesh), fringe(fringeMesh) {}
    /// As large as the component.
    SoftPlate(const UIComponent* c, float cornerSize, int cornerVertCount) {
        const float rim = c->m_actualHeight * cornerSize;
        const GGData outline(DebugDraw::GetRoundedRect(
            c->m_actualWidth - 2 * rim, c->m_actualHeight - 2 * rim, 0.02f * rim, cornerVertCount));
        core = GeometryGenerator::GenerateFlatMesh(outline);
        fringe =
            GeometryGenerator::GeneratePathMesh(outline, rim, GeometryGenerator::Position::Outside, true);
    }

    void SetColors(Color inner, Color outer) const {
        if (core) std::ranges::fill(core->m_colors, inner);
        if (!fringe) return;
        for (size_t i = 0; i < fringe->m_colors.size(); ++i)  // pairs, from the outside to the inside
            fringe->m_colors[i] = i % 2 == 0 ? outer : inner;
    }

    Engine::Mesh *core = nullptr, *fringe = nullptr;
};

}  // namespace

// --- Shadow

void UIBackgroundShadow::Construct(UIComponent* parent, float shadowSize, float cornerSize, float zDepth,
                                   float shadowDarkness, int cornerVertCount, bool ignoreParentMargins) {
    UICanvas::Construct(parent, false, "Shadow Holder");
    m_ignoreParentMargins = ignoreParentMargins;
    m_cornerVertCount = cornerVertCount;
    m_darkness = std::clamp(shadowDarkness, 0.0f, 1.0f);
    m_cornerSize = std::clamp(cornerSize, 0.05f, 0.45f);
    const float beyond = 1 - shadowSize;
    SetMargins({0.75f * beyond, 0.75f * beyond, 0, beyond, ParentHeight});
    auto* shadow = Add<UIComponent>(this, {.depth = zDepth}, false, "Shadow");
    shadow->SetDrawHandler({this, &UIBackgroundShadow::ShadowDrawhandler});
}

void UIBackgroundShadow::ShadowDrawhandler(UIComponent* c) {
    const SoftPlate plate(c, m_cornerSize, m_cornerVertCount);
    plate.SetColors({0, 0, 0, m_darkness}, {0, 0, 0, 0});
    UIPainter painter(c);
    painter.Show(plate.core, {.depth = -0.5f});
    painter.Show(plate.fringe, {.depth = -0.5f});
}

// --- Glow

void UIBackgroundGlow::Construct(UIComponent* parent, const Colors& colors, const Form& form, bool tweenIn,
                                 float tweenDuration, float tweenDelay) {
    UICanvas::Construct(parent, false, "Glow Holder");
    m_start = colors;
    m_form = form;
    m_form.cornerSize = std::clamp(form.cornerSize, 0.05f, 0.45f);
    m_ignoreParentMargins = form.ignoreParentMargins;
    m_currentMasterOpacity = tweenIn ? 0 : 1;
    SetMargins({1 - form.size, ParentHeight});
    auto* glow = Add<UIComponent>(this, {.depth = form.zDepth}, false, "Glow");
    glow->SetDrawHandler({this, &UIBackgroundGlow::GlowDrawhandler});
    m_glowActive = true;
    if (tweenIn) TweenGlowIn(tweenDuration, tweenDelay);
}

void UIBackgroundGlow::GlowDrawhandler(UIComponent* c) {
    const SoftPlate plate(c, m_form.cornerSize, m_form.cornerVertCount);
    m_innerMesh = m_form.drawInnerMesh ? plate.core : nullptr;
    m_outerMesh = plate.fringe;
    UpdateGlow();
    UIPainter painter(c);
    painter.Show(m_innerMesh, {.depth = -0.5f});
    painter.Show(m_outerMesh, {.depth = -0.5f});
}

void UIBackgroundGlow::StartGlowEffect(const Colors& target, float glowCycleDuration) {
    m_target = target;
    m_cycleTime = glowCycleDuration;
    m_timer = 0;
    m_glowColorChangingActive = true;
}

void UIBackgroundGlow::Step() {
    UICanvas::Step();
    if (!m_glowActive) return;
    if (m_glowTween) m_currentMasterOpacity = m_glowTween->currentValue.x;
    m_timer += Main::m_gameDeltaTime;
    UpdateGlow();
}

void UIBackgroundGlow::UpdateGlow() {
    float progress = 0;  // to the target and back in each cycle
    if (m_glowColorChangingActive && m_cycleTime > 0)
        progress = 0.5f - 0.5f * static_cast<float>(std::cos(2 * std::numbers::pi * m_timer / m_cycleTime));
    Color inner = Lerp(m_start.inner, m_target.inner, progress);
    Color outer = Lerp(m_start.outer, m_target.outer, progress);
    inner.a *= m_currentMasterOpacity;
    outer.a *= m_currentMasterOpacity;
    SoftPlate(m_innerMesh, m_outerMesh).SetColors(inner, outer);
}

void UIBackgroundGlow::Fade(float targetOpacity, float duration, float delay) {
    m_glowActive = true;
    TweenS::RemoveComponent(m_glowTween);
    m_glowTween = TweenS::AddTween(m_entity, TweenStyle::CubicInOut, m_currentMasterOpacity, targetOpacity,
                                   duration, delay);
    TweenS::AddTweenEndEventListener(m_glowTween, {this, &UIBackgroundGlow::OnFaded});
}

void UIBackgroundGlow::OnFaded() {
    m_currentMasterOpacity = m_glowTween->endValue.x;
    UpdateGlow();
    m_glowActive = m_currentMasterOpacity > 0;
    TweenS::RemoveComponent(std::exchange(m_glowTween, nullptr));
}

}  // namespace Brindlemark
