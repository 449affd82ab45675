/*
 * Hangs scene objects under transforms and keeps one pooled component for each, through which the
 * object is later hidden, paused, coloured or removed. The ways of adding one build or take over
 * an object and end in Wrap(), which parents it, takes a component from the pool and registers it
 * with the transform's entity. Removing goes the opposite way: materials, object and mesh are
 * destroyed, then the component is given back. All of this shares one registry, so Initialize()
 * must run first. Hiding an entity stores what its animators were doing, and Update() takes that
 * up a little after it is shown again.
 */
#include "framework/PrefabS.h"

#include "engine/Animator.h"
#include "engine/Camera.h"
#include "engine/Particles.h"
#include "engine/Skeleton.h"
#include "engine/Template.h"
#include "framework/ComponentPool.h"
#include "framework/TransformS.h"

using Engine::Animator;
using Engine::Material;
using Engine::Mesh;
using Engine::MeshRenderer;
using Engine::ParticleSystem;
using Engine::Renderer;
using Engine::SceneObject;
using Engine::SkeletonAnimation;

namespace {

struct PrefabRegistry : ComponentPool<PrefabC> {
    // Handles, so a component that is removed while it waits reads as none and Update() drops it.
    std::vector<Handle<PrefabC>> lateAnimUpdateList;
    /// Frames until the listed animations are taken up again.
    int lateUpdateTick = 1;
};
std::unique_ptr<PrefabRegistry> g_prefabs;

// Throws before Initialize() and after Shutdown(), so each access to the pool or the waiting list
// depends on that order.
PrefabRegistry& AllPrefabs() {
    if (!g_prefabs) ThrowNone("prefab system");
    return *g_prefabs;
}

// The step that every added object passes through. Only the scale survives from the object's
// former place: the offset replaces its position, and its rotation stays only without
// resetRotation.
PrefabC* Wrap(TransformC* tc, SceneObject* object, Vector3 offset, std::string name, bool resetRotation) {
    // Under a transform that isn't scaled there is no place to work out: screens hang up thousands of meshes.
    const bool isPlain = resetRotation && !object->Parent() && tc->transform->WorldScale() == Vector3(1);
    // The place in the world is kept unless the object is plain. For a root object under world
    // scale 1 its local scale is its world scale already, so the costlier way would give the same
    // size.
    object->SetParent(tc->transform, !isPlain);
    object->SetLocalPosition(offset);
    if (resetRotation) object->SetLocalRotation(kNoRotation);
    // AddItem() resets the component, which clears name, object and mesh. They can be filled in
    // only after it.
    PrefabC* component = AllPrefabs().pool.AddItem();
    component->m_name = std::move(name);
    component->p_object = object;
    component->p_parentTC = tc;
    EntityManager::AddComponentToEntity(tc->p_entity, component);
    return component;
}

/// For objects that somebody else put together.
PrefabC* WrapWhole(TransformC* tc, SceneObject* object, Vector3 offset, std::string name,
                   bool resetRotation) {
    // Only the mesh of the object itself is recorded, while the skeleton may be anywhere below it.
    // The renderer is asked for its own mesh because RemoveComponent() destroys p_mesh.
    PrefabC* component = Wrap(tc, object, offset, std::move(name), resetRotation);
    if (MeshRenderer* renderer = object->Find<MeshRenderer>()) component->p_mesh = renderer->OwnMesh();
    component->p_skeletalAnimation = object->FindInHierarchy<SkeletonAnimation>();
    return component;
}

/// The names tell which materials were copied for one object alone.
bool IsForOneObject(const Material& material) {
    // Either word counts anywhere in the name, with its capital: "Stone (Instance)" matches,
    // "stone instance" doesn't. A shared material must not carry these words, or it is destroyed
    // with the first object that goes.
    return material.Name().find("Instance") != std::string::npos ||
           material.Name().find("Clone") != std::string::npos;
}

// Walks the object and everything below it, so it has to run before the object is destroyed.
void DestroyOwnMaterials(const SceneObject& object) {
    for (const Ref<Engine::Component>& component : object.Components()) {
        const Renderer* renderer = dynamic_cast<Renderer*>(component.Get());
        // Asks for the shared material, since asking for the renderer's own one could make a new
        // material just to destroy it.
        Material* material = renderer ? renderer->SharedMaterial() : nullptr;
        if (material && IsForOneObject(*material)) material->Destroy();
    }
    for (const Ref<SceneObject>& child : object.Children())
        DestroyOwnMaterials(*child);
}

// An entity may have several transforms, and its list covers the components of all of them; those
// under other transforms are taken out. The result is a separate list, so callers may remove
// components while they walk it.
std::vector<PrefabC*> HangingOn(const TransformC* tc) {
    std::vector<PrefabC*> components = EntityManager::GetComponentsByEntity<PrefabC>(tc->p_entity);
    std::erase_if(components, [tc](const PrefabC* component) { return component->p_parentTC != tc; });
    return components;
}

}  // namespace

