/*
 * Draws lines from a shooter to what it aims at and applies effects through them for as long as
 * they last. Beam holds what all share: the line, the running picture and the tests for a lost
 * shooter or a target out of reach. FadingBeam adds the changes of brightness and calls Last each
 * tick while the beam lives. ShootProjectile sets the ends, shows the line and calls Begin, the
 * step that makes the beam live; from then on Update looks after it until one of the tests calls
 * Disable.
 */
#include <algorithm>
#include <array>
#include <cmath>

#include "base/VisualRandom.h"
#include "battle/BattleRandom.h"
#include "battle/UnitVector.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/CollisionMaskTable.h"
#include "battle/abilities/DamageEffects.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/projectiles/FlyingProjectile.h"
#include "battle/projectiles/StretchedLine.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/Unit.h"
#include "content/ResourceManager.h"
#include "data/Abilities.h"
#include "engine/Line.h"
#include "engine/Skeleton.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "framework/TweenS.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

/// The base of projectiles that are seen as a line from their shooter, for as long as they last.
class Beam : public Projectile {
  public:
    void ReadValues(Values& values) override {
        Projectile::ReadValues(values);
        m_disableShadow = true;
    }
    void Init(Unit* unit, int index, ShootProjectileBase* shootingEffect, Ability* applyingAbility) override {
        Projectile::Init(unit, index, shootingEffect, applyingAbility);
        m_aoeProjectile = false;  // whatever its effects do
    }
    void CreateGFX() override {
        Projectile::CreateGFX();
        m_line = m_projectile->p_object->Find<Engine::LineRenderer>();
        if (!m_line) return;
        m_line->m_sortingOrder = kSortingOrder;
        // UpdateColors works from this copy each time; working from the line's present colours
        // would darken them further with every tick.
        m_colors = m_line->m_colors;
    }

  protected:
    static constexpr int kSortingOrder = 54;

    Vector3 ShooterPlace() const {
        return (m_unit ? m_unit->m_TC->transform->Position() : m_TC->transform->Position()) + m_startOffset;
    }
    // A shooter whose abilities are prevented loses its beam, except where whenPrevented is false,
    // for a beam that is only a picture.
    bool HasLostShooter(bool whenPrevented = true) const {
        return !m_unit || m_unit->m_dead || m_unit->m_removed || m_unit->m_battleEnded ||
               (whenPrevented && m_unit->m_preventAbilities > 0);
    }
    void Show() {
        // A random place to start from, so that beams side by side don't run in step.
        m_materialOffset.x = VisualRandom().Value();
        m_projectile->p_object->SetActive(true);
    }
    // Makes the beam live. m_start must be set before, and anything that may call Disable has to
    // come after, or m_alive would be set again.
    void Begin() {
        TransformS::SetGlobalPosition(m_TC, m_start);
        m_alive = true;
        ProjectileManager::AddLiveProjectile(this);
    }
    void DrawTo(Vector3 end) {
        if (m_line) m_line->m_points = StretchedLine(m_start, end);
    }
    /// The picture runs along the line.
    void Scroll(float speed) {
        m_materialOffset.x += speed * Main::m_gameDeltaTime;
        if (m_line && m_line->SharedMaterial())
            m_line->OwnMaterial()->SetTextureOffset(Engine::PropertyId::MainTexture(), m_materialOffset);
    }
    void ScrollWithShooter(float speed = 1) {
        Scroll(-0.6f * speed * (m_unit ? m_unit->GetAbilitySpeedMultiplier(true) : 1));
    }
    void RemoveEffects(TargetList& targets) {
        // A copy, since removing an effect may change m_effects during the loop.
        const std::vector<Ref<Effect>> effects = m_effects;
        for (const Ref<Effect>& effect : effects)
            effect->Remove(targets);
    }

