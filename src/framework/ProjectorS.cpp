#include "framework/ProjectorS.h"

#include "engine/Projector.h"
#include "framework/CameraS.h"
#include "framework/ComponentPool.h"
#include "framework/TransformS.h"

namespace {

std::unique_ptr<ComponentPool<ProjectorC>> g_components;

ComponentPool<ProjectorC>& AllProjectors() {
    if (!g_components) ThrowNone("projector system");
    return *g_components;
}

}  // namespace

void ProjectorC::Reset() {
    BasicComponent::Reset();
    m_wasVisible = false;
    p_TC = nullptr;
    m_projector = nullptr;
    m_offset = Vector3(0);
}

void ProjectorC::RemoveFromSystem(bool) {
    ProjectorS::RemoveComponent(this);
}

void ProjectorC::OnEntityActivity(const ActivitySwitch& how) {
    if (how.visibility && m_wasVisible) ProjectorS::SetVisibility(this, how.active, false);
}

void ProjectorS::Initialize() {
    g_components = std::make_unique<ComponentPool<ProjectorC>>();
}

void ProjectorS::Shutdown() {
    g_components.reset();
}

ProjectorC* ProjectorS::AddComponent(TransformC* _parentTC, Engine::Material* _mat, uint64_t _ignoreLayers,
                                     Vector3 _offset) {
    Engine::SceneObject* object = Engine::SceneObject::Create(_parentTC->transform->Name() + " shadow");
    object->SetLocalEuler({90, 0, 0});
    object->SetLayer(CameraS::m_mainCamera->Owner()->Layer());
    Engine::Projector* projector = object->Add<Engine::Projector>();
    projector->m_material = _mat;
    projector->m_ignoredLayers = _ignoreLayers;
    projector->m_size = 55;
    projector->m_far = 200;

    ProjectorC* component = AllProjectors().pool.AddItem();
    component->p_TC = _parentTC;
    component->m_projector = projector;
    component->m_offset = _offset;
    component->m_wasVisible = true;
    EntityManager::AddComponentToEntity(_parentTC->p_entity, component);
    return component;
}

void ProjectorS::RemoveComponent(ProjectorC* _c) {
    if (!_c || !_c->p_entity) return;
    if (_c->m_projector) _c->m_projector->Owner()->DestroyNow();
    AllProjectors().Remove(_c);
}

void ProjectorS::SetVisibility(ProjectorC* _c, bool _visible, bool _markVisibility) {
    _c->m_projector->Owner()->SetActive(_visible);
    if (_markVisibility) _c->m_wasVisible = _visible;
}

void ProjectorS::Update() {
    AllProjectors().Pass([](DynamicArray<ProjectorC>& pool) {
        for (int i = 0; i < pool.Count(); ++i) {
            const ProjectorC& component = *pool.At(i);
            const TransformC* tc = component.p_TC;
            if (!tc || !tc->updatedPosition || !component.m_projector) continue;
            component.m_projector->Owner()->SetPosition(tc->transform->Position() + component.m_offset);
        }
    });
}