// --- LastAnimatorStateInfo

LastAnimatorStateInfo::LastAnimatorStateInfo(const Animator& _animator) {
    using Kind = Engine::AnimatorStates::Parameter::Kind;
    // The place in the list is the layer number, which ApplyLastState() relies on when it plays
    // the states.
    for (int layer = 0; layer < _animator.LayerCount(); ++layer)
        m_states.push_back(_animator.StateHash(layer));
    for (const Engine::AnimatorStates::Parameter& parameter : _animator.Parameters()) {
        // Parameters of all kinds are read as floats and written back as such. A trigger that
        // reads 0 is left out.
        const float value = _animator.Float(parameter.name);
        if (parameter.kind != Kind::Trigger || value != 0) m_parameters.emplace_back(parameter.name, value);
    }
}

void LastAnimatorStateInfo::ApplyLastState(Animator& _animator) const {
    for (size_t layer = 0; layer < m_states.size(); ++layer)
        _animator.Play(m_states[layer], static_cast<int>(layer));
    for (const auto& [name, value] : m_parameters)
        _animator.SetFloat(name, value);
}

// --- PrefabC

void PrefabC::Reset() {
    BasicComponent::Reset();
    Unlink();
    m_wasVisible = true;
}

// Runs both when the component is retired and when it is handed out again. It only lets go of
// references; destroying the object and its materials is up to RemoveComponent().
void PrefabC::Unlink() {
    m_name.clear();
    p_object = nullptr;
    p_mesh = nullptr;
    p_parentTC = nullptr;
    p_skeletalAnimation = nullptr;
    m_animationsRest = false;
    p_animators.clear();
    p_skeletalAnimations.clear();
}

void PrefabC::RemoveFromSystem(bool removeSharedMaterials) {
    PrefabS::RemoveComponent(this, removeSharedMaterials);
}

void PrefabC::OnEntityVisibility(bool visible) {
    // The change is not marked. Otherwise hiding the entity would clear m_wasVisible, and this
    // check would then keep the component hidden when the entity is shown.
    if (m_wasVisible) PrefabS::SetVisibility(this, visible, false);
}

// The order is mirrored: going inactive, effects and animations are paused before the object is
// hidden, so animator states are read while it is still active. Becoming active, the object is
// shown first and they go on afterwards.
void PrefabC::OnEntityActivity(const ActivitySwitch& how) {
    if (how.prefabs && !how.active) {
        PrefabS::PauseParticleSystems(this, true);
        PrefabS::PauseAnimations(this, true, how.visibility);
    }
    if (how.visibility) OnEntityVisibility(how.active);
    if (how.prefabs && how.active) {
        PrefabS::PauseParticleSystems(this, false);
        PrefabS::PauseAnimations(this, false, how.visibility);
    }
}

// --- Adding

void PrefabS::Initialize() {
    g_prefabs = std::make_unique<PrefabRegistry>();
}