    /// Whether the ability that it comes from still reaches its target. Looks at it from time to time only.
    bool IsInReach() {
        constexpr int kTicksBetweenChecks = 10;
        // Ten calls only count and answer true, the eleventh looks. A target that has just slipped
        // away can therefore keep the beam for up to ten ticks more.
        if (m_maskCheckTicks < kTicksBetweenChecks) {
            ++m_maskCheckTicks;
            return true;
        }
        m_maskCheckTicks = 0;
        if (!m_applyingAbility) return true;
        if (!m_directTarget || !m_unit || !StillAims()) return false;
        // The first TargetEffect of the ability is the one whose mask counts; once found, it is
        // kept until Unlink.
        if (!m_abilityTargeting)
            for (const Ref<Effect>& effect : m_applyingAbility->m_effects)
                if (auto* targeting = dynamic_cast<TargetEffect*>(effect.Get())) {
                    m_abilityTargeting = targeting;
                    break;
                }
        if (!m_abilityTargeting || m_directTarget->m_removed || !m_directTarget->m_cmb) return false;
        const float size =
            std::max(m_directTarget->m_data->colliderSizeWidth, m_directTarget->m_data->colliderSizeHeight);
        const float distance =
            glm::distance(m_directTarget->m_TC->transform->Position(), m_unit->m_TC->transform->Position());
        // Measured to somewhere near the edge of the target: with a range of 5 and a size of 2,
        // the centres may be 6.1 apart.
        if (distance - 0.55f * size > m_applyingAbility->m_abilityRange) return false;
        // Layers are read from the body at each check, so a target that has moved to a layer
        // outside the mask is lost.
        const uint32_t layers = ucpShapeGetFilter(m_directTarget->m_cmb->shapes.front().shapePtr).categories;
        return (layers & m_abilityTargeting->m_filter.mask) != 0;
    }
    virtual bool StillAims() const { return true; }

    /// What stands in its way.
    TargetList FindShields() {
        TargetList hits;
        if (!m_targetingEffect) return hits;
        m_targetingEffect->m_filter.mask =
            CollisionMaskTable::GetCollisionMask(m_airTargetMask, m_targetingEffect->m_applier, false);
        m_targetingEffect->Apply(m_start, m_end, hits);
        return hits;
    }
    void Unlink() override {
        Projectile::Unlink();
        m_abilityTargeting = nullptr;
    }

    Vector3 m_startOffset{0};
    float m_targetHeight = 0;
    Vector2 m_materialOffset{0};
    Handle<Engine::LineRenderer> m_line;
    Engine::Gradient m_colors;  // as the asset has them

  private:
    Ref<TargetEffect> m_abilityTargeting;
    int m_maskCheckTicks = 0;
};

/// The base of beams that fade in and out, and may be as bright as their target is mad.
class FadingBeam : public Beam {
  public:
    void ReadValues(Values& values) override {
        Beam::ReadValues(values);
        values.Read("changeSanityBrightness", m_changeSanityBrightness);
        values.Read("minBrightness", m_minBrightness);
        values.Read("startPositionSpineBoneIndex", m_startBone);
    }
    void Update() override {
        // Comes before the test of m_alive, since a beam that has ended still fades out.
        UpdateColors();
        if (m_alive) Last();
    }
    void Disable(bool hide) override {
        // Collected and used before Projectile::Disable, so that nothing which that resets is
        // missing.
        TargetList targets = Targets();
        RemoveEffects(targets);
        Projectile::Disable(hide);
        if (!m_alphaTween) Fade(false);  // else once it has appeared
    }

  protected:
    /// In each tick, once it has appeared.
    virtual void Last() = 0;
    virtual TargetList Targets() { return {}; }

    void Appear() {
        Show();
        Fade(true);
    }

    int m_startBone = -1;  // of the shooter; none when negative

