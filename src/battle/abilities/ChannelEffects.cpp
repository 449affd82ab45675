/*
 * Buff effects that keep a unit busy for as long as the buff lasts: in each Apply the unit aims
 * and uses abilities of its own that data picks by name. ChannelEffect::Apply checks that the unit
 * is there and may use abilities, starts the looping sound once, then calls the subclass's
 * Channel. Channel takes an aim from Aim, may slow its turning with a TurningArc, and passes it to
 * the abilities through the shared m_targets list. Using an ability may leave the applier gone, so
 * Channel checks Present(m_applier) again before it touches the unit after a Tick. Remove stops
 * the sound.
 */
#include <algorithm>
#include <cmath>

#include "battle/BattleRandom.h"
#include "battle/abilities/AbilityLookup.h"
#include "battle/abilities/Buff.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/Unit.h"
#include "content/SoundManager.h"
#include "framework/Main.h"

namespace Brindlemark {

namespace {

/// What a unit does for as long as a buff on it lasts. In each tick it aims, turns there and uses abilities
/// of its own on what it aims at. The buff ends when the unit can't use abilities any more.
class ChannelEffect : public Effect {
  public:
    void ReadValues(Values& values) override {
        values.Read("loopingAudio", m_loopingAudio);
        values.Read("particleTickAbilityName", m_particleTickAbilityName);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        // An effect that is initialized again must not carry over aims from an earlier run, above
        // all in LingeringChannel, which keeps adding to this list.
        m_targets.clear();
    }
    void Apply(Vector3, Vector3, TargetList&) override {
        if (!Present(m_applier)) return;
        if (m_applier->m_preventAbilities > 0) {
            // The copied name stays valid even if the buff that holds it goes away during the
            // call.
            if (m_applyingBuff)
                m_applier->m_buffManager->RemoveBuff(std::string(m_applyingBuff->m_name), false);
            return;
        }
        // m_loud turns true with the first tick that has a sound, so later ticks don't add it
        // again, and Remove takes it away only if it was added.
        if (!m_loopingAudio.empty() && !std::exchange(m_loud, true)) {
            SoundManager::AddToAlive(m_loopingAudio);
            SoundManager::AddToLoop(m_loopingAudio);
        }
        Channel();
    }
    void Remove(TargetList&) override {
        if (!std::exchange(m_loud, false)) return;
        SoundManager::RemoveFromAlive(m_loopingAudio);
        SoundManager::RemoveFromLoop(m_loopingAudio);
    }

  protected:
    explicit ChannelEffect(std::string loopingAudio = {}) : m_loopingAudio(std::move(loopingAudio)) {}
    virtual void Channel() = 0;

    /// The unit's target, or the place where it last had one.
    UnitApply Aim() {
        Unit* target = Present(m_applier->m_target);
        Vector3 to(0);
        if (target) {
            to = target->m_TC->transform->Position();
            m_lastTargetPosition = to;
        } else {
            // A zero position stands for no target seen yet, and m_targetPos takes its place. Once
            // a target has been seen, its last position stays the aim after it is gone, at height
            // 0 because only x and y are kept.
            if (m_lastTargetPosition == Vector2(0)) m_lastTargetPosition = m_applier->m_targetPos;
            to = Vector3(m_lastTargetPosition, 0);
        }
        return {target, m_applier->m_TC->transform->Position(), to};
    }
    void Face(const UnitApply& aim) const {
        // Flips only when the aim has the strictly smaller x: from 5 to 3 flips the unit, equal
        // values leave it unflipped.
        const bool flipped = aim.to.x < aim.from.x;
        if (flipped == m_applier->m_flipped) return;
        m_applier->m_flipped = flipped;
        m_applier->m_animation->FlipX(flipped);
    }
    /// An ability that winds up and cools down.
    void Tick(const std::string& name, const UnitApply& aim) {
        // Cuts the list to this one aim, so the ability doesn't see those of earlier ticks. The
        // Ref keeps the ability alive while Update runs, whatever that sets off.
        m_targets.assign(1, aim);
        if (const Ref<Ability> ability = Named(name)) ability->Update(&m_targets);
    }
    /// The one that shows what the unit does. Now and then it gets the unit itself, to begin anew.
    void ShowParticles(UnitApply aim) {
        constexpr float kInterval = 0.2f;
        // The timer runs with the unit's ability speed: in ticks of 0.06 seconds at speed 1 it
        // goes from 0 to 0.24 in four ticks and then starts from 0 again. In between, aim.unit
        // stays the target, or null without one.
        m_particleTimer += Main::m_gameDeltaTime * m_applier->GetAbilitySpeedMultiplier(true);
        if (m_particleTimer >= kInterval) {
            m_particleTimer = 0;
            aim.unit = m_applier;
        }
        // Moves the start one up and one towards the side the unit faces, so Face has to come
        // before this call.
        aim.from += Vector3(m_applier->m_flipped ? -1 : 1, 1, 0);
        m_targets.assign(1, aim);
        UseParticles();
    }
    void UseParticles() {
        // Works on whatever m_targets holds: one aim after ShowParticles, the gathered places in
        // LingeringChannel. If Named finds nothing, nothing happens.
        if (const Ref<Ability> ability = Named(m_particleTickAbilityName)) ability->UseAbility(&m_targets);
    }
    Ability* Named(const std::string& name) const { return LastNamed(m_applier->m_noTriggerAbilities, name); }
    void Unlink() override {
        Effect::Unlink();
        m_targets.clear();
    }