void PrefabS::Shutdown() {
    g_prefabs.reset();
}

PrefabC* PrefabS::AddComponent(TransformC* _parentTC, Vector3 _offset, std::string _name, bool _isSprite) {
    SceneObject* object = SceneObject::Create();
    MeshRenderer* renderer = nullptr;
    if (_isSprite) {
        object->Add<Engine::SpriteRenderer>();
    } else {
        renderer = object->Add<MeshRenderer>();
        // Starts with an empty mesh that the caller fills through p_mesh. A sprite gets none, so
        // p_mesh stays empty for it.
        renderer->SetMesh(New<Mesh>());
    }
    PrefabC* component = Wrap(_parentTC, object, _offset, std::move(_name), true);
    if (renderer) component->p_mesh = renderer->GetMesh();
    return component;
}

PrefabC* PrefabS::AddComponent(TransformC* _parentTC, Vector3 _offset,
                               const Engine::ObjectTemplate* _template, std::string _identifier,
                               bool _resetLocalRotation, bool _resetLocalPosition) {
    SceneObject* object = _template ? _template->Instantiate() : SceneObject::Create();
    // Must be read before the object is hung up, which overwrites its position. A template at (2,
    // 0, 0) with an offset of (0, 1, 0) ends at (2, 1, 0).
    if (!_resetLocalPosition) _offset += object->LocalPosition();
    return WrapWhole(_parentTC, object, _offset, std::move(_identifier), _resetLocalRotation);
}

PrefabC* PrefabS::AddComponent(TransformC* _parentTC, Vector3 _offset, Engine::SkeletonData* _skeleton,
                               std::string _identifier, bool _resetLocalRotation, bool) {
    SceneObject* object = SkeletonAnimation::Create(_skeleton)->Owner();
    return WrapWhole(_parentTC, object, _offset, std::move(_identifier), _resetLocalRotation);
}

// The component owns the object from here on: removing the component destroys it.
PrefabC* PrefabS::AddInstantiatedComponent(TransformC* _parentTC, SceneObject* _object, Vector3 _offset,
                                           std::string _name) {
    return WrapWhole(_parentTC, _object, _offset, std::move(_name), true);
}

PrefabC* PrefabS::AddMeshComponent(TransformC* _tc, Vector3 _offset, Mesh* _mesh, Material* _material,
                                   const Engine::Camera* _camera) {
    // Checked before anything is made, so no empty object is left behind. The camera, in contrast,
    // must be there.
    if (!_mesh) return nullptr;
    SceneObject* object = SceneObject::Create();
    object->SetLayer(_camera->Owner()->Layer());
    MeshRenderer* renderer = object->Add<MeshRenderer>();
    renderer->SetSharedMaterial(_material);
    renderer->SetMesh(_mesh);
    PrefabC* component = Wrap(_tc, object, _offset, {}, true);
    // The mesh is destroyed with the component, so it must not be handed to a second one. The
    // material is shared as it is.
    component->p_mesh = _mesh;
    return component;
}

PrefabC* PrefabS::AddMeshComponent(TransformC* _tc, Vector3 _offset, const std::vector<Mesh*>& _meshes,
                                   Material* _material, const Engine::Camera* _camera, bool _destroyMeshes) {
    // The meshes are combined before any is destroyed, as their data is needed for it. The
    // component owns just the combined mesh.
    Mesh* all = Mesh::Combine(_meshes);
    for (Mesh* mesh : _meshes) {
        if (_destroyMeshes) mesh->Destroy();
    }
    return AddMeshComponent(_tc, _offset, all, _material, _camera);
}

PrefabC* PrefabS::CopyComponent(TransformC* _targetTC, const PrefabC* _source) {
    SceneObject* copy = _source->p_object->Copy();
    // Parents the copy first, so that its local position can serve as the offset and Wrap() leaves
    // it where it is.
    copy->SetParent(_targetTC->transform);
    PrefabC* component = WrapWhole(_targetTC, copy, copy->LocalPosition(), _source->m_name, false);
    // A component from the pool starts as visible; without this, a copy of a hidden one would
    // appear when its entity is shown.
    component->m_wasVisible = _source->m_wasVisible;
    return component;
}

