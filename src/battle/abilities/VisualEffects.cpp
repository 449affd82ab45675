#include <algorithm>
#include <cmath>

#include "battle/abilities/BuffManager.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/EtherealVisuals.h"
#include "battle/abilities/StatEffects.h"
#include "battle/modes/BattleFight.h"
#include "battle/modes/ScreenShake.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/BattleTweenProcessor.h"
#include "battle/units/HealthBar.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitFactions.h"
#include "battle/units/UnitGroup.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"

namespace Brindlemark {

void AddEtherealVisualOnlyVersionToUnit(Unit* unit) {
    if (!unit->m_animation) return;
    unit->m_animation->SetSharedMat(ResourceManager::GetMaterial("EtherealArtifactUnitMaterial_Material"));
    unit->unitFactionBitmap = 1 << static_cast<int>(UnitTypes::ETHEREAL);
    unit->m_looks.UpdateShadowAlphaLimit();
}

void RemoveEtherealVisualOnlyVersionFromUnit(Unit* unit, bool changeMaterial) {
    if (!unit->m_animation || !unit->m_parent) return;
    unit->unitFactionBitmap = unit->m_parent->m_data->unitFactionBitmap;
    if (changeMaterial) unit->m_animation->SetSharedMat(unit->m_looks.m_baseMat);
    unit->m_looks.UpdateShadowAlphaLimit();
}

namespace {

// --- Sounds and shaking

class AddScreenShakeEffect final : public Effect {
  public:
    EFFECT(AddScreenShakeEffect)
    void ReadValues(Values& values) override { values.Read("intensity", m_intensity); }
    void Apply(Vector3, Vector3, TargetList&) override {
        GameplayCameraScreenShakeState::Intensity() += m_intensity;
    }

  private:
    float m_intensity = 0;
};

class PlaySoundEvent : public Effect {
  public:
    EFFECT(PlaySoundEvent)
    void ReadValues(Values& values) override {
        values.Read("soundEventName", m_soundEventName);
        values.Read("useUnitCount", m_useUnitCount);
    }
    void Apply(Vector3 from, Vector3, TargetList&) override {
        if (m_soundEventName.empty()) return;
        if (m_useUnitCount) {
            SoundManager::PlaySingleShotWithParameter(
                "/" + m_soundEventName, from, "UnitAmount",
                static_cast<float>(BattleFight::CurrentAliveUnitCount) / 320);
        } else {
            SoundManager::PlaySingleShot("/" + m_soundEventName, from);
        }
    }

  private:
    std::string m_soundEventName;
    bool m_useUnitCount = false;
};

class PlaySoundEventIfSuppliedTargets final : public PlaySoundEvent {
  public:
    EFFECT(PlaySoundEventIfSuppliedTargets)
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (!targets.empty()) PlaySoundEvent::Apply(from, to, targets);
    }
};

// --- Particles

class ParticlesWithCooldown : public Effect {
  public:
    void ReadValues(Values& values) override {
        values.Read("particleSystemName", m_particleSystemName);
        values.Read("cooldown", m_cooldown);
    }

  protected:
    /// False as long as it has played these particles only just now.
    bool Begin() {
        const double now = Main::m_gameTimeSinceAppStarted;
        if (m_particleSystemName.empty() || now < m_lastParticlePlayTime + m_cooldown) return false;
        m_lastParticlePlayTime = now;
        return true;
    }
    void Play(Vector3 place) const {
        ParticleEffectManager::PlayEffectAtPosition(m_particleSystemName, place);
    }

  private:
    std::string m_particleSystemName;
    float m_cooldown = 0;
    double m_lastParticlePlayTime = 0;
};

class PlayParticleEffectOnHitPosition final : public ParticlesWithCooldown {
  public:
    EFFECT(PlayParticleEffectOnHitPosition)
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (targets.empty() || !Begin()) return;
        for (const UnitApply& target : targets)
            Play(target.to);
    }
};

class PlayParticleEffectOnStartPosition final : public ParticlesWithCooldown {
  public:
    EFFECT(PlayParticleEffectOnStartPosition)
    void ReadValues(Values& values) override {
        ParticlesWithCooldown::ReadValues(values);
        values.Read("onlyOnEnemyTerritory", m_onlyOnEnemyTerritory);
    }
    void Apply(Vector3 from, Vector3, TargetList&) override {
        if (m_onlyOnEnemyTerritory && m_target && IsOnOwnHalf(m_target)) return;
        if (m_applyingBuff && m_target && m_target->m_dead) return;  // but what they do as they die is seen
        if (Begin()) Play(from);
    }