    TargetList m_targets;

  private:
    std::string m_loopingAudio, m_particleTickAbilityName;
    float m_particleTimer = 1;  // the first tick shows it
    Vector2 m_lastTargetPosition{0};
    bool m_loud = false;
};

// A vector of length 1 in the x-y plane: 0 degrees points along x, 90 degrees along y.
Vector3 Direction(float degrees) {
    return {std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees)), 0};
}

/// Follows an angle, but turns no faster than so many degrees in a second.
struct TurningArc {
    float speed;
    std::optional<float> angle;

    /// The first aim stays as it is; later ones move onto the arc.
    void Lead(UnitApply& aim) {
        constexpr float kLength = 10;
        const bool isFirst = !angle;
        Follow(aim.to - aim.from);
        // From the second call on, aim.to lies 10 units from aim.from however far the target is,
        // so callers can't read the target's distance from it.
        if (!isFirst) aim.to = aim.from + kLength * Direction(*angle);
    }

  private:
    void Follow(Vector2 way) {
        const float wanted = glm::degrees(std::atan2(way.y, way.x));
        if (!angle) angle = wanted;
        // speed must not be negative, because std::clamp needs a lower bound that isn't above the
        // upper one.
        const float step = speed * Main::m_gameDeltaTime;
        // The remainder gives the shorter way round: from 170 to -170 degrees the difference of
        // -340 becomes 20, and at 20 degrees a second a tick of 0.1 seconds moves the angle to
        // 172. A half turn goes towards greater angles whatever its sign. The angle itself needs
        // no wrapping, since full turns drop out here.
        float turn = std::remainder(wanted - *angle, 360.0f);
        if (turn == -180) turn = 180;
        *angle += std::clamp(turn, -step, step);
    }
};

class BansheeScreamUpdate final : public ChannelEffect {
  public:
    EFFECT(BansheeScreamUpdate)

  private:
    void Channel() override {
        const UnitApply aim = Aim();
        Face(aim);
        ShowParticles(aim);
    }
};

/// Rains blows on one target after the other, until there is none.
class BattleMonkBarrageUpdate final : public ChannelEffect {
  public:
    EFFECT(BattleMonkBarrageUpdate)
    BattleMonkBarrageUpdate() : ChannelEffect("FrostDragon") {}
    void ReadValues(Values& values) override {
        ChannelEffect::ReadValues(values);
        values.Read("barrageTickAbilityName", m_barrageTickAbilityName);
        values.Read("barrageAttackBuffName", m_barrageAttackBuffName);
    }

  private:
    void Channel() override {
        const UnitApply aim = Aim();
        // Without a present target the channel ends through the buff that data names. The name is
        // passed as a copy, so it holds even if the removal takes this effect with it.
        if (!aim.unit) return m_applier->RemoveBuff(std::string(m_barrageAttackBuffName));
        Tick(m_barrageTickAbilityName, aim);
        if (Present(m_applier)) Face(aim);
    }
    std::string m_barrageTickAbilityName, m_barrageAttackBuffName;
};

/// Sweeps over the field after its target.
class DragonBreathUpdate final : public ChannelEffect {
  public:
    EFFECT(DragonBreathUpdate)
    DragonBreathUpdate() : ChannelEffect("FrostDragon") {}
    void ReadValues(Values& values) override {
        ChannelEffect::ReadValues(values);
        values.Read("breathTickAbilityName", m_breathTickAbilityName);
        values.Read("breathTickAbilityTwoName", m_breathTickAbilityTwoName);
        values.Read("arcTurningSpeedPerSecond", m_arc.speed);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        ChannelEffect::Initialize(applier, target, applyingBuff, applyingAbility);
        // Makes the next Lead take its first aim as it is, rather than turn from where an earlier
        // run ended.
        m_arc.angle.reset();
    }

  private:
    void Channel() override {
        UnitApply aim = Aim();
        // Both breath abilities, the facing and the particles use the slowed aim, so the unit
        // turns with its breath and not ahead of it.
        m_arc.Lead(aim);
        for (const std::string* name : {&m_breathTickAbilityName, &m_breathTickAbilityTwoName})
            if (Present(m_applier)) Tick(*name, aim);
        if (!Present(m_applier)) return;
        Face(aim);
        ShowParticles(aim);
    }
    std::string m_breathTickAbilityName, m_breathTickAbilityTwoName;
    TurningArc m_arc{20, {}};
};

// Only drives another ability. Its ReadValues leaves out the one of the base class, so it takes
// neither a sound nor a particle ability from data.
class UseDragonBreathAbility final : public ChannelEffect {
  public:
    EFFECT(UseDragonBreathAbility)
    void ReadValues(Values& values) override { values.Read("breathAbilityName", m_breathAbilityName); }