std::vector<PrefabC*> PrefabS::CopyComponents(TransformC* _targetTC, const std::vector<PrefabC*>& _sources) {
    std::vector<PrefabC*> copies;
    for (const PrefabC* source : _sources)
        copies.push_back(CopyComponent(_targetTC, source));
    return copies;
}

// --- Removing

void PrefabS::RemoveComponent(PrefabC* _c, bool _removeInstancedSharedMaterial) {
    // Null and components that belong to no entity are ignored.
    if (!_c || !_c->p_entity) return;
    // The object may be gone already, for instance with its parent. The mesh and the place in the
    // pool are still given up below.
    if (SceneObject* object = _c->p_object) {
        if (_removeInstancedSharedMaterial) DestroyOwnMaterials(*object);
        object->Destroy();
    }
    if (_c->p_mesh) _c->p_mesh->Destroy();
    AllPrefabs().Remove(_c);
}

void PrefabS::RemoveComponentsByEntity(const Entity* _entity, bool _removeInstancedSharedMaterial) {
    const std::vector<PrefabC*> components = EntityManager::GetComponentsByEntity<PrefabC>(_entity);
    for (size_t i = components.size(); i-- > 0;)
        RemoveComponent(components[i], _removeInstancedSharedMaterial);
}

void PrefabS::RemoveComponentsByTransform(const TransformC* _tc, bool _removeInstancedSharedMaterial) {
    const std::vector<PrefabC*> components = HangingOn(_tc);
    for (size_t i = components.size(); i-- > 0;)
        RemoveComponent(components[i], _removeInstancedSharedMaterial);
}

// --- Layers and visibility

void PrefabS::SetCamera(const PrefabC* _c, const Engine::Camera* _camera) {
    SetCameraLayer(_c, _camera->Owner()->Layer());
}

void PrefabS::SetCamera(SceneObject* _object, const Engine::Camera* _camera) {
    _object->SetLayerOfAll(_camera->Owner()->Layer());
}

void PrefabS::SetCameraLayer(const PrefabC* _c, int _layer) {
    _c->p_object->SetLayerOfAll(_layer);
}

// Marking makes the choice last: a component hidden with a mark stays hidden when its entity is
// shown, one hidden without a mark comes back.
void PrefabS::SetVisibility(PrefabC* _c, bool _visible, bool _markVisibility) {
    if (_c->p_object) _c->p_object->SetActive(_visible);
    if (_markVisibility) _c->m_wasVisible = _visible;
}

void PrefabS::SetVisibilityByTransformComponent(TransformC* _tc, bool _visible, bool _affectChildren,
                                                bool _affectWholeHierarchy) {
    for (const TransformC* tc : TransformS::GetHierarchy(_tc, _affectChildren, _affectWholeHierarchy)) {
        for (PrefabC* component : HangingOn(tc))
            SetVisibility(component, _visible, true);
    }
}

// --- Effects and animations

void PrefabS::PlayParticleSystems(const PrefabC* _c) {
    for (ParticleSystem* system : _c->p_object->FindAll<ParticleSystem>())
        system->Play(false);
}

// Stops only new particles from being sent out; the systems themselves are not paused, unlike in
// PauseParticleSystems().
void PrefabS::PauseParticleEmission(const PrefabC* _c, bool _pause) {
    for (ParticleSystem* system : _c->p_object->FindAll<ParticleSystem>())
        system->m_emits = !_pause;
}