  private:
    bool m_onlyOnEnemyTerritory = false;
};

/// Particles at the targets. The applier may play two animations meanwhile, one after the other.
class PlayParticleEffectOnTarget final : public Effect {
  public:
    EFFECT(PlayParticleEffectOnTarget)
    void ReadValues(Values& values) override {
        values.Read("particleSystemName", m_particleSystemName);
        values.Read("setAnimation", m_setAnimation);
        values.Read("loopAnimation", m_loopAnimation);
        values.Read("setAnimation2", m_setAnimation2);
        values.Read("loopAnimation2", m_loopAnimation2);
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (m_applier && m_applier->m_animation) Animate(m_applier->m_animation);
        if (!m_particleSystemName.empty()) Effect::Apply(from, to, targets);
    }
    void ApplyTo(Unit* unit) override {
        ParticleEffectManager::PlayEffectAtPosition(m_particleSystemName, unit->m_TC->transform->Position());
    }

  private:
    void Animate(AnimationManager* animation) {
        if (!m_setAnimation.empty()) PlayOverride(animation, m_setAnimation, m_loopAnimation);
        if (!m_setAnimation2.empty())
            animation->SetAnimationEndEvent(m_setAnimation,
                                            {this, [this, held = Ref<AnimationManager>(animation)] {
                                                 PlayOverride(held, m_setAnimation2, m_loopAnimation2);
                                             }});
    }
    static void PlayOverride(AnimationManager* animation, const std::string& name, bool loop) {
        animation->StopOverrideAnimation();
        animation->PlayOverrideAnimation(name, loop);
        animation->TickAnimation(0);
    }

    std::string m_particleSystemName, m_setAnimation, m_setAnimation2;
    bool m_loopAnimation = true, m_loopAnimation2 = true;
};

/// Has particles of its own, which go on while others play the same ones.
class InstancedParticles : public Effect {
  public:
    void ReadValues(Values& values) override { values.Read("particleEffect", m_particleEffect); }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        if (m_tc || m_particleEffect.empty()) return;
        m_tc = EntityManager::AddEntityWithTC("coneArea");
        m_pe = PrefabS::AddComponent(m_tc, m_offset, ParticleEffectManager::GetAsset(m_particleEffect));
    }
    void Destroy() override {
        if (m_tc) EntityManager::RemoveEntity(m_tc->p_entity);
        m_tc = nullptr;
        Effect::Destroy();
    }

  protected:
    Handle<TransformC> m_tc;
    Handle<PrefabC> m_pe;
    Vector3 m_offset{0};

  private:
    std::string m_particleEffect;
};

/// Plays particles that point to where the applier looks.
class PlayInstancedLaunchParticleSystem final : public InstancedParticles {
  public:
    EFFECT(PlayInstancedLaunchParticleSystem)
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (targets.empty() || !m_pe) return;
        TransformS::SetPosition(m_tc, targets.front().from);
        TransformS::SetScale(m_tc, Vector3(m_applier && m_applier->m_flipped ? -1 : 1, 1, 1));
        PrefabS::PlayParticleSystems(m_pe);
    }
};

/// Plays particles that lie across the way to the first target.
class PlayInstancedParticleSystemToFromPositions final : public InstancedParticles {
  public:
    EFFECT(PlayInstancedParticleSystemToFromPositions)
    void ReadValues(Values& values) override {
        InstancedParticles::ReadValues(values);
        values.Read("offsetY", m_offset.z);
    }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (targets.empty() || !m_pe) return;
        const UnitApply& target = targets.front();
        const Vector3 way = target.from - target.to;
        TransformS::SetGlobalTransform(m_tc, target.from,
                                       Vector3(0, 0, std::atan2(way.x, -way.y) * kRadiansToDegrees));
        if (target.unit) PrefabS::PlayParticleSystems(m_pe);
    }
};

/// Particles that go with the units.
class UpdateParticleVisuals final : public Effect {
  public:
    EFFECT(UpdateParticleVisuals)
    void ReadValues(Values& values) override {
        values.Read("constantParticleEffect", m_constantParticleEffect);
        values.Read("offsetY", m_offsetY);
    }
    void ApplyTo(Unit* unit) override {
        const Vector3 offset(0, unit->m_data->hitpointsBarVerticalOffset + m_offsetY, 0);
        if (!m_constantParticleEffect.empty() && unit->m_looks.m_prefab)
            ParticleEffectManager::AddEffectForUnit(unit->m_looks.m_prefab->p_object, unit, offset,
                                                    m_constantParticleEffect);
    }
    void RemoveFrom(Unit* unit) override {
        if (!m_constantParticleEffect.empty() && unit->m_looks.m_prefab)
            ParticleEffectManager::RemoveEffectFromUnit(unit->m_looks.m_prefab->p_object,
                                                        m_constantParticleEffect);
    }

