/*
 * Keeps the pool of projectiles that an effect shoots and lends them out. Initialize fills the
 * pool, TakeProjectile moves an index from m_freeIndices to m_aliveIndices, and DisableProjectile
 * moves it back when the flight ends. Both lists hold positions in m_projectilePool, which must
 * equal each projectile's m_index. Changes of skin, side or effects go to the whole pool, because
 * resting projectiles will fly later.
 */
#include "battle/projectiles/ShootProjectileBase.h"

#include <algorithm>

#include "base/Walk.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/modes/HuntManager.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "data/Abilities.h"
#include "data/Cosmetics.h"
#include "framework/ParticleEffectManager.h"

namespace Brindlemark {

void ShootProjectileBase::ReadValues(Values& values) {
    std::string name;
    values.Require("projectileName", name);
    m_projectileData = UnitDatabase::GetProjectileData(name);
    // Require deals with a missing name; this reports one that the database doesn't know.
    if (!m_projectileData) values.AddFault("projectileName", name);
    values.Read("offsetX", m_offsetX);
    values.Read("offsetY", m_offsetY);
    values.Read("offsetZ", m_offsetZ);
    values.Read("directTarget", m_directTarget);
    values.Read("markAsRanged", m_markAsRanged);
    values.Read("launchParticleEffect", m_launchParticleEffect);
}

void ShootProjectileBase::Initialize(Unit* applier, Unit* target, Buff* applyingBuff,
                                     Ability* applyingAbility) {
    Effect::Initialize(applier, target, applyingBuff, applyingAbility);
    // Comes after ReadValues, so that the skin's effect wins over the one in the data.
    if (applier && applier->m_skin)
        if (const std::string* effect = applier->m_skin->values.Find("overrideProjectileLaunchEffect"))
            m_launchParticleEffect = *effect;
    // A second call must keep the pool, since some of its projectiles may be in flight.
    if (!m_projectilePool.empty()) return;
    IncreasePoolSize();
    // Lets a shield ask for the last projectile before one has been shot.
    m_lastProjectile = m_projectilePool.back();
}

void ShootProjectileBase::IncreasePoolSize() {
    for (int i = 0; i < POOL_SIZE; ++i) {
        // The next free position, so that index and place in the pool agree. A pool of 8 goes on
        // with index 8.
        const int index = static_cast<int>(m_projectilePool.size());
        Projectile* projectile =
            Projectile::GetProjectile(m_applier, m_projectileData, index, this, m_applyingAbility);
        // Projectiles made later need the effects that the earlier ones already got from
        // AddAdditionalEffect.
        for (const Ref<const Data::EffectDataObject>& effect : m_additionalEffects)
            projectile->AddEffect(effect, m_affectedEffects);
        m_projectilePool.push_back(projectile);
        m_freeIndices.push_back(index);
    }
}

void ShootProjectileBase::GrowPoolTo(size_t size) {
    // Grows by whole steps and can pass the size: with steps of 4, asking for 10 gives 12.
    while (m_projectilePool.size() < size)
        IncreasePoolSize();
}

Projectile* ShootProjectileBase::TakeProjectile() {
    if (m_freeIndices.empty()) IncreasePoolSize();
    // Taken from the front and given back at the end, so the projectile that has rested longest
    // flies next.
    const int index = m_freeIndices.front();
    m_freeIndices.pop_front();
    m_aliveIndices.push_back(index);
    return m_projectilePool[static_cast<size_t>(index)];
}

void ShootProjectileBase::DisableProjectile(Projectile* projectile) {
    // Disabling twice must not enter the index twice, or two shots would share one projectile.
    if (std::erase(m_aliveIndices, projectile->m_index) == 0) return;
    m_freeIndices.push_back(projectile->m_index);
    // CircleShieldProjectile reads the health left in it at the next raise.
    m_lastProjectile = projectile;
}

void ShootProjectileBase::AddAdditionalEffect(const Data::EffectDataObject* effect,
                                              const std::set<std::string>& affectedEffects) {
    for (const Ref<Projectile>& projectile : m_projectilePool)
        projectile->AddEffect(effect, affectedEffects);
    m_affectedEffects = affectedEffects;
    // Remembered for IncreasePoolSize, as the loop above reaches only the projectiles that exist
    // now.
    m_additionalEffects.push_back(effect);
}

void ShootProjectileBase::ResizeBlasts() {
    for (const Ref<Projectile>& projectile : m_projectilePool)
        for (const Ref<Effect>& effect : projectile->m_effects)
            if (auto* target = dynamic_cast<TargetEffect*>(effect.Get()))
                target->Initialize(m_applier, nullptr, nullptr, nullptr);
}

void ShootProjectileBase::ChangeSkin() {
    for (const Ref<Projectile>& projectile : m_projectilePool)
        projectile->CreateGFX();
}

void ShootProjectileBase::SwitchTeam() {
    for (const Ref<Projectile>& projectile : m_projectilePool)
        projectile->SwitchTeam();
}

void ShootProjectileBase::Destroy() {
    for (const Ref<Projectile>& projectile : m_projectilePool)
        projectile->Destroy();
    Effect::Destroy();
}

void ShootProjectileBase::Unlink() {
    Effect::Unlink();
    // The projectiles refer back to this launcher, so the pool is let go here to undo the circle.
    m_projectilePool.clear();
    m_lastProjectile = nullptr;
    m_additionalEffects.clear();
}

Vector3 ShootProjectileBase::Offset(bool scaled) const {
    const float scale = scaled && m_applier ? m_applier->m_looks.m_graphicalScale : 1;
    const float side = m_applier && m_applier->m_flipped ? -1.0f : 1.0f;
    // Only x is mirrored, and z is not scaled. Offsets 0.5, 1 and -1 at scale 2, flipped, give -1,
    // 2 and -1.
    return {side * scale * m_offsetX, scale * m_offsetY, m_offsetZ};
}

void ShootProjectileBase::Aim(Projectile* projectile) const {
    // Without a target the projectile keeps the one that it had.
    if (m_directTarget && m_applier && m_applier->m_target) projectile->m_directTarget = m_applier->m_target;
}

void ShootProjectileBase::PlayLaunchEffect(Vector3 place) const {
    if (!m_launchParticleEffect.empty())
        ParticleEffectManager::PlayEffectAtPosition(m_launchParticleEffect, place,
                                                    m_applier && m_applier->m_flipped);
}

void ShootProjectileBase::CountShot(const Unit* target) const {
    if (m_applier && !m_applier->m_enemy)
        HuntManager::Report(m_applier, target, Data::HuntLogicTypes::ShootProjectile);
}

TargetList ShootProjectileBase::KeepProjectiles(
    const TargetList& entries, const std::function<void(Projectile*, const UnitApply&)>& keep) {
    TargetList left = entries;
    // A copy, because Disable takes indices out of m_aliveIndices during the loop. With targets A
    // and B and projectiles on B and C, the one on C ends, the one on B is kept, and A is returned
    // for a new shot.
    const std::vector<int> flying = m_aliveIndices;
    for (const int index : Backwards(flying)) {
        const Ref<Projectile> projectile = m_projectilePool[static_cast<size_t>(index)];
        const auto entry = std::find_if(left.rbegin(), left.rend(), [&](const UnitApply& other) {
            return other.unit == projectile->m_directTarget;
        });
        if (entry == left.rend()) {
            projectile->Disable(true);
        } else {
            // Copied before the erase, which makes the iterator invalid.
            const UnitApply found = *entry;
            // A reverse iterator's base lies one past its element, hence the step. Using up the
            // entry gives two projectiles on one unit an entry each.
            left.erase(std::next(entry).base());
            keep(projectile, found);
        }
    }
    return left;
}

bool ShootProjectileBase::AnyBlocksAbility() const {
    return std::ranges::any_of(m_aliveIndices, [this](int index) {
        // One is enough; a shield that doesn't regenerate answers false even while it stands.
        return m_projectilePool[static_cast<size_t>(index)]->GetAbilityBlocking();
    });
}

}  // namespace Brindlemark