void PrefabS::PauseParticleSystems(const PrefabC* _c, bool _pause) {
    if (!_c->p_object) return;
    for (ParticleSystem* system : _c->p_object->FindAll<ParticleSystem>()) {
        if (_pause && system->IsAlive()) {
            system->Pause();
        } else if (system->IsPaused()) {
            // Only systems that are paused go on, so effects that had ended or never begun are not
            // started by showing the entity.
            system->Play();
        }
    }
}

void PrefabS::PauseAnimations(PrefabC* _c, bool _pause, bool _visibility) {
    if (!_c->p_object) return;
    // The states are stored already. Hiding once more must not store them again, and showing puts
    // the component on the list for Update() instead of playing at once.
    if (_visibility && _c->m_animationsRest) {
        if (_pause) return;
        // Skeletons are seen as soon as everything else is. Only animators wait.
        for (SkeletonAnimation* skeleton : std::exchange(_c->p_skeletalAnimations, {})) {
            if (skeleton) skeleton->SetEnabled(true);
        }
        AllPrefabs().lateAnimUpdateList.push_back(_c);
        return;
    }
    const std::vector<Animator*> animators = _c->p_object->FindAll<Animator>();
    const std::vector<SkeletonAnimation*> skeletons = _c->p_object->FindAll<SkeletonAnimation>();
    // Animators are only recorded here, since hiding the object is left to the caller. Skeletons
    // are switched off and remembered by handle, as some may be gone by the time they are shown.
    if (_visibility && _pause) {
        _c->m_animationsRest = true;
        for (Animator* animator : animators)
            _c->p_animators.emplace_back(animator, LastAnimatorStateInfo(*animator));
        for (SkeletonAnimation* skeleton : skeletons) {
            _c->p_skeletalAnimations.emplace_back(skeleton);
            skeleton->SetEnabled(false);
        }
        return;
    }
    // Also reached when an object is shown whose animations were not at rest. Going on sets the
    // speed to 1, whatever it was before the pause.
    const float speed = _pause ? 0.0f : 1.0f;
    for (Animator* animator : animators)
        animator->m_speed = speed;
    for (SkeletonAnimation* skeleton : skeletons)
        skeleton->m_timeScale = speed;
}

void PrefabS::PlayLastAnimState(PrefabC* _c) {
    for (const auto& [handle, state] : _c->p_animators) {
        Animator* animator = handle;
        if (!animator) continue;
        // An animator that isn't initialized is bound anew before its states and parameters are
        // applied.
        if (!animator->IsInitialized()) animator->Rebind();
        state.ApplyLastState(*animator);
    }
    _c->p_animators.clear();
    // From now on hiding the object records its animations afresh.
    _c->m_animationsRest = false;
}

void PrefabS::Update() {
    std::vector<Handle<PrefabC>>& list = AllPrefabs().lateAnimUpdateList;
    std::erase_if(list, [](const Handle<PrefabC>& component) { return !component; });
    // The tick runs only while something waits: the first call takes it from 1 to 0 and returns,
    // the second to -1 and goes on. The list shares one tick, so a component that joins in between
    // is taken up with the others.
    if (list.empty() || --AllPrefabs().lateUpdateTick >= 0) return;
    AllPrefabs().lateUpdateTick = 1;
    // The list is emptied before the walk, so components may be added to it meanwhile and wait for
    // a later round.
    for (PrefabC* component : std::exchange(list, {}))
        Guarded("taking up animations", [&] { PlayLastAnimState(component); });
}

// --- Colours and materials

void PrefabS::SetVertexColors(const PrefabC* _c, Color _color) {
    SetVertexColors(_c->p_mesh, _color);
}

void PrefabS::SetVertexColors(const SceneObject* _object, Color _color) {
    // Colours the object's own mesh, so that others showing the same mesh keep their colours.
    if (MeshRenderer* renderer = _object->Find<MeshRenderer>()) SetVertexColors(renderer->OwnMesh(), _color);
}

void PrefabS::SetVertexColors(Mesh* _mesh, Color _color) {
    if (_mesh) std::fill(_mesh->m_colors.begin(), _mesh->m_colors.end(), _color);
}