  private:
    void Fade(bool in) {
        constexpr float kLength = 0.1f;
        // Removes a tween that still runs: a new shot during the fading out would otherwise be
        // hidden when the old tween ends.
        RemoveTween();
        m_fadesIn = in;
        m_alphaTween =
            TweenS::AddTween(m_entity, TweenStyle::QuadIn, in ? 0.0f : 1.0f, in ? 1.0f : 0.0f, kLength, 0);
        TweenS::AddTweenEndEventListener(m_alphaTween, {this, [this] { OnFaded(); }});
    }
    void OnFaded() {
        // Must go first: UpdateColors and Disable take a set m_alphaTween to mean that a fade is
        // running.
        RemoveTween();
        if (!m_fadesIn) {
            m_projectile->p_object->SetActive(false);
        } else if (!m_alive) {
            // Ended while it was still appearing: Disable has left the fading out to this place.
            Fade(false);
        } else if (m_line) {
            // Without a tween UpdateColors may no longer touch the line, so the last value,
            // perhaps short of full, is replaced here.
            m_line->m_colors = m_colors;
        }
    }
    void RemoveTween() {
        if (m_alphaTween) TweenS::RemoveComponent(m_alphaTween);
        m_alphaTween = nullptr;
    }
    void UpdateColors() {
        if (!m_line || !m_projectile->p_object->IsActive()) return;
        const bool followsMind = m_changeSanityBrightness && m_directTarget;
        if (!m_alphaTween && !followsMind) return;
        float alpha = m_alphaTween ? m_alphaTween->currentValue.x : 1;
        auto colors = m_colors.Colors();
        if (followsMind) {
            // 0 for a target with no maximum health, which also avoids the division.
            const float madness =
                m_directTarget->m_uli.maxHealth > 0
                    ? static_cast<float>(m_directTarget->m_uli.sanityDamage) / m_directTarget->m_uli.maxHealth
                    : 0;
            // With a minBrightness of 0.2 and sanity damage of half the maximum health, this gives
            // 0.6.
            const float brightness = m_minBrightness + (1 - m_minBrightness) * madness;
            alpha *= brightness;
            for (Engine::Gradient::ColorKey& key : colors) {
                const float brightest = std::max({key.color.r, key.color.g, key.color.b});
                // Scales the brightest channel to brightness and keeps the hue: at 0.6, (0.5,
                // 0.25, 0) gets factor 1.2 and becomes (0.6, 0.3, 0). Black stays black.
                const float factor = brightest > 0 ? brightness / brightest : 0;
                key.color = {key.color.r * factor, key.color.g * factor, key.color.b * factor, 1};
            }
        }
        auto alphas = m_colors.Alphas();
        for (Engine::Gradient::AlphaKey& key : alphas)
            key.alpha *= alpha;
        m_line->m_colors = Engine::Gradient(colors, alphas);
    }

    bool m_changeSanityBrightness = false;
    float m_minBrightness = 0;
    bool m_fadesIn = false;
    Handle<TweenC> m_alphaTween;
};

/// A beam that stays on one target, wherever that and the shooter go. Shields shorten it.
class DirectBeamProjectile : public FadingBeam {
  public:
    PROJECTILE(DirectBeamProjectile)
    void ReadValues(Values& values) override {
        FadingBeam::ReadValues(values);
        values.Read("projectileDuration", m_projectileDuration);
        values.Read("applyAbilityAndMaterial", m_applyAbilityAndMaterial);
        // Pairs of an effect and the material that the beam then has, such as "Burn-RedBeam,Chill-BlueBeam".
        constexpr size_t kMaxPairs = 20;
        std::vector<std::string> pairs;
        values.Read("effectsAndMaterialNames", pairs);
        for (const std::string& pair : pairs) {
            const size_t dash = pair.find('-');
            // A pair without a dash ends the reading, so those after it are dropped too.
            if (dash == std::string::npos || m_effectsAndMaterials.size() == kMaxPairs) break;
            const std::string effect = pair.substr(0, dash);
            // Only the first pair for an effect counts. The first dash divides, so a material's
            // name may contain more.
            if (std::ranges::count(m_effectsAndMaterials, effect, &EffectAndMaterial::first) == 0)
                m_effectsAndMaterials.emplace_back(effect, pair.substr(dash + 1));
        }
    }
    /// Each barrier in its way, since those in which nobody is aimed at let it through.
    void InitTargetingEffect() override {
        auto* data = New<Data::EffectDataObject>();
        data->effectID = m_name + "LineEffect";
        data->effectType = "TargetLineEffect";
        data->values = {{"maxResults", "10"}, {"targetMask", m_targetMask}};
        // The cast gives null if the effect is of another type; FindShields then finds nothing.
        m_targetingEffect = dynamic_cast<TargetEffect*>(Effect::GetEffect(data, m_unit));
    }
    void ShootProjectile(Vector3, Vector3, Vector3 startOffset) override {
        // Calls Projectile::Disable directly, since this shot has shown nothing that would need to
        // fade.
        if (!CanSeeTarget() || !m_unit) return Projectile::Disable(true);
        m_startOffset = startOffset;
        m_currentTime = 0;
        m_start = ShooterPlace();
        m_targetHeight = m_directTarget->m_looks.GetSpriteHalfHeight();
        m_end = m_directTarget->m_TC->transform->Position() +
                Vector3(0, 0.8f * m_targetHeight, -0.8f * m_targetHeight);
        // An effect chosen for an earlier flight must not last into this one.
        m_chosenEffect.clear();
        if (m_applyAbilityAndMaterial && !m_effectsAndMaterials.empty()) ChooseEffect();
        Appear();
        Begin();
        // Needs Begin first, and may end the beam at once when the target is immune; ApplyEffects
        // then does nothing.
        AdjustLinePoints();
        if (m_applyAbilityAndMaterial) ApplyEffects(nullptr);
    }
    void ApplyEffects(const TargetList*) override {
        if (!m_alive) return;
        TargetList targets = Targets();
        ApplyEffectsTo(m_lastCheckPos, m_end, targets);
        if (m_chosenEffect.empty() || !m_alive) return;
        const Ref<Effect> effect = Effect::GetEffect(m_chosenEffect, "projectile " + m_name, m_unit, nullptr,
                                                     nullptr, nullptr, this);
        effect->Apply(m_lastCheckPos, m_end, targets);
    }
    bool TakesEffectsBack() const override { return true; }

