/*
 * Turns applied effects into projectiles: single shots, volleys, scattered shots, chains, beams
 * and a barrier paid for with corpses. Each launcher takes a projectile with TakeProjectile, gives
 * it a target directly or through Aim, and then calls ShootProjectile. That order matters, since a
 * homing projectile refuses to start without a target. The persistent launchers first grow the
 * pool, then let KeepProjectiles update what already stands and shoot for the entries it returns.
 * ProjectileEffects offers the classes as a table of makers.
 */
#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "base/Walk.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/projectiles/Shields.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/HealthBar.h"
#include "battle/units/Unit.h"
#include "content/SoundManager.h"
#include "engine/Camera.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/ParticleEffectManager.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

// Shoots once per Apply and can add later shots: a second one when the shooter's health is low, or
// else a volley by chance. Later shots go through the same Launch, from a timer.
class ShootProjectile : public ShootProjectileBase {
  public:
    EFFECT(ShootProjectile)
    void ReadValues(Values& values) override {
        ShootProjectileBase::ReadValues(values);
        values.Read("launchOnlyIfTargetIsMoreThanZero", m_launchOnlyIfTargetIsMoreThanZero);
        values.Read("shootTwoProjectiles", m_shootTwoProjectiles);
        values.Read("thresholdHealthPercentage", m_thresholdHealthPercentage);
        values.Read("delayOnSecondProjectile", m_delayOnSecondProjectile);
        values.Read("sendNextTargets", m_sendNextTargets);
        values.Read("shootMultipleProjectiles", m_shootMultipleProjectiles);
        values.Read("multiProjectilesShootChance", m_multiProjectilesShootChance);
        values.ReadCount("projectileAmount", m_projectileAmount);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        ShootProjectileBase::Initialize(applier, target, applyingBuff, applyingAbility);
        // Worked out once here: a maximum health of 200 and a threshold of 0.25 give 50. The
        // threshold is a share, and its default of 1 lets the second shot follow at any health up
        // to that maximum.
        if (applier) m_limit = applier->m_uli.maxHealth * m_thresholdHealthPercentage;
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        // The body's position at this moment replaces the place that was handed in, on the ground
        // at z = 0.
        if (!targets.empty() && targets.front().unit && targets.front().unit->m_cmb)
            to = Vector3(ucpBodyGetPos(targets.front().unit->m_cmb->body), 0);
        // Taken once, so that the later shots leave with the same offset as the first.
        const Vector3 offset = Offset(true);
        // In this mode there is one shot at most: it needs an entry in the list or a target other
        // than the shooter, and it returns before the second shot and the volley.
        if (m_launchOnlyIfTargetIsMoreThanZero) {
            if (!targets.empty() || (m_target && m_target != m_applier)) Launch(from, to, offset, &targets);
            return;
        }
        Launch(from, to, offset, &targets);
        // The later shots hang on a timer of the shooter's entity, so without a shooter there are
        // none.
        if (!m_applier) return;
        if (m_shootTwoProjectiles && m_applier->m_uli.health <= m_limit) {
            LaunchLater(m_delayOnSecondProjectile, from, to, offset);
        } else if (m_shootMultipleProjectiles && HasVolley()) {
            // Starts at 1 because the first shot is already out. An amount of 3 with a delay of 1
            // adds shots after 1 and 2.
            for (int i = 1; i < m_projectileAmount; ++i)
                LaunchLater(m_delayOnSecondProjectile * static_cast<float>(i), from, to, offset);
        }
    }

  protected:
    void Launch(Vector3 from, Vector3 to, Vector3 offset, const TargetList* targets) {
        const Ref<Projectile> projectile = TakeProjectile();
        Aim(projectile);
        projectile->ShootProjectile(from, to, offset);
        CountShot(m_applier ? m_applier->m_target.Get() : nullptr);
        // The target list is passed on after the start of the flight. Later shots come with a null
        // list and skip this.
        if (targets && m_sendNextTargets) projectile->ApplyEffects(targets);
        PlayLaunchEffect(from + offset);
    }

  private:
    bool HasVolley() const {
        // A chance of 1 or more answers without drawing a random number; RollNext is called just
        // for smaller chances.
        return m_multiProjectilesShootChance >= 1 || m_multiProjectilesShootChance >= RollNext();
    }
    void LaunchLater(float delay, Vector3 from, Vector3 to, Vector3 offset) {
        TimerS::AddComponent(m_applier->m_entity, "followUpShot", 0, delay, false,
                             {this, [this, from, to, offset](TimerC* timer) {
                                  TimerS::RemoveComponent(timer);
                                  // The effect may have been retired while the timer ran, and then
                                  // nothing is shot.
                                  if (!IsRetired()) Launch(from, to, offset, nullptr);
                              }});
    }

