/*
 * Builds projectiles from data and gives the families their common life cycle. GetProjectile looks
 * for a class by name, makes a prototype with ParseData and ReadValues if there is none, and then
 * calls Init, which sets up targeting, hit effects and graphics in that order. During the battle
 * SetLayers picks whom the search may find, and ApplyEffectsTo runs the effects on those who were
 * hit. Disable ends a flight and tells the launcher, while Destroy ends the projectile itself.
 * Live projectiles are kept as bare pointers, so both of these take the projectile out of the set.
 */
#include "battle/projectiles/Projectile.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Memory.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/CollisionMaskTable.h"
#include "battle/abilities/DamageEffects.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/projectiles/FlyingProjectile.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "content/ResourceManager.h"
#include "data/Abilities.h"
#include "data/Cosmetics.h"
#include "engine/Line.h"
#include "engine/Renderer.h"
#include "engine/Template.h"
#include "framework/CameraS.h"
#include "framework/Debug.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "framework/SpriteAnimator.h"
#include "framework/TransformS.h"
#include "level/LevelManager.h"

namespace Brindlemark {

// A new family has to be named here, or MakePrototype will not find its types.
std::vector<Maker<Projectile>> AllProjectiles() {
    std::vector<Maker<Projectile>> all;
    for (const auto family : {ArcProjectiles, BeamProjectiles, HomingProjectiles, LineProjectiles,
                              RollingProjectiles, ShieldProjectiles})
        all.insert(all.end(), family().begin(), family().end());
    return all;
}

namespace {

constexpr int kFlyingSortingOrder = 55, kShadowSortingOrder = 40;
// Black at 30 percent opacity, so the ground shows through.
constexpr Color kShadowColor{0, 0, 0, 0.3f};

Projectile* MakePrototype(const Data::ProjectileDataObject* data) {
    Projectile* projectile = MakeByName(AllProjectiles(), data->projectileType);
    std::string fault;
    if (!projectile) {
        fault = "there is no such type: " + data->projectileType;
        // An unknown type still gives a plain projectile, so callers need no null check and the
        // battle goes on after the error is logged.
        projectile = New<Projectile>();
    }
    projectile->ParseData(data);
    Values values(data->values);
    projectile->ReadValues(values);
    // A missing type is the more basic fault, so it is reported in place of any fault in the
    // values.
    if (fault.empty()) fault = values.Fault();
    if (!fault.empty()) Debug::LogImportantLiveError("Projectile " + data->name + ": " + fault);
    return projectile;
}

}  // namespace

std::unordered_set<Projectile*>& ProjectileManager::Live() {
    // A struct of its own gives this set a distinct type to be found by in BattleMemory.
    struct LiveProjectiles {
        std::unordered_set<Projectile*> all;
    };
    return BattleMemory::Of<LiveProjectiles>().all;
}

Projectile* Projectile::GetProjectile(Unit* unit, const Data::ProjectileDataObject* data, int index,
                                      ShootProjectileBase* shootingEffect, Ability* applyingAbility) {
    Projectile* projectile = UnitDatabase::GetProjectileClass(data->name);
    if (!projectile) {
        Projectile* prototype = MakePrototype(data);
        UnitDatabase::AddProjectileClass(prototype);
        // The prototype goes into the database as it was parsed, and only the copy gets Init, so
        // no unit, effect or graphic ends up in what later copies start from.
        projectile = prototype->GetCopy();
    }
    projectile->Init(unit, index, shootingEffect, applyingAbility);
    return projectile;
}

void Projectile::ParseData(const Data::ProjectileDataObject* data) {
    // The data is kept by pointer and must outlive the projectile: Init reads the effect ids from
    // it and CreateGFX the asset name.
    m_data = data;
    m_name = data->name;
    m_type = data->projectileType;
    m_projectileSpeed = static_cast<float>(data->speed);
    m_highPoint = static_cast<float>(data->highPoint);
}

// Subclasses with values of their own call this first and then read theirs or override what was
// read.
void Projectile::ReadValues(Values& values) {
    values.Read("constantParticleEffect", m_constantParticleEffect);
    values.Read("constantParticleEffectTwo", m_constantParticleEffectTwo);
    values.Read("hitParticleEffect", m_hitParticleEffect);
    values.Read("hitParticleEffectTwo", m_hitParticleEffectTwo);
    values.Read("hideImmediate", m_hideImmediate);
    // The flag has to be settled before the values are read, or the sound is passed over.
    if (m_hasHitSound) values.Read("hitSoundEffect", m_hitSoundEffect);
    values.Read("rotateProjectile", m_rotateProjectile);
    values.Read("noRotation", m_noRotation);
    values.Read("disableShadow", m_disableShadow);
    values.Read("targetMask", m_targetMask);
    values.Read("airTargetMask", m_airTargetMask);
    values.Read("ignoreMonsterHunter", m_ignoreMonsterHunter);
}

void Projectile::Init(Unit* unit, int index, ShootProjectileBase* shootingEffect, Ability* applyingAbility) {
    m_alive = false;
    m_unit = unit;
    m_index = index;
    m_shootingEffect = shootingEffect;
    m_applyingAbility = applyingAbility;
    GraphElement* element = unit ? unit->m_graphElement.Get() : nullptr;
    // A projectile without a unit, or whose unit has no graph element, is placed on the current
    // layer of the level.
    if (!element && LevelManager::m_currentLevel) element = LevelManager::m_currentLevel->m_currentLayer;
    UnitBase::Initialize(element);
    m_enemy = unit && unit->m_enemy;
    // Virtual, so a subclass can put its own search here or none at all. It needs m_unit, which is
    // set above.
    InitTargetingEffect();

    m_effects.clear();
    for (const std::string& id : m_data->effectIds) {
        m_effects.push_back(
            Effect::GetEffect(id, "projectile " + m_name, unit, nullptr, nullptr, nullptr, this));
        // With several damage effects the last one listed stays, and GetDamage asks that one.
        if (auto* damage = dynamic_cast<Brindlemark::Damage*>(m_effects.back().Get()))
            m_damageEffect = damage;
        // One such effect is enough to mark the whole projectile, and nothing in this loop takes
        // the mark back.
        if (UnitDatabase::MakesAbilityAoE(m_effects.back()->m_type)) m_aoeProjectile = true;
    }
    // Has to exist before CreateGFX, which hangs the graphic on it.
    m_TC = TransformS::AddComponent(m_entity, m_start);
    m_TC->transform->SetName("Projectile");
    m_allowShieldDisable = true;
    CreateGFX();
}

// Null without a unit, without a skin or when the skin lacks the key, so callers keep what the
// data says.
const std::string* Projectile::SkinValue(std::string_view key) const {
    return m_unit && m_unit->m_skin ? m_unit->m_skin->values.Find(key) : nullptr;
}

void Projectile::CreateGFX() {
    if (const std::string* effect = SkinValue("overrideProjectileConstantParticleEffect"))
        m_constantParticleEffect = *effect;
    if (const std::string* effect = SkinValue("overrideProjectileHitParticleEffect"))
        m_hitParticleEffect = *effect;
    // Makes a repeated call replace the graphic instead of adding a second one.
    if (m_projectile) PrefabS::RemoveComponent(m_projectile);

    const std::string* skin = SkinValue("overrideProjectile");
    const Engine::ObjectTemplate* asset =
        skin ? ResourceManager::GetObjectTemplate(*skin + "_Template") : nullptr;
    // Reached without a skin override, and also when the skin names a template that cannot be
    // found.
    if (!asset) asset = ResourceManager::GetObjectTemplate(m_data->assetName + "_Template");
    m_projectile = PrefabS::AddComponent(m_TC, Vector3(0), asset, m_data->assetName);
    Engine::SceneObject* object = m_projectile->p_object;
    object->SetLocalRotation(FromEuler({0, -90, 0}));
    // May find nothing, so each later use of the sprite, the shadow included, tests for it.
    m_renderer = object->Find<Engine::SpriteRenderer>();
    if (m_renderer) {
        m_renderer->SetSharedMaterial(ResourceManager::GetMaterial("MiscMat_Material"));
        m_renderer->m_sortingOrder = kFlyingSortingOrder;
    }
    m_anim = object->Find<SingleSpriteAnimation>();
    m_trailRenderers.clear();
    for (Engine::TrailRenderer* trail : object->FindAll<Engine::TrailRenderer>())
        m_trailRenderers.push_back(trail);
    // Hidden until it is shot.
    object->SetActive(false);
    // Comes last because the shadow copies the sprite and scale of m_renderer and is handed to
    // m_anim.
    if (!m_disableShadow && m_renderer) CreateShadow();
}

void Projectile::CreateShadow() {
    // The shadow object is built once and kept when the graphic is replaced. The lines after this
    // block run each time, to fit it to the new sprite.
    if (!m_shadow) {
        TransformC* place = TransformS::AddComponent(m_entity);
        place->transform->SetName("projectileShadow");
        PrefabC* shadow = PrefabS::AddComponent(place, Vector3(0), "projectileShadow", true);
        PrefabS::SetCamera(shadow, CameraS::m_mainCamera);
        m_shadow = shadow->p_object->Find<Engine::SpriteRenderer>();
        if (!m_shadow) m_shadow = shadow->p_object->Add<Engine::SpriteRenderer>();
        m_shadow->SetSharedMaterial(ResourceManager::GetMaterial("MiscMat_Material"));
        m_shadow->m_sortingOrder = kShadowSortingOrder;
        m_shadow->m_color = kShadowColor;
    }
    m_shadow->Owner()->SetLocalScale(m_renderer->Owner()->LocalScale());
    m_shadow->m_sprite = m_renderer->m_sprite;
    m_shadow->Owner()->SetActive(false);
    // Lets an animated projectile keep the sprite of its shadow in step.
    if (m_anim) m_anim->SetShadowRenderer(m_shadow);
}

bool Projectile::HasOneOf(const Effects& effects, const std::set<std::string>& types) {
    return std::ranges::any_of(effects,
                               [&](const Ref<Effect>& effect) { return types.contains(effect->m_type); });
}

bool Projectile::CheckIfShouldAddEffect(const std::set<std::string>& affectedEffects) const {
    return HasOneOf(m_effects, affectedEffects);
}

void Projectile::AddEffect(const Data::EffectDataObject* effectData,
                           const std::set<std::string>& /*affectedEffects*/) {
    AddEffectTo(m_effects, effectData);
}

void Projectile::AddEffectTo(Effects& effects, const Data::EffectDataObject* effectData) {
    effects.emplace_back(Effect::GetEffect(effectData, m_unit, nullptr, nullptr, m_applyingAbility, this));
    // Sorted after each addition, so the effects are applied by m_sortOrder, not by when they
    // came.
    SortEffects(effects);
}

void Projectile::SortEffects(Effects& effects) {
    // Stable, so effects of equal order keep their sequence. Adding one of order 0 to a list with
    // orders 0 and 2 puts it between them.
    std::ranges::stable_sort(effects, {}, &Effect::m_sortOrder);
}

void Projectile::InitTargetingEffect() {
    auto* data = New<Data::EffectDataObject>();
    data->effectID = m_name + "LineEffect";
    data->effectType = "TargetLineEffect";
    // One result is enough for a projectile that ends at its first hit; kinds that hit more
    // override this method.
    data->values = {{"maxResults", "1"},
                    {"targetMask", m_targetMask},
                    {"pickFromPool", "true"},
                    {"ignoreMonsterHunter", m_ignoreMonsterHunter}};
    // Null if the effect made is not a TargetEffect, which is why users of m_targetingEffect test
    // it.
    m_targetingEffect = dynamic_cast<TargetEffect*>(Effect::GetEffect(data, m_unit));
    if (m_targetingEffect) m_targetingEffect->m_invertedPositions = true;
}

// The distance for one tick. Speed 10 with a tick of 0.02 seconds and a multiplier of 1.5 gives
// 0.3; without a unit the multiplier is 1.
float Projectile::Step() const {
    return m_projectileSpeed * Main::m_gameDeltaTime * (m_unit ? m_unit->m_projectileSpeedMultiplier : 1);
}

void Projectile::SetLayers(float newZ, float oldZ) {
    if (!m_targetingEffect) return;
    // Height is negative z. Both ends of the step must be at -1 or beyond, so a step from -0.5 to
    // -1.5 still uses the ground mask.
    const bool isHigh = newZ <= -1 && oldZ <= -1;
    const std::string* mask = isHigh ? &m_airTargetMask : &m_targetMask;
    static const std::string kPiercingMask = "EnemyAllGround,EnemyStructure";
    // The roll is made only if there is a chance at all, so other units use up no random number. A
    // successful roll replaces the mask for either height.
    if (m_unit && m_unit->m_piercingChance > 0 && RollInTick() < m_unit->m_piercingChance) {
        m_targetingEffect->m_ignoreMonsterHunter = false;
        mask = &kPiercingMask;
    }
    m_targetingEffect->m_filter.mask =
        CollisionMaskTable::GetCollisionMask(*mask, m_targetingEffect->m_applier, false);
}

void Projectile::ApplyEffectsTo(Vector3 from, Vector3 to, TargetList& targets) {
    // Works on a copy, since an effect may add to or clear m_effects while it is applied, which
    // would break the loop. The Refs in the copy also hold the effects until the loop is done.
    const std::vector<Ref<Effect>> effects = m_effects;
    for (const Ref<Effect>& effect : effects)
        effect->Apply(from, to, targets);
}

void Projectile::Disable(bool /*hide*/) {
    // Out of the live set and no longer alive before anything else is told, so the callbacks below
    // meet a projectile that has already ended.
    ProjectileManager::RemoveLiveProjectile(this);
    m_alive = false;
    if (m_anim) m_anim->Stop();
    // Taken out before it is called, so it runs once, and an action that it sets for later is not
    // lost.
    if (const Delegate<void()> action = std::exchange(m_lateDisableAction, {})) action();
    if (m_shootingEffect) m_shootingEffect->DisableProjectile(this);
    // Otherwise the old trail would still show when the projectile is used again.
    ClearTrails();
}

void Projectile::ClearTrails() {
    for (const Handle<Engine::TrailRenderer>& trail : m_trailRenderers)
        if (trail) trail->Clear();
}

float Projectile::GetDamage() const {
    // Without a damage effect the projectile counts as doing none.
    return m_damageEffect ? m_damageEffect->GetDamage(0) : 0;
}

void Projectile::SwitchTeam() {
    // The side is read from the unit, so the unit has to change sides first. Without a unit the
    // projectile is not an enemy.
    m_enemy = m_unit && m_unit->m_enemy;
    if (m_targetingEffect) m_targetingEffect->SwitchTeam();
    for (const Ref<Effect>& effect : m_effects)
        effect->SwitchTeam();
}

void Projectile::PauseUnitBehaviour() {
    // Remembers whether it was flying, so that resuming does not wake one that had already ended.
    // A second pause in a row would store false.
    m_wasAlive = std::exchange(m_alive, false);
}

void Projectile::Destroy() {
    // Makes a repeated call harmless.
    if (IsRetired()) return;
    ProjectileManager::RemoveLiveProjectile(this);
    // Done while the graphic still exists, since the particles are attached to its object.
    if (m_projectile) ParticleEffectManager::RemoveAllEffectsFromObject(m_projectile->p_object);
    for (const Ref<Effect>& effect : m_effects)
        effect->Destroy();
    if (m_targetingEffect) m_targetingEffect->Destroy();
    UnitBase::Destroy();
}

// Lets go of the unit, the ability, the launcher and the effects. Afterwards SetLayers does
// nothing and GetDamage gives 0. Subclasses that hold Refs of their own extend this and call it
// first.
void Projectile::Unlink() {
    UnitBase::Unlink();
    m_unit = m_directTarget = nullptr;
    m_applyingAbility = nullptr;
    m_targetingEffect = nullptr;
    m_effects.clear();
    m_shootingEffect = nullptr;
    m_damageEffect = nullptr;
    m_lateDisableAction = {};
}

}  // namespace Brindlemark