  protected:
    // Finds the end of the drawn line anew each tick. Only the local end is shortened; m_end stays
    // at the target and is what ApplyEffects uses.
    virtual void AdjustLinePoints() {
        Vector3 end = m_end;
        TargetList hits = FindShields();
        std::ranges::sort(hits, {}, [this](const UnitApply& hit) { return glm::distance(m_start, hit.to); });
        // No shield was found but the enemy itself is immune: the line stops short of it by the
        // width of its collider.
        if (hits.empty() && m_directTarget->m_enemy != m_enemy &&
            m_directTarget->m_immuneToEnemyProjectiles) {
            end -= UnitVector(m_end - m_start) * m_directTarget->m_data->colliderSizeWidth;
            ParticleEffectManager::PlayEffectAtPosition("BarrierHit", end);
            // After Disable the line is still drawn below, as it is what then fades out.
            if (m_allowShieldDisable) Disable(true);
        }
        for (const UnitApply& hit : hits) {
            UnitApply self(this, m_start, m_end);
            const Ref<Projectile> shield = hit.projectile;
            // Hits that aren't projectiles, or that ValidateHit turns down, leave the end as it
            // is.
            if (shield && shield->ValidateHit(self, true)) end = self.to;
        }
        DrawTo(end);
        ScrollWithShooter();
    }

  private:
    bool CanSeeTarget() const {
        return m_directTarget && !m_directTarget->m_removed && m_directTarget->m_graphicsTransformC;
    }
    void Last() override {
        // Tests the shooter and the target first, as the lines below use both without asking.
        if (HasLostShooter() || !CanSeeTarget()) return Disable(true);
        m_start = ShooterPlace() + BonePlace();
        m_end = m_directTarget->m_graphicsTransformC->transform->Position() +
                Vector3(0, m_targetHeight, -m_targetHeight);
        TransformS::SetGlobalPosition(m_TC, m_start);
        AdjustLinePoints();
        // AdjustLinePoints may have ended the beam; a second Disable would take the effects back
        // twice.
        if (!m_alive) return;
        m_currentTime += Main::m_gameDeltaTime;
        if ((m_projectileDuration != 0 && m_currentTime >= m_projectileDuration) || !IsInReach())
            Disable(true);
    }
    /// Of the shooter's bone, as seen from the shooter.
    Vector3 BonePlace() const {
        const Engine::SkeletonAnimation* rig = m_startBone >= 0 && m_unit->m_looks.m_prefab
                                                   ? m_unit->m_looks.m_prefab->p_skeletalAnimation.Get()
                                                   : nullptr;
        if (!rig) return Vector3(0);
        // Only the way from the rig's place to the bone, and flat, since ShooterPlace already
        // holds the rest.
        const Vector3 place = rig->Owner()->PointToWorld(Vector3(rig->BonePosition(m_startBone), 0));
        return Vector3(Vector2(place - rig->Owner()->Position()), 0);
    }
    void ChooseEffect() {
        const auto& [effect, material] = m_effectsAndMaterials[RandomIndex(m_effectsAndMaterials.size())];
        m_chosenEffect = effect;
        if (m_line) m_line->SetSharedMaterial(ResourceManager::GetMaterial(material + "_Material"));
    }
    TargetList Targets() override {
        if (!m_directTarget) return {};
        return {UnitApply(m_directTarget.Get(), m_start, m_end)};
    }