    bool m_launchOnlyIfTargetIsMoreThanZero = false, m_shootTwoProjectiles = false, m_sendNextTargets = false,
         m_shootMultipleProjectiles = false;
    float m_thresholdHealthPercentage = 1, m_delayOnSecondProjectile = 1, m_multiProjectilesShootChance = 1;
    float m_limit = 0;  // of the health up to which there is a second shot
    int m_projectileAmount = 3;
};

// Takes both ends of the shot from the first entry and ignores the places given to Apply. An empty
// list shoots nothing, and no second shot or volley follows.
class ShootProjectileUsingTargetListCoordinates final : public ShootProjectile {
  public:
    EFFECT(ShootProjectileUsingTargetListCoordinates)
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (!targets.empty()) Launch(targets.front().from, targets.front().to, Vector3(0), nullptr);
    }
};

// Shoots one projectile at each entry, from the last to the first, with the entry's unit as direct
// target.
class ShootProjectileAtSuppliedTargets : public ShootProjectileBase {
  public:
    EFFECT(ShootProjectileAtSuppliedTargets)
    void Apply(Vector3 from, Vector3, TargetList& targets) override {
        // The loop walks a copy, so it holds even if a shot changes the caller's list.
        const TargetList entries = targets;
        for (const UnitApply& target : Backwards(entries))
            ShootAt(from, target);
    }

  protected:
    void ShootAt(Vector3 from, const UnitApply& target) {
        const Ref<Projectile> projectile = TakeProjectile();
        projectile->m_directTarget = target.unit;
        projectile->ShootProjectile(from, target.to, Offset(false));
        CountShot(target.unit);
    }
};

class ShootProjectileAtOneTarget final : public ShootProjectileAtSuppliedTargets {
  public:
    EFFECT(ShootProjectileAtOneTarget)
    void Apply(Vector3 from, Vector3, TargetList& targets) override {
        // The entry is copied, so the shot does not depend on the list staying as it is.
        if (!targets.empty()) ShootAt(from, UnitApply(targets.front()));
    }
};

// Scatters a number of shots over a circle around the goal. The circle has a fixed radius or, with
// scaling, one that depends on the distance.
class ShootMultipleProjectilesRandomlyOverArea final : public ShootProjectileBase {
  public:
    EFFECT(ShootMultipleProjectilesRandomlyOverArea)
    void ReadValues(Values& values) override {
        ShootProjectileBase::ReadValues(values);
        values.Read("radius", m_radius);
        values.Read("minRadius", m_minRadius);
        values.Read("maxRadius", m_maxRadius);
        values.Read("minDist", m_minDist);
        values.Read("maxDist", m_maxDist);
        values.Read("useScaling", m_useScaling);
        values.ReadCount("projectileAmount", m_projectileAmount);
    }
    void Apply(Vector3 from, Vector3 to, TargetList&) override {
        const float radius = m_useScaling ? RadiusAt(glm::distance(from, to)) : m_radius;
        for (int i = 0; i < m_projectileAmount; ++i) {
            const Ref<Projectile> projectile = TakeProjectile();
            Aim(projectile);
            // Reseeds before each draw, so each shot gets its own point. The shift lies in x and y
            // and leaves the goal's height as it is.
            SeedNext();
            projectile->ShootProjectile(from, to + Vector3(SharedRandom().InsideUnitCircle() * radius, 0),
                                        Offset(true));
            CountShot(m_applier ? m_applier->m_target.Get() : nullptr);
        }
    }

  private:
    float RadiusAt(float distance) const {
        // Without a real span of distances the largest radius applies. This also keeps a zero
        // divisor and reversed bounds away from the lines below.
        if (m_maxDist <= m_minDist) return m_maxRadius;
        const float share =
            (std::clamp(distance, m_minDist, m_maxDist) - m_minDist) / (m_maxDist - m_minDist);
        // With distances from 5 to 15 and radii from 1 to 3, a distance of 10 is a share of 0.5
        // and gives a radius of 2. Distances outside the span count as its nearer end.
        return m_minRadius + share * (m_maxRadius - m_minRadius);
    }
    float m_radius = 0, m_minRadius = 0, m_maxRadius = 0, m_minDist = 0, m_maxDist = 0;
    bool m_useScaling = false;
    int m_projectileAmount = 0;
};