  private:
    void Channel() override {
        const UnitApply aim = Aim();
        Tick(m_breathAbilityName, aim);
        if (Present(m_applier)) Face(aim);
    }
    std::string m_breathAbilityName;
};

/// Clouds and whirls. Each tick adds a place where they stay, and the ability goes on in all of them.
class LingeringChannel final : public ChannelEffect {
  public:
    EFFECT(LingeringChannel)
    LingeringChannel() : ChannelEffect("FrostDragon") {}
    void ReadValues(Values& values) override {
        ChannelEffect::ReadValues(values);
        values.Read("gasTickAbilityName", m_tickAbilityName);
        // Both keys fill one field, so the two names under which this class is made share the rest
        // of the code.
        values.Read("pullTickAbilityName", m_tickAbilityName);
    }

  private:
    void Channel() override {
        // Adds to the list instead of calling Tick or ShowParticles, which would cut it down to
        // one aim. After three ticks both abilities work on three places.
        m_targets.push_back(Aim());
        if (const Ref<Ability> ability = Named(m_tickAbilityName)) ability->Update(&m_targets);
        if (Present(m_applier)) UseParticles();
    }
    std::string m_tickAbilityName;
};

/// Shots that sweep to and fro over the target.
class ProjectileBarrageUpdate final : public ChannelEffect {
  public:
    EFFECT(ProjectileBarrageUpdate)
    ProjectileBarrageUpdate() : ChannelEffect("R31N0") {}
    void ReadValues(Values& values) override {
        ChannelEffect::ReadValues(values);
        values.Read("barrageTickAbilityName", m_barrageTickAbilityName);
        values.Read("shotInaccuracyInAngles", m_shotInaccuracyInAngles);
        values.Read("pingPongFrequency", m_pingPongFrequency);
        values.Read("pingPongFanningAngle", m_pingPongFanningAngle);
        values.Read("arcTurningSpeedPerSecond", m_arc.speed);
        values.Read("offsetX", m_offset.x);
        values.Read("offsetY", m_offset.y);
        values.Read("offsetZ", m_offset.z);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        ChannelEffect::Initialize(applier, target, applyingBuff, applyingAbility);
        m_arc.angle.reset();
    }

  private:
    void Channel() override {
        UnitApply aim = Aim();
        // Faces the true target, before the arc changes aim.to. The mirrored offset below relies
        // on the new facing.
        Face(aim);
        m_arc.Lead(aim);

        Vector3 offset = m_offset;
        if (m_applier->m_flipped) offset.x = -offset.x;
        const Vector2 way = aim.to - aim.from - offset;
        // The roll shifts the angle to either side: with an inaccuracy of 10, a roll of 0.75 adds
        // 5 degrees and one of 0.25 takes 5 away. Sweep adds at most half the fanning angle each
        // way, so 30 gives -15 to 15. The 64-bit factor keeps the product with the tick count from
        // overflowing an int.
        const float roll = RollNext(int64_t{27} * Main::m_gameTicks);
        const float angle = glm::degrees(std::atan2(way.y, way.x)) +
                            (2 * roll - 1) * m_shotInaccuracyInAngles + Sweep() * m_pingPongFanningAngle;
        // The start takes its height from the offset alone; the end lies at height 0, as far off
        // as the way is long.
        aim.from = Vector3(Vector2(aim.from + offset), offset.z);
        aim.to = Vector3(Vector2(aim.from), 0) + glm::length(way) * Direction(angle);
        Tick(m_barrageTickAbilityName, aim);
    }
    /// From -0.5 to 0.5 and back.
    float Sweep() {
        // Zero or less means no sweep, which also avoids a division by zero.
        if (m_pingPongFrequency <= 0) return 0;
        // m_pingPongFrequency is the time of one full sweep to and fro. At 2 seconds, a timer of 0
        // gives -0.5, 0.5 gives 0, 1 gives 0.5 and 1.5 gives 0 again.
        m_pingPongTimer = std::fmod(m_pingPongTimer + Main::m_gameDeltaTime, m_pingPongFrequency);
        return 0.5f - std::abs(2 * m_pingPongTimer / m_pingPongFrequency - 1);
    }

    std::string m_barrageTickAbilityName;
    float m_shotInaccuracyInAngles = 0, m_pingPongFrequency = 2, m_pingPongFanningAngle = 0,
          m_pingPongTimer = 0;
    TurningArc m_arc{180, {}};
    Vector3 m_offset{0};
};

}  // namespace

EffectMakers ChannelEffects() {
    // The entries stand in alphabetical order of the names they are made under, which is why
    // LingeringChannel appears in two places.
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, BansheeScreamUpdate>(),
        MakerOf<Effect, BattleMonkBarrageUpdate>(),
        MakerOf<Effect, DragonBreathUpdate>(),
        MakerOf<Effect, LingeringChannel>("PlagueVerminsGasUpdate"),
        MakerOf<Effect, ProjectileBarrageUpdate>(),
        MakerOf<Effect, UseDragonBreathAbility>(),
        MakerOf<Effect, LingeringChannel>("WormholePullUpdate"),
    };
    return kEffects;
}

}  // namespace Brindlemark