    float m_projectileDuration = 0, m_currentTime = 0;  // seconds; 0 lasts on
    bool m_applyAbilityAndMaterial = false;
    using EffectAndMaterial = std::pair<std::string, std::string>;
    std::vector<EffectAndMaterial> m_effectsAndMaterials;
    std::string m_chosenEffect;
};

/// A beam that stays on its target as well, but swings from side to side, and no shield stops it.
class CurvingBeamProjectile final : public DirectBeamProjectile {
  public:
    PROJECTILE(CurvingBeamProjectile)
    void Init(Unit* unit, int index, ShootProjectileBase* shootingEffect, Ability* applyingAbility) override {
        DirectBeamProjectile::Init(unit, index, shootingEffect, applyingAbility);
        // A random start, so that several beams don't swing together.
        m_swing = VisualRandom().Value();
    }

  private:
    void AdjustLinePoints() override {
        constexpr float kMagnitude = 2, kMinMagnitude = 0.4f, kLengthOfFullMagnitude = 7, kFrequency = 2;
        constexpr int kPoints = 6;
        const Vector3 way = m_end - m_start;
        const float length = std::max(glm::length(way), 0.1f);
        m_swing += Main::m_gameDeltaTime;
        // Longer beams swing wider: about 0.4 for the shortest, 1.2 at a length of 3.5 and 2 from
        // 7 on.
        const float magnitude = kMinMagnitude + (kMagnitude - kMinMagnitude) *
                                                    std::clamp(length / kLengthOfFullMagnitude, 0.0f, 1.0f);
        const Vector3 aside = UnitVector(Vector3(way.y, -way.x, m_start.z));
        // Swings there and back once in about 3.14 seconds.
        const Vector3 control =
            m_start + Vector3(Vector2(aside) * (std::sin(kFrequency * m_swing) * magnitude), 0);
        if (m_line) {
            m_line->m_points.clear();
            for (int i = 0; i < kPoints; ++i) {
                const float t = static_cast<float>(i) / (kPoints - 1);
                // This comes to the straight line plus t * (1 - t) of the way from m_start to
                // control, so both ends stay fixed and the middle swings by at most a quarter of
                // magnitude, 0.5 for a long beam.
                m_line->m_points.push_back(glm::mix(glm::mix(m_start, control, t), m_end, t));
            }
        }
        Scroll(-0.8f);
    }

    float m_swing = 0;
};

/// A beam that stands where it was shot, and does something again and again to whom it touches.
class TimedBeamProjectile final : public FadingBeam {
  public:
    PROJECTILE(TimedBeamProjectile)
    void ReadValues(Values& values) override {
        FadingBeam::ReadValues(values);
        values.Read("duration", m_duration);
        values.Read("range", m_range);
    }
    void ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset) override {
        m_startOffset = startOffset;
        m_curDur = m_duration;
        m_untilTick = kTickInterval;
        m_start = start;
        // The aim gives the direction only; the length comes from m_range.
        m_end = m_start + UnitVector(end - start) * m_range;
        Appear();
        Begin();
        DrawTo(m_end);
        ScrollWithShooter();
        ApplyEffects(nullptr);
    }
    void ApplyEffects(const TargetList*) override {
        TargetList targets;
        if (m_alive) ApplyEffectsTo(m_start, m_end, targets);
    }

  private:
    static constexpr float kTickInterval = 0.25f;

    void Last() override {
        m_curDur -= Main::m_dt;
        m_untilTick -= Main::m_dt;
        // Adding the interval rather than setting it carries the overshoot on, so the rhythm
        // doesn't drift. The effects come before the test of the duration: with a duration of 1
        // second they are applied at the start and about four times more.
        if (m_untilTick <= 0) {
            m_untilTick += kTickInterval;
            ApplyEffects(nullptr);
        }
        if (m_alive && (m_curDur <= 0 || HasLostShooter())) Disable(true);
    }

    float m_duration = 1, m_curDur = 0, m_untilTick = 0;  // seconds
};

