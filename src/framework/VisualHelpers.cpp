/*
 * Small components that animate lines, sprites, particles and materials, and the table of makers
 * for these and other components. Settings come in through ReadFields; the renderer or particle
 * system to change is looked up on the owner at each use, and without one nothing is drawn
 * differently. Timed effects advance by Main::m_gameDeltaTime. CurveFollower keeps the clock and
 * hands each curve value to Apply, which for SimpleAlphaChanger sets the sprite's alpha.
 */
#include "framework/VisualHelpers.h"

#include "base/VisualRandom.h"
#include "engine/Line.h"
#include "engine/Particles.h"
#include "engine/Template.h"
#include "framework/Main.h"
#include "framework/SpriteAnimator.h"
#include "framework/UnloadUnusedAssets.h"

using Engine::LineRenderer;
using Engine::Material;
using Engine::PropertyId;
using Engine::SpriteRenderer;
using Engine::TemplateFields;

std::span<const Maker<Engine::Component>> FrameworkComponents() {
    using Engine::ComponentMaker;
    // Static, because the returned span only points at the array, which must outlive the call.
    static constexpr Maker<Engine::Component> kClasses[] = {
        ComponentMaker<ChainProjectileAnimation>(), ComponentMaker<DynamicAnimation>(),
        ComponentMaker<LateMaterialChanger>(),      ComponentMaker<LineTrail>(),
        ComponentMaker<ParticleRandomSeed>(),       ComponentMaker<SimpleAlphaChanger>(),
        ComponentMaker<SimpleTransformScaler>(),    ComponentMaker<SingleSpriteAnimation>(),
        ComponentMaker<SpriteAnimator>(),           ComponentMaker<ThresholdSpriteChanger>(),
        ComponentMaker<UnloadUnusedAssets>(),
    };
    return kClasses;
}

// --- LineTrail

void LineTrail::ReadFields(const TemplateFields& fields) {
    fields.Read("segments", m_maxSegments);
    fields.Read("segmentFadeTime", m_segmentFadeTime);
}

void LineTrail::OnCreated() {
    m_fade = false;
    if (LineRenderer* line = Owner()->Find<LineRenderer>()) line->SetEnabled(false);
}

// Lays m_maxSegments + 1 points evenly from start to end: 4 segments give points at 0, 0.25, 0.5,
// 0.75 and 1 of the way. A call during a fade starts over with the full line.
void LineTrail::SetPoints(Vector3 _start, Vector3 _end) {
    LineRenderer* line = Owner()->Find<LineRenderer>();
    if (!line) return;
    line->m_points.clear();
    for (int i = 0; i <= m_maxSegments; ++i)
        line->m_points.push_back(
            glm::mix(_start, _end, static_cast<float>(i) / static_cast<float>(m_maxSegments)));
    line->SetEnabled(true);
    m_fade = true;
    m_timer = m_segmentFadeTime;
}

void LineTrail::OnUpdate() {
    if (!m_fade) return;
    m_timer -= Main::m_gameDeltaTime;
    if (m_timer > 0) return;
    LineRenderer* line = Owner()->Find<LineRenderer>();
    if (!line || line->m_points.size() < 2) {
        m_fade = false;
        if (line) line->SetEnabled(false);
        return;
    }
    // The point nearest the start goes first, so the line shrinks towards its end. With 5 points
    // and a fade time of 0.1, four removals leave one point and the fifth timeout hides the line,
    // after about 0.5.
    line->m_points.erase(line->m_points.begin());
    m_timer = m_segmentFadeTime;
}

// --- ChainProjectileAnimation

void ChainProjectileAnimation::ReadFields(const TemplateFields& fields) {
    fields.Read("step", material1UVspeed);
    fields.Read("stepTime", material1AnimationTimer);
}

void ChainProjectileAnimation::OnUpdate() {
    const LineRenderer* line = Owner()->Find<LineRenderer>();
    Material* material = line ? line->SharedMaterial() : nullptr;
    m_currentTime1 += Main::m_gameDeltaTime;
    if (!material || m_currentTime1 < material1AnimationTimer) return;
    constexpr PropertyId kPicture = PropertyId::MainTexture();
    material->SetTextureOffset(kPicture, material->TextureOffset(kPicture) + material1UVspeed);
    // The excess is dropped: with a step time of 0.1 and frames of 0.04, the step comes at 0.12. A
    // frame makes at most one step, however long it was.
    m_currentTime1 = 0;
}

// --- Curves over time

void CurveFollower::ReadFields(const TemplateFields& fields) {
    fields.Read("curve", curve);
    fields.Read("startTime", startTime);
}

void CurveFollower::OnStart() {
    time = startTime;
    // Applied here too, so the value at startTime does not wait for the first update.
    Apply(curve.Evaluate(time));
}

void CurveFollower::OnUpdate() {
    time += Main::m_gameDeltaTime;
    Apply(curve.Evaluate(time));
}

void SimpleAlphaChanger::Apply(float alpha) {
    if (SpriteRenderer* sprite = Owner()->Find<SpriteRenderer>()) sprite->m_color.a = alpha;
}

// --- Others

void LateMaterialChanger::ReadFields(const TemplateFields& fields) {
    fields.Read("material", m_currentSharedMaterial);
    fields.Read("texture", _mainTex);
}

void LateMaterialChanger::OnWillDraw(Engine::Camera&) {
    Engine::Renderer* renderer = Owner()->Find<Engine::Renderer>();
    if (!renderer || !m_currentSharedMaterial) return;
    // Set again on each call, so a material assigned to the renderer in between does not last. The
    // texture below goes into the shared material itself.
    renderer->SetSharedMaterial(m_currentSharedMaterial);
    if (_mainTex) m_currentSharedMaterial->SetMainTexture(_mainTex);
}

void ParticleRandomSeed::OnStart() {
    if (Engine::ParticleSystem* particles = Owner()->Find<Engine::ParticleSystem>())
        particles->SetSeed(VisualRandom().Range(-99999, 99999));
}

void DynamicAnimation::OnUpdate() {
    // Replaces the whole local rotation, so the random turns do not add up.
    Owner()->SetLocalEuler({0, 180, VisualRandom().Range(-180, 180)});
}
