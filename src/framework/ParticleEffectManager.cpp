/*
 * Plays particle effects by name from one shared instance per template, which is moved to where it
 * is needed and told how many particles to send out. AddInstance() registers the instance with its
 * systems and burst sizes; the play methods place it and emit at once. Effects attached to objects
 * are kept with the effect instead, and Update() steps their timers and emits when particles are
 * due. Initialize() has to come before all use of the registry, which throws without it. The last
 * two methods bypass the registry and create instances of their own.
 */
#include "framework/ParticleEffectManager.h"

#include <algorithm>
#include <cmath>

#include "base/Guard.h"
#include "base/Numbers.h"
#include "base/OrderedMap.h"
#include "base/VisualRandom.h"
#include "engine/Camera.h"
#include "engine/Particles.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"

using Engine::ObjectTemplate;
using Engine::ParticleSystem;
using Engine::ParticleValue;
using Engine::SceneObject;

namespace Brindlemark {

namespace {

/// How many particles the first burst of a system has; both 0 without bursts.
struct EmissionMinMax {
    int min = 0, max = 0;
};

/// When a system sends out particles next for an object that it follows.
struct Emission {
    // Drawn once when the effect is attached, and the same for each emission after that.
    int particlesPerTick;
    float currentTime = 0;
    float emissionTime;   ///< seconds between two times
    float totalTime = 0;  ///< within the current second, for rates that change with time
};

// One object that an effect follows. The particle systems are shared with all other followers of
// the effect, so what differs between them, such as the timers, is kept here.
struct AttachedEffect {
    Handle<SceneObject> object;
    Ref<Object> holder;  // keeps the unit
    // The same object as `holder`, seen as a Flippable; EmitDue() reads its m_flipped, so it must
    // not be null.
    const Flippable* unit;
    Vector3 offset;
    std::vector<Emission> emissions;  // by system
};

struct Effect {
    Ref<ObjectTemplate> asset;
    /// As the template has it.
    Quaternion rotation;
    /// The first one's place is that of the whole effect.
    std::vector<Handle<ParticleSystem>> systems;
    // Filled along with `systems`, so that one index serves both.
    std::vector<EmissionMinMax> bursts;  // by system
    std::vector<AttachedEffect> attached;
};

struct ParticleEffectRegistry {
    OrderedMap<std::string, Effect> effects;
    /// Those that carry an effect for units.
    std::vector<Handle<SceneObject>> objects;
};
std::unique_ptr<ParticleEffectRegistry> g_particleEffects;

// The way in for all but Initialize() and Shutdown(); throws while there is no registry.
ParticleEffectRegistry& AllParticleEffects() {
    if (!g_particleEffects) ThrowNone("particle effect manager");
    return *g_particleEffects;
}

Effect* Find(std::string_view name) {
    return AllParticleEffects().effects.Find(name);
}

/// The one instance of a template; none without a template, or without particle systems in it.
SceneObject* AddInstance(ObjectTemplate* asset, std::string_view name, const Engine::Camera* camera) {
    // A name that is taken keeps its first instance; the new template is ignored.
    if (!asset || Find(name)) return nullptr;
    SceneObject* object = asset->Instantiate();
    const std::vector<ParticleSystem*> systems = object->FindAll<ParticleSystem>();
    if (systems.empty()) {
        object->DestroyNow();
        return nullptr;
    }
    // The registry outlives scenes and its handles have to stay valid in the next one.
    object->m_survivesSceneChange = true;
    if (camera) PrefabS::SetCamera(object, camera);
    // The rotation is read before the first Place() overwrites it, since later plays start from it
    // again.
    Effect effect{asset, systems[0]->Owner()->Rotation(), {}, {}, {}};
    for (ParticleSystem* system : systems) {
        system->Stop(false);  // sends out only what it is told to
        EmissionMinMax burst;
        // A burst that may be empty still shows at least one particle when played: 0 to 3 becomes
        // 1 to 3. Systems without bursts keep 0 to 0.
        if (!system->m_bursts.empty())
            burst = {std::max(system->m_bursts[0].min, 1), std::max(system->m_bursts[0].max, 1)};
        effect.systems.emplace_back(system);
        effect.bursts.push_back(burst);
    }
    AllParticleEffects().effects.Set(std::string(name), std::move(effect));
    return object;
}

/// Leaves nothing of how the effect was played before.
void Place(const Effect& effect, Vector3 position, Quaternion rotation, bool isFlipped) {
    SceneObject* object = effect.systems[0]->Owner();
    Vector3 scale = object->LocalScale();
    // Sets the sign whatever it was before, so two flipped plays in a row don't cancel out: 2
    // becomes -2 and stays -2, and an unflipped play makes it 2 again.
    scale.x = std::copysign(scale.x, isFlipped ? -1.0f : 1.0f);
    object->SetLocalScale(scale);
    object->SetRotation(rotation);
    object->SetPosition(position);
}

void EmitBurst(const Effect& effect, size_t system) {
    const EmissionMinMax burst = effect.bursts[system];
    effect.systems[system]->Emit(VisualRandom().Range(burst.min, burst.max));
}

// --- Effects that follow objects

float GetEmissionRate(const ParticleSystem& system, float time) {
    // The result is the time in seconds between two emissions, not a rate. A system with bursts
    // repeats at the interval of its first one.
    if (!system.m_bursts.empty() && system.m_bursts[0].max > 0) return system.m_bursts[0].interval;
    const ParticleValue& rate = system.m_rate;
    // One emission per tick, as long as the tick keeps the length it has now.
    if (rate.kind == ParticleValue::Kind::BetweenCurves) return Main::m_gameDeltaTime;
    const float chance = rate.kind == ParticleValue::Kind::Between ? VisualRandom().Value() : 0;
    // 60 / rate is a number of ticks, and m_dt turns it into seconds: a rate of 20 gives 3 ticks,
    // or 0.05 s. A rate of 0 gives infinity, which no timer exceeds.
    return 60 / rate.At(time, chance) * Main::m_dt;
}

int GetParticlesPerTick(const ParticleSystem& system) {
    if (system.m_bursts.empty()) return 1;
    const ParticleSystem::Burst& burst = system.m_bursts[0];
    const float count = VisualRandom().Range(static_cast<float>(burst.min), static_cast<float>(burst.max));
    // Rounded up, so a burst of 2 to 5 that draws 3.2 sends out 4.
    return TruncToInt32(std::ceil(count));
}

/// How many particles are due for the time that has passed.
int TakeDue(Emission& emission) {
    // Also keeps the loop below from running forever, as subtracting 0 would never bring the timer
    // down.
    if (emission.emissionTime <= 0) {  // once in each frame
        emission.currentTime = 0;
        return emission.particlesPerTick;
    }
    int count = 0;
    // What is left over counts for the next time. With 0.12 s passed, 0.05 s between emissions and
    // 2 particles each, the timer goes to 0.07 and 0.02, and 4 particles are due.
    while (emission.currentTime > emission.emissionTime) {
        emission.currentTime -= emission.emissionTime;
        count += emission.particlesPerTick;
    }
    return count;
}

// Moves the shared instance to the follower and emits there. It has to be placed anew each time,
// since another follower or a play may have moved it in between.
void EmitDue(const Effect& effect, AttachedEffect& attached) {
    Vector3 place = attached.offset;
    // The offset is mirrored in the object's own space, before PointToWorld(); the effect itself
    // isn't flipped.
    if (attached.unit->m_flipped) place.x = -place.x;
    Place(effect, attached.object->PointToWorld(place), effect.rotation, false);
    for (size_t i = 0; i < effect.systems.size(); ++i) {
        Emission& emission = attached.emissions[i];
        ParticleSystem& system = *effect.systems[i];
        // One system that is due brings all of them here; those that aren't get a count of 0.
        system.Emit(TakeDue(emission));
        // The rate follows a curve over the current second, so the time until the next emission is
        // worked out anew after each one.
        if (system.m_rate.kind == ParticleValue::Kind::Curve)
            emission.emissionTime = GetEmissionRate(system, emission.totalTime);
    }
}

// Timers run on scaled game time, so emission slows down with the game. At scale 0 they stand
// still.
void Step(const Effect& effect, AttachedEffect& attached) {
    bool isDue = false;
    for (Emission& emission : attached.emissions) {
        emission.currentTime += Main::m_gameDeltaTime;
        emission.totalTime += Main::m_gameDeltaTime;
        // Compared before `totalTime` wraps, but with the time of this tick included. An emission
        // time of 0 is due as soon as any time has passed.
        isDue |= emission.currentTime > emission.emissionTime;
        // Subtracts instead of setting 0, so the fraction beyond the second isn't lost: 1.01 goes
        // on as 0.01.
        if (emission.totalTime >= 1) emission.totalTime -= 1;
    }
    if (isDue) EmitDue(effect, attached);
}

/// Answers whether there was one.
bool Detach(const SceneObject* object, std::string_view name) {
    Effect* effect = Find(name);
    if (!effect) return false;
    // Takes out the first match only. An object that was attached twice to the same effect has to
    // be detached twice.
    const auto found = std::find_if(effect->attached.begin(), effect->attached.end(),
                                    [object](const AttachedEffect& one) { return one.object == object; });
    if (found == effect->attached.end()) return false;
    effect->attached.erase(found);
    return true;
}

}  // namespace

void ParticleEffectManager::Initialize() {
    // A second call keeps the registry and the effects in it.
    if (!g_particleEffects) g_particleEffects = std::make_unique<ParticleEffectRegistry>();
}

void ParticleEffectManager::Shutdown() {
    if (!g_particleEffects) return;
    for (const auto& [name, effect] : AllParticleEffects().effects) {
        // The handle is empty when the instance has gone already. Destroying the root takes the
        // whole instance along, not just the object of the first system.
        if (ParticleSystem* system = effect.systems[0]) system->Owner()->Root()->DestroyNow();
    }
    g_particleEffects.reset();
}

void ParticleEffectManager::AddEffect(ObjectTemplate* _asset, std::string_view _name,
                                      const Engine::Camera* _camera) {
    AddInstance(_asset, _name, _camera);
}

void ParticleEffectManager::AddEffectWithParticleSystemAtlasMaterial(ObjectTemplate* _asset,
                                                                     std::string_view _name,
                                                                     const Engine::Camera* _camera) {
    const SceneObject* object = AddInstance(_asset, _name, _camera);
    // Nothing new was made, so an effect registered earlier under this name keeps its material.
    if (!object) return;
    auto* material =
        Engine::Resources::Load<Engine::Material>("Effects/Materials/UnitMaterials/ParticleEffectAtlasMat");
    for (ParticleSystem* system : object->FindAll<ParticleSystem>()) {
        system->SetSharedMaterial(material);
        system->m_mesh = nullptr;
    }
}

ObjectTemplate* ParticleEffectManager::GetAsset(std::string_view _name) {
    const Effect* effect = Find(_name);
    return effect ? effect->asset.Get() : nullptr;
}

void ParticleEffectManager::PlayEffectAtPosition(std::string_view _name, Vector3 _position, bool _flipX) {
    const Effect* effect = Find(_name);
    if (!effect) return;
    // Starts from the template's rotation, whatever the last play used. Each system then sends out
    // one burst, and those without bursts send nothing.
    Place(*effect, _position, effect->rotation, _flipX);
    for (size_t i = 0; i < effect->systems.size(); ++i)
        EmitBurst(*effect, i);
}

void ParticleEffectManager::PlayEffectAtPosition(std::string_view _name, Vector3 _position, Vector3 _rotation,
                                                 Engine::Mesh* _mesh, bool _applyStartRotation) {
    const Effect* effect = Find(_name);
    if (!effect) return;
    // The given rotation replaces the template's instead of adding to it.
    Place(*effect, _position, FromEuler(_rotation), false);
    for (size_t i = 0; i < effect->systems.size(); ++i) {
        ParticleSystem& system = *effect->systems[i];
        if (_applyStartRotation) {
            // Set before EmitBurst() so that the new particles start with it. It stays on the
            // shared instance after this call, as does the mesh.
            system.m_rotationByAxis = true;
            for (int axis = 0; axis < 3; ++axis)
                system.m_rotation[axis] = _rotation[axis];
        }
        system.m_shape.mesh = _mesh;
        EmitBurst(*effect, i);
    }
}

void ParticleEffectManager::AddEffectForUnit(SceneObject* _object, Flippable* _unit, Vector3 _offset,
                                             std::string_view _name) {
    std::vector<Handle<SceneObject>>& objects = AllParticleEffects().objects;
    // An object carries one effect for units at a time, whichever its name. The name is checked
    // here too, because AddEffectForObject() skips unknown ones silently and the object would be
    // listed with nothing attached.
    if (!Find(_name) || std::find(objects.begin(), objects.end(), _object) != objects.end()) return;
    AddEffectForObject(_object, _unit, _offset, _name);
    objects.emplace_back(_object);
}

void ParticleEffectManager::RemoveEffectFromUnit(const SceneObject* _object, std::string_view _name) {
    std::vector<Handle<SceneObject>>& objects = AllParticleEffects().objects;
    // The object leaves the list only when it did carry this effect; a wrong name changes nothing.
    if (Detach(_object, _name)) std::erase(objects, _object);
}

void ParticleEffectManager::AddEffectForObject(SceneObject* _object, Flippable* _unit, Vector3 _offset,
                                               std::string_view _name) {
    Effect* effect = Find(_name);
    if (!effect) return;
    // Not checked for duplicates: attaching the same object twice gives it two sets of timers and
    // twice the particles.
    AttachedEffect& attached = effect->attached.emplace_back();
    attached = {_object, dynamic_cast<Object*>(_unit), _unit, _offset, {}};
    // One entry per system in the same order, as EmitDue() uses one index for both. The timers
    // start at 0, so the first particles come after a full emission time.
    for (const ParticleSystem* system : effect->systems)
        attached.emissions.push_back({GetParticlesPerTick(*system), 0, GetEmissionRate(*system, 0)});
}

void ParticleEffectManager::RemoveEffectFromObject(const SceneObject* _object, std::string_view _name) {
    Detach(_object, _name);
}

void ParticleEffectManager::RemoveAllEffectsFromObject(const SceneObject* _object) {
    // Goes through all effects and takes out every match, where Detach() stops at the first one.
    for (auto& [name, effect] : AllParticleEffects().effects)
        std::erase_if(effect.attached,
                      [_object](const AttachedEffect& one) { return one.object == _object; });
}

void ParticleEffectManager::Update() {
    for (auto& [name, effect] : AllParticleEffects().effects) {
        // Has to come before the steps, since EmitDue() asks the object for its place. Objects
        // that are destroyed thus need no detaching.
        std::erase_if(effect.attached, [](const AttachedEffect& one) { return !one.object; });
        for (AttachedEffect& attached : effect.attached)
            Guarded("attached effect", [&] { Step(effect, attached); });
    }
}

// Takes away followers and visible particles but keeps the instances, so the effects can still be
// played by name.
void ParticleEffectManager::Clear() {
    for (auto& [name, effect] : AllParticleEffects().effects) {
        effect.attached.clear();
        for (ParticleSystem* system : effect.systems)
            system->Clear(false);
    }
    // Otherwise the objects would still count as carrying an effect, and AddEffectForUnit() would
    // turn them down.
    AllParticleEffects().objects.clear();
}

// --- Effects of their own

PrefabC* ParticleEffectManager::CreateFreeParticleEffectSystemForCustomUse(
    std::string _name, TransformC* _parentTC, const Engine::Camera* _camera, const ObjectTemplate* _asset,
    Handle<ParticleSystem>& _particleSystem, Vector3 _localPosition, Vector3 _scale, Vector3 _rotation) {
    // This instance belongs to the new component and isn't in the registry, so playing by name
    // doesn't reach it; the caller controls it through the handle.
    PrefabC* prefab = PrefabS::AddComponent(_parentTC, Vector3(0), _asset, _name);
    SceneObject* object = prefab->p_object;
    // Moves the name away, so it has to follow the call above that still reads it.
    object->SetName(std::move(_name));
    PrefabS::SetCamera(object, _camera);
    _particleSystem = object->Find<ParticleSystem>();
    object->SetLocalScale(_scale);
    object->SetLocalPosition(_localPosition);
    object->SetEuler(_rotation);
    return prefab;
}

void ParticleEffectManager::PlayParticlesSimple(const ObjectTemplate* _asset, Vector3 _position,
                                                const Engine::Camera* _camera, float _removeDelay) {
    if (!_asset) return;
    // A new entity for each call, so several can play at once without sharing an instance;
    // `_removeDelay` is passed on for its removal.
    const TransformC* tc = EntityManager::AddTimedFXEntity(_asset, _position, Vector3(0), _removeDelay);
    PrefabS::SetCamera(EntityManager::GetComponentByEntity<PrefabC>(tc->p_entity), _camera);
}

}  // namespace Brindlemark