/// A beam that only shows that two units belong together.
class VisualOnlyBeamProjectile final : public Beam {
  public:
    PROJECTILE(VisualOnlyBeamProjectile)
    void ReadValues(Values& values) override {
        Beam::ReadValues(values);
        values.Read("beamTextureScrollSpeed", m_beamTextureScrollSpeed);
    }
    void InitTargetingEffect() override {}
    void ShootProjectile(Vector3, Vector3, Vector3 startOffset) override {
        if (!m_unit || !m_directTarget || m_directTarget->m_removed) return Projectile::Disable(true);
        m_startOffset = startOffset;
        m_targetHeight = m_directTarget->m_looks.GetDrawnHalfHeight();
        Show();
        // Follow comes before Begin, which puts the projectile at the m_start that Follow sets.
        Follow();
        Begin();
    }
    void Update() override {
        if (!m_alive) return;
        if (HasLostShooter(false) || !m_directTarget || m_directTarget->m_removed) return Disable(true);
        Follow();
        TransformS::SetGlobalPosition(m_TC, m_start);
    }
    void Disable(bool hide) override {
        // There is no fading here, so the line goes at once.
        m_projectile->p_object->SetActive(false);
        Projectile::Disable(hide);
    }

  private:
    void Follow() {
        m_start = ShooterPlace();
        m_end = m_directTarget->m_graphicsTransformC->transform->Position() +
                Vector3(0, m_targetHeight, -m_targetHeight);
        DrawTo(m_end);
        ScrollWithShooter(m_beamTextureScrollSpeed);
    }

    float m_beamTextureScrollSpeed = 1;
};

/// Lightning that leaps from its shooter through all links of a chain. Its launcher names them, and again
/// with each use of the ability.
class ChainProjectile final : public Beam {
  public:
    PROJECTILE(ChainProjectile)
    void Init(Unit* unit, int index, ShootProjectileBase* shootingEffect, Ability* applyingAbility) override {
        Beam::Init(unit, index, shootingEffect, applyingAbility);
        m_allowShieldDisable = false;
    }
    void ShootProjectile(Vector3, Vector3, Vector3 startOffset) override {
        if (!m_unit) return Projectile::Disable(true);
        m_startOffset = startOffset;
        m_start = ShooterPlace();
        // Points and links of the last chain go; until ApplyEffects brings new ones, Follow has
        // nothing to move.
        m_targets.clear();
        m_points.clear();
        m_linkPoints.clear();
        if (m_line) m_line->m_points.clear();
        Show();
        Begin();
    }
    void ApplyEffects(const TargetList* targets) override {
        if (!m_alive || !targets) return;
        // A copy, since StopAt changes the links.
        m_targets = *targets;
        Leap();
        TargetList hit = m_targets;
        // Places without a unit and immune units get no effects, but they stay in m_targets, so
        // the line still runs to them.
        std::erase_if(
            hit, [](const UnitApply& link) { return !link.unit || link.unit->m_immuneToEnemyProjectiles; });
        ApplyEffectsTo(m_lastCheckPos, m_end, hit);
    }
    void Update() override {
        if (!m_alive) return;
        Follow();
        if (HasLostShooter() || !IsInReach()) Disable(true);
    }
    void Disable(bool hide) override {
        RemoveEffects(m_targets);
        m_projectile->p_object->SetActive(false);
        Projectile::Disable(hide);
    }
    bool TakesEffectsBack() const override { return true; }
    float GetDamage() const override {
        return m_damageEffect ? m_damageEffect->GetDamage(static_cast<int>(m_targets.size()) - 1) : 0;
    }