void PrefabS::SetVertexColorsGradient(const PrefabC* _c, Color _color1, Color _color2, bool _vertical) {
    SetVertexColorsGradient(_c->p_mesh, _color1, _color2, _vertical);
}

void PrefabS::SetVertexColorsGradient(Mesh* _mesh, Color _color1, Color _color2, bool _vertical) {
    if (!_mesh) return;
    for (size_t i = 0; i < _mesh->m_colors.size(); ++i) {
        // Works by the order of a quad's four corners: vertical gives corners 0 and 2 the first
        // colour, otherwise 1 and 2 get it. The rest take the second.
        const bool isFirst = _vertical ? i % 2 == 0 : i == 1 || i == 2;
        _mesh->m_colors[i] = isFirst ? _color1 : _color2;
    }
}

// Reaches only the mesh recorded in each component, not meshes of objects further below it.
void PrefabS::ColorizeByTransformComponent(TransformC* _tc, Color _color, bool _affectChildren,
                                           bool _affectWholeHierarchy) {
    for (const TransformC* tc : TransformS::GetHierarchy(_tc, _affectChildren, _affectWholeHierarchy)) {
        for (const PrefabC* component : HangingOn(tc))
            SetVertexColors(component, _color);
    }
}

// Looks at the object's own renderer alone, although SetShaderColor() colours everything below as
// well. Without a renderer or material the answer is white.
Color PrefabS::GetShaderColor(const PrefabC* _c) {
    Renderer* renderer = _c->p_object->Find<Renderer>();
    Material* material = renderer ? renderer->OwnMaterial() : nullptr;
    return material ? material->MainColor() : kWhite;
}

void PrefabS::SetShaderColor(const PrefabC* _c, Color _color) {
    SetShaderColorToObjectHierarchy(_c->p_object, _color);
}

void PrefabS::SetShaderColorToObjectHierarchy(SceneObject* _object, Color _color) {
    for (Renderer* renderer : _object->FindAll<Renderer>()) {
        // Each renderer's own material is coloured, so objects that share the original don't
        // change with it.
        if (Material* material = renderer->OwnMaterial()) material->SetMainColor(_color);
    }
}

void PrefabS::SetMaterialToObject(SceneObject* _object, Material* _material) {
    if (Renderer* renderer = _object->Find<Renderer>()) renderer->SetSharedMaterial(_material);
}

void PrefabS::SetMaterialToObjectHierarchy(SceneObject* _object, Material* _material) {
    for (Renderer* renderer : _object->FindAll<Renderer>())
        renderer->SetSharedMaterial(_material);
}

Rect PrefabS::GetLargestUVRect(float _textureWidth, float _textureHeight, float _targetWidth,
                               float _targetHeight) {
    // Height to width of the texture, divided by the same of the target. Below 1 the texture is
    // too wide for the target, above 1 too high. No size may be 0.
    const float stretch = _textureHeight / _textureWidth / (_targetHeight / _targetWidth);
    const bool isWider = _textureWidth > _targetWidth, isHigher = _textureHeight > _targetHeight;
    // A texture that is larger on both sides loses what stands out; a smaller one is shown whole.
    const bool fitsHeight = isWider == isHigher ? isHigher != (stretch >= 1) : isWider;
    // The full height is used and the width centred. A 200 x 100 texture on a 100 x 100 target has
    // a stretch of 0.5 and gives x 0.25, width 0.5. For a smaller texture the stretch can exceed
    // 1, and the part then reaches beyond the texture on both sides.
    if (fitsHeight) return {(1 - stretch) * 0.5f, 0, stretch, 1};
    // The full width is used and the height centred: 200 x 400 on 100 x 100 has a stretch of 2 and
    // gives y 0.25, height 0.5.
    return {0, (1 - 1 / stretch) * 0.5f, 1, 1 / stretch};
}

int PrefabS::LiveCount() {
    return AllPrefabs().pool.Count();
}