// Shoots as far as the goal is away, but in a direction drawn at random around it.
class RandomizeShootProjectile final : public ShootProjectileBase {
  public:
    EFFECT(RandomizeShootProjectile)
    void ReadValues(Values& values) override {
        ShootProjectileBase::ReadValues(values);
        values.Read("angleRange", m_angleRange);
    }
    void Apply(Vector3 from, Vector3 to, TargetList&) override {
        const Vector2 way = to - from;
        const float heading = glm::degrees(std::atan2(way.y, way.x));
        // Half of the range lies on each side: a heading of 90 with a range of 30 draws from 75 to
        // 105. The result is rounded up to a whole degree, so 80.2 becomes 81.
        const float degrees =
            std::ceil(SharedRandom().Range(heading - m_angleRange / 2, heading + m_angleRange / 2));
        const float angle = glm::radians(degrees);
        // The length is the full distance between both places, including any difference in height,
        // and is laid out on the ground.
        const Vector2 end =
            Vector2(from) + glm::distance(from, to) * Vector2(std::cos(angle), std::sin(angle));
        const Ref<Projectile> projectile = TakeProjectile();
        Aim(projectile);
        projectile->ShootProjectile(from, Vector3(end, 0), Offset(true));
        CountShot(m_applier ? m_applier->m_target.Get() : nullptr);
        PlayLaunchEffect(from + Offset(true));
    }

  private:
    float m_angleRange = 0;  // degrees
};

// --- Launchers whose projectiles stay on their targets

class ShootPersistentProjectile final : public ShootProjectileBase {
  public:
    EFFECT(ShootPersistentProjectile)
    bool GetAbilityBlocking() override { return AnyBlocksAbility(); }
    void Apply(Vector3 from, Vector3, TargetList& targets) override {
        // Room for one projectile per target is made before any is kept or taken.
        GrowPoolTo(targets.size());
        // The callback lets a kept projectile apply its effects again. The loop body shoots for
        // the entries that are returned.
        for (const UnitApply& target : KeepProjectiles(targets, [](Projectile* projectile, const UnitApply&) {
                 projectile->ApplyEffects(nullptr);
             })) {
            const Ref<Projectile> projectile = TakeProjectile();
            projectile->m_directTarget = target.unit;
            projectile->ShootProjectile(from, target.to, Offset(true));
        }
    }
};

/// A barrier around the shooter that lives on the corpses nearby.
class ShootSpiritShieldProjectile final : public ShootProjectileBase {
  public:
    EFFECT(ShootSpiritShieldProjectile)
    void ReadValues(Values& values) override {
        ShootProjectileBase::ReadValues(values);
        values.Read("destroyCorpseParticleEffect", m_destroyCorpseParticleEffect);
        values.Read("shieldCreatedSoundEffect", m_shieldCreatedSoundEffect);
    }
    bool GetAbilityBlocking() override { return AnyBlocksAbility(); }
    void Apply(Vector3 from, Vector3, TargetList& targets) override {
        // The shooter is needed throughout: its potency sets the worth of a corpse, and the shield
        // is bound to it.
        if (!m_applier) return;
        const TargetList entries = targets;
        for (const UnitApply& target : Backwards(entries))
            if (target.unit && !target.unit->m_removed && target.unit->m_dead) Consume(target.unit);
        if (m_currentStoredCorpsePower < 1) return;
        // Takes all the stored power and leaves zero, so the same corpses are not counted again
        // next time.
        const int power = std::exchange(m_currentStoredCorpsePower, 0);
        // A shield that still stands is strengthened, and the return below keeps a second one from
        // being made beside it.
        for (const int index : Backwards(m_aliveIndices)) {
            Projectile* standing = m_projectilePool[static_cast<size_t>(index)];
            if (!standing->m_alive) continue;
            if (auto* shield = dynamic_cast<NonRegeneratingCircleShieldProjectile*>(standing))
                shield->IncreaseHealth(power);
            return;
        }
        const Ref<Projectile> shield = TakeProjectile();
        shield->m_directTarget = m_applier;
        shield->ShootProjectile(from, from, Offset(true));
        if (!m_shieldCreatedSoundEffect.empty())
            SoundManager::PlaySingleShot("/" + m_shieldCreatedSoundEffect,
                                         CameraS::m_mainCamera->Owner()->Position());
    }

  private:
    void Consume(Unit* corpse) {
        if (!m_destroyCorpseParticleEffect.empty())
            ParticleEffectManager::PlayEffectAtPosition(m_destroyCorpseParticleEffect,
                                                        corpse->m_TC->transform->Position());
        // Each corpse is cut to a whole number before it is added: two at a potency of 1.8 give 1
        // + 1 = 2, not 3.
        m_currentStoredCorpsePower += TruncToInt32(m_applier->GetAbilityPotencyExpodential());
        corpse->Disable();
    }

    int m_currentStoredCorpsePower = 0;
    std::string m_destroyCorpseParticleEffect, m_shieldCreatedSoundEffect;
};