  private:
    // IsInReach has tested m_unit and m_applyingAbility before it calls this.
    bool StillAims() const override { return m_unit->m_target && m_applyingAbility->m_inUse; }

    /// The middle of a unit, or the place on a shield that was hit.
    static Vector3 PlaceOf(const UnitApply& link) {
        // For a shield, link.to is relative to the shield, which holds only after StopAt.
        if (link.projectile) return link.projectile->m_TC->transform->Position() + link.to;
        if (!link.unit) return link.to;
        const float height = link.unit->m_looks.GetDrawnHalfHeight();
        return link.unit->m_TC->transform->Position() + Vector3(0, height, -height);
    }
    /// Draws a new jagged line through all links.
    void Leap() {
        m_start = ShooterPlace();
        m_points = {m_start};
        m_linkPoints.clear();
        Vector3 last = m_start;
        for (UnitApply& link : m_targets) {
            if (link.projectile) StopAt(link, last);
            const Vector3 place = PlaceOf(link);
            AddJags(last, place);
            // The index is taken before the push, so m_linkPoints[i] is the place in m_points of
            // m_targets[i]; Follow relies on that.
            m_linkPoints.push_back(m_points.size());
            m_points.push_back(place);
            last = place;
        }
        if (m_line) m_line->m_points = m_points;
    }
    /// Ends a link at a shield. From then on the link's end moves with the shield.
    void StopAt(UnitApply& link, Vector3 from) {
        const Ref<Projectile> shield = link.projectile;
        UnitApply self(this, from, link.to);
        if (shield->ValidateHit(self, true)) link.to = self.to;
        // PlaceOf adds the shield's place again. A hit at (3, 1, 0) on a shield at (4, 0, 0) is
        // kept as (-1, 1, 0), and lies at (4, 1, 0) once the shield is at (5, 0, 0). It must
        // happen only once for each link, or the place would shift.
        link.to -= shield->m_TC->transform->Position();
    }
    void AddJags(Vector3 from, Vector3 to) {
        constexpr float kJag = 0.05f;
        const Vector3 way = to - from;
        // At right angles to the way, and longer in proportion to it, so the jags grow with the
        // distance.
        Vector3 aside = glm::cross(way, Vector3(0, -1, -1));
        if (aside.y > 0) aside = -aside;
        // One point for each full unit: a way of 3.5 gets points near 1/4, 2/4 and 3/4, each
        // shifted by up to 0.05 of the way; one shorter than 1 stays straight.
        const int count = static_cast<int>(glm::length(way));
        for (int i = 1; i <= count; ++i) {
            const float along =
                static_cast<float>(i) / static_cast<float>(count + 1) + VisualRandom().Range(-kJag, kJag);
            m_points.push_back(from + way * along + aside * VisualRandom().Range(-kJag, kJag));
        }
    }
    void Follow() {
        if (m_points.empty()) return;
        m_points.front() = ShooterPlace();
        // Only the shooter's end and the links move; the jags between them stay where they were
        // until the next Leap.
        for (size_t i = 0; i < m_linkPoints.size(); ++i)
            m_points[m_linkPoints[i]] = PlaceOf(m_targets[i]);
        if (m_line) m_line->m_points = m_points;
    }
    void Unlink() override {
        Beam::Unlink();
        m_targets.clear();
    }

    TargetList m_targets;              // the links
    std::vector<Vector3> m_points;     // of the line
    std::vector<size_t> m_linkPoints;  // which of them stand for links
};

}  // namespace

// Beam and FadingBeam are only bases and not in the list; a new kind of beam has to be entered
// here to be offered.
ProjectileMakers BeamProjectiles() {
    static constexpr Maker<Projectile> kProjectiles[] = {
        MakerOf<Projectile, ChainProjectile>(),          MakerOf<Projectile, CurvingBeamProjectile>(),
        MakerOf<Projectile, DirectBeamProjectile>(),     MakerOf<Projectile, TimedBeamProjectile>(),
        MakerOf<Projectile, VisualOnlyBeamProjectile>(),
    };
    return kProjectiles;
}

}  // namespace Brindlemark