  private:
    std::string m_constantParticleEffect;
    float m_offsetY = 0;
};

// --- How units look

class DisableUnitRendering final : public Effect {
  public:
    EFFECT(DisableUnitRendering)
    void ApplyTo(Unit* unit) override { unit->m_looks.EnableUnitRendering(false); }
    void RemoveFrom(Unit* unit) override { unit->m_looks.EnableUnitRendering(true); }
};

class DruidScaleTween final : public Effect {
  public:
    EFFECT(DruidScaleTween)
    void ReadValues(Values& values) override {
        values.Read("scaling", m_scaling);
        values.Read("tweenLength", m_tweenLength);
        values.Read("removalTweenLength", m_removalTweenLength);
    }
    void ApplyTo(Unit* unit) override { Tween(unit, m_tweenLength, m_scaling); }
    void RemoveFrom(Unit* unit) override { Tween(unit, m_removalTweenLength, 1); }

  private:
    static void Tween(Unit* unit, float length, float scale) {
        BattleTweenProcessor::AddScaleTween(unit, length, scale, unit->m_looks.m_graphicalScale);
    }
    float m_scaling = 0, m_tweenLength = 0, m_removalTweenLength = 0;
};

/// Hides the unit's health bar for good.
class HideHPBarEffect final : public OnCarrier<> {
  public:
    EFFECT(HideHPBarEffect)
    void ApplyTo(Unit* unit) override {
        if (!unit->m_healthBar) return;
        unit->m_healthBar->m_renderHealthBar = false;
        unit->m_healthBar->SetVisible(false);
    }
};

class ColorEffect : public Effect {
  protected:
    /// How long the colour holds: at least as long as the buff that carries the effect.
    float Duration() {
        if (m_applyingBuff) m_duration = std::max(m_applyingBuff->GetDuration(), m_duration);
        return m_duration;
    }
    float m_duration = 0;
};

/// Changes one of the unit's colour channels, until an effect after it takes the channel over.
class UpdateVisuals final : public ColorEffect {
  public:
    EFFECT(UpdateVisuals)
    void ReadValues(Values& values) override {
        values.Read("index", m_index);
        m_index = std::clamp(m_index, 0, kOpacity);
        values.Read("maxValue", m_value);
        values.Read("materialName", m_materialName);
        values.Read("duration", m_duration);
        values.Read("instant", m_instant);
        values.Read("disableHealthBar", m_disableHealthBar);
    }
    void ApplyTo(Unit* unit) override {
        Show(unit);
        if (m_disableHealthBar && unit->m_healthBar && unit->m_healthBar->m_visible)
            unit->m_healthBar->TweenOut(0, m_instant);
    }
    void RemoveFrom(Unit* unit) override {
        if (unit->m_colors.m_colorEffect[static_cast<size_t>(m_index)] == this)
            unit->m_colors.SetVisuals(m_index, m_index == kOpacity ? 1 : 0, 0, {}, true, nullptr);
    }
    /// Lets the buffs that the unit has fade it again, such as a ghost's, after something else has.
    static void FadeAgain(Unit* unit) {
        const auto& buffs = unit->m_buffManager->m_buffs;
        for (const Buff* buff : buffs) {
            if (buff->m_removed) continue;
            for (const Ref<Effect>& effect : buff->m_onApplyEffects)
                if (auto* look = dynamic_cast<UpdateVisuals*>(effect.Get());
                    look && look->m_index == kOpacity)
                    look->Show(unit);
        }
    }

  private:
    void Show(Unit* unit) {
        unit->m_colors.SetVisuals(m_index, m_value, Duration(), m_materialName, m_instant, this);
    }
    static constexpr int kOpacity = 3;
    int m_index = 0;
    float m_value = 0;
    std::string m_materialName;
    bool m_instant = false, m_disableHealthBar = false;
};

/// Shows invisible units as shades.
class UpdateStealthVisuals final : public ColorEffect {
  public:
    EFFECT(UpdateStealthVisuals)
    void ApplyTo(Unit* unit) override {
        if (unit->m_invisible > 0) unit->m_colors.SetVisuals(3, 0.25f, Duration(), {}, false, this);
    }
    void RemoveFrom(Unit* unit) override {
        if (unit->m_invisible > 0) return;
        unit->m_colors.SetVisuals(3, 1, 0, {}, true, nullptr);
        UpdateVisuals::FadeAgain(unit);
    }
};