/// Shoots one projectile for each chain of targets, and tells it all links.
class ShootChainProjectile final : public ShootProjectileBase {
  public:
    EFFECT(ShootChainProjectile)
    bool GetAbilityBlocking() override { return AnyBlocksAbility(); }
    void Apply(Vector3 from, Vector3, TargetList& targets) override {
        const TargetList entries = targets;
        TargetList heads;
        // Collects the first link of each chain and jumps over the rest. With five entries, a
        // start at 0 with 3 links and a start at 3 with 2 links, i goes 0, 3, 5 and two heads are
        // found. The jump is at least 1, so a link count of zero cannot stall the loop.
        for (size_t i = 0; i < entries.size();) {
            if (entries[i].start) heads.push_back(entries[i]);
            i += entries[i].start ? static_cast<size_t>(std::max(entries[i].linkCount, 1)) : 1;
        }
        const auto links = [&](const UnitApply& head) {
            // startIndex counts in the whole list, not among the heads. Both numbers are cut to
            // what the list holds: a start of 3 with 4 links in a list of five gives the last two
            // entries, and negative numbers count as 0.
            const size_t first = std::min(static_cast<size_t>(std::max(head.startIndex, 0)), entries.size());
            const size_t count =
                std::min(static_cast<size_t>(std::max(head.linkCount, 0)), entries.size() - first);
            const auto begin = entries.begin() + static_cast<std::ptrdiff_t>(first);
            return TargetList(begin, begin + static_cast<std::ptrdiff_t>(count));
        };
        GrowPoolTo(heads.size());
        for (const UnitApply& head :
             KeepProjectiles(heads, [&](Projectile* projectile, const UnitApply& kept) {
                 // A kept projectile is told its chain anew, as the links may have changed. The
                 // list lives just for this call, so its pointer must not be stored.
                 const TargetList chain = links(kept);
                 projectile->ApplyEffects(&chain);
             })) {
            const Ref<Projectile> projectile = TakeProjectile();
            projectile->m_directTarget = head.unit;
            projectile->ShootProjectile(from, head.to, Offset(false));
            const TargetList chain = links(head);
            projectile->ApplyEffects(&chain);
        }
    }
};

/// Shoots a beam for each target. The first one starts at the shooter, the others where the targeting has put
/// them.
class ShootForkingBeam : public ShootProjectileBase {
  public:
    EFFECT(ShootForkingBeam)
    void Apply(Vector3, Vector3, TargetList& targets) override {
        // Changes the caller's list before it is copied, so the new start is also seen by whoever
        // uses the list afterwards.
        StartAtShooter(targets);
        const TargetList entries = targets;
        for (const UnitApply& target : entries)
            Shoot(target);
    }

  protected:
    void StartAtShooter(TargetList& targets) const {
        if (!targets.empty() && m_applier)
            targets.front().from = m_applier->m_TC->transform->Position() + Offset(false);
    }
    void Shoot(const UnitApply& target) {
        const Ref<Projectile> projectile = TakeProjectile();
        projectile->m_directTarget = target.unit;
        // The start is already complete in the entry, the shooter's offset included, so no offset
        // is added here.
        projectile->ShootProjectile(target.from, target.to, Vector3(0));
        Tell(projectile, target);
    }
    // Wraps one entry as a list of its own, so a beam hears of its own target alone. It is static
    // so that KeepProjectiles can take it as a plain callback.
    static void Tell(Projectile* projectile, const UnitApply& target) {
        const TargetList one{target};
        projectile->ApplyEffects(&one);
    }
};

// Does the same with beams that stay: those that are kept are told their new ends, and the others
// are shot.
class ShootPersistentForkingBeam final : public ShootForkingBeam {
  public:
    EFFECT(ShootPersistentForkingBeam)
    bool GetAbilityBlocking() override { return AnyBlocksAbility(); }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        GrowPoolTo(targets.size());
        // Has to come before KeepProjectiles, so that a kept first beam also gets the shooter's
        // current place as its start.
        StartAtShooter(targets);
        for (const UnitApply& target : KeepProjectiles(targets, Tell))
            Shoot(target);
    }
};

}  // namespace

EffectMakers ProjectileEffects() {
    // The span that is returned points into this static table. A new launcher has to be entered
    // here to be made through it.
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, RandomizeShootProjectile>(),
        MakerOf<Effect, ShootChainProjectile>(),
        MakerOf<Effect, ShootForkingBeam>(),
        MakerOf<Effect, ShootMultipleProjectilesRandomlyOverArea>(),
        MakerOf<Effect, ShootPersistentForkingBeam>(),
        MakerOf<Effect, ShootPersistentProjectile>(),
        MakerOf<Effect, ShootProjectile>(),
        MakerOf<Effect, ShootProjectileAtOneTarget>(),
        MakerOf<Effect, ShootProjectileAtSuppliedTargets>(),
        MakerOf<Effect, ShootProjectileUsingTargetListCoordinates>(),
        MakerOf<Effect, ShootSpiritShieldProjectile>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