// --- What units touch

/// Hides units from others. Several effects may do so at once: it ends with the last of them.
class MakeInvisible final : public Effect {
  public:
    EFFECT(MakeInvisible)
    void ReadValues(Values& values) override {
        values.Read("forceInvisibilityToZeroOnRemoval", m_forceInvisibilityToZeroOnRemoval);
    }
    void ApplyTo(Unit* unit) override {
        ++m_uses;
        Set(unit, unit->m_invisible + 1);
    }
    void RemoveFrom(Unit* unit) override {
        const int left = std::max(unit->m_invisible - UsesToTakeBack(), 0);
        Set(unit, m_forceInvisibilityToZeroOnRemoval ? 0 : left);
    }

  private:
    static void Set(Unit* unit, int count) {
        unit->m_invisible = count;
        unit->m_body.UpdateCollisionShapeFilter(false);
    }
    bool m_forceInvisibilityToZeroOnRemoval = false;
};

class DisableCollisions final : public Effect {
  public:
    EFFECT(DisableCollisions)
    void ApplyTo(Unit* unit) override {
        ++m_uses;
        Count(unit, 1);
    }
    void RemoveFrom(Unit* unit) override { Count(unit, -UsesToTakeBack()); }

  private:
    static void Count(Unit* unit, int change) {
        unit->m_disableCollisions += change;
        unit->m_body.UpdateCollisionShapeFilter(false);
    }
};

class ChangeCollisionLayerToLevelBoundsLayer final : public OnApplier<> {
  public:
    EFFECT(ChangeCollisionLayerToLevelBoundsLayer)
    void ApplyTo(Unit* unit) override { unit->m_body.ForceCollisionShapeFilterToLevelBoundsLayer(); }
    void RemoveFrom(Unit* unit) override { unit->m_body.UpdateCollisionShapeFilter(false); }
};

class ForceCollisionLayerToAUntargettableWall final : public OnApplier<> {
  public:
    EFFECT(ForceCollisionLayerToAUntargettableWall)
    void ApplyTo(Unit* unit) override { unit->m_body.ForceCollisionLayerToUnTargetableCollisionWall(); }
    void RemoveFrom(Unit* unit) override { unit->m_body.UpdateCollisionShapeFilter(false); }
};

/// Lets the units choose anew whom they fight.
class UpdateCollisionFilter final : public FromLast<> {
  public:
    EFFECT(UpdateCollisionFilter)
    void ApplyTo(Unit* unit) override {
        unit->m_body.UpdateCollisionShapeFilter(false);
        unit->m_target = nullptr;
        unit->m_locomotionState = UnitLocomotionState::Normal;
    }
};

class UpdateEtherealUnitVisuals final : public OnCarrier<> {
  public:
    EFFECT(UpdateEtherealUnitVisuals)
    void ApplyTo(Unit* unit) override { unit->m_body.UpdateCollisionShapeFilter(false); }
    void RemoveFrom(Unit* unit) override { unit->m_body.UpdateCollisionShapeFilter(false); }
};

}  // namespace

EffectMakers VisualEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, AddScreenShakeEffect>(),
        MakerOf<Effect, ChangeCollisionLayerToLevelBoundsLayer>(),
        MakerOf<Effect, DisableCollisions>(),
        MakerOf<Effect, DisableUnitRendering>(),
        MakerOf<Effect, DruidScaleTween>(),
        MakerOf<Effect, ForceCollisionLayerToAUntargettableWall>(),
        MakerOf<Effect, HideHPBarEffect>(),
        MakerOf<Effect, MakeInvisible>(),
        MakerOf<Effect, PlayInstancedLaunchParticleSystem>(),
        MakerOf<Effect, PlayInstancedParticleSystemToFromPositions>(),
        MakerOf<Effect, PlayParticleEffectOnHitPosition>(),
        MakerOf<Effect, PlayParticleEffectOnStartPosition>(),
        MakerOf<Effect, PlayParticleEffectOnTarget>(),
        MakerOf<Effect, PlaySoundEvent>(),
        MakerOf<Effect, PlaySoundEventIfSuppliedTargets>(),
        MakerOf<Effect, EmptyEffect>("StealthBreak"),
        MakerOf<Effect, UpdateCollisionFilter>(),
        MakerOf<Effect, UpdateEtherealUnitVisuals>(),
        MakerOf<Effect, UpdateParticleVisuals>(),
        MakerOf<Effect, UpdateStealthVisuals>(),
        MakerOf<Effect, UpdateVisuals>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
