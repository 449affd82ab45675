#include "framework/TransformS.h"

#include "framework/Entity.h"
#include "framework/KeyedPackedArray.h"

namespace {

struct TransformRegistry {
    KeyedPackedArray<TransformC*, Ref<TransformC>> components{200};
    std::vector<Ref<TransformC>> spares;
    /// Of thousands, few move: the pass looks at those alone. All are in the lists above.
    std::vector<TransformC*> changed, moved;
};
std::unique_ptr<TransformRegistry> g_transforms;

TransformRegistry& AllTransforms() {
    if (!g_transforms) ThrowNone("transform system");
    return *g_transforms;
}

constexpr const char* kObjectName = "TransformComponent";

}  // namespace

TransformC::TransformC() : BasicComponent(ComponentType::Transform) {
    transform = Engine::SceneObject::Create(kObjectName);
    transform->m_survivesSceneChange = true;
}

TransformC* TransformC::GetRoot() {
    TransformC* root = this;
    while (TransformC* above = root->parent)
        root = above;
    return root;
}

void TransformC::Reset() {
    BasicComponent::Reset();
    transform->SetActive(false);
    childs.clear();
    parent = nullptr;
    forceRotation = forceScale = false;
    updatedPosition = updatedRotation = updatedScale = false;
    MarkChanged(true, true, true);
    transform->SetLocalScale(Vector3(1));
    transform->SetPosition(Vector3(0));
    transform->SetLocalRotation(kNoRotation);
    transform->SetOpacity(1);
    forcedRotation = kNoRotation;
    forcedScale = Vector3(1);
    level = 0;
}

void TransformC::Unlink() {
    childs.clear();
}

void TransformC::MarkChanged(bool position, bool rotation, bool scale) {
    updatePosition |= position;
    updateRotation |= rotation;
    updateScale |= scale;
    if (std::exchange(m_awaitsPass, true)) return;
    AllTransforms().changed.push_back(this);
}

void TransformC::FollowParent(const TransformC& moved) {
    const bool turns = moved.updatedRotation, grows = moved.updatedScale;
    if (turns && forceRotation && transform) transform->SetRotation(forcedRotation);
    if (grows && forceScale && transform) transform->SetLocalScale(forcedScale);
    MarkChanged(moved.updatedPosition || turns || grows, turns && !forceRotation, grows && !forceScale);
}

void TransformC::RemoveFromSystem(bool) {
    TransformS::RemoveComponent(this);
}

void TransformC::OnEntityActivity(const ActivitySwitch& how) {
    if (!how.visibility || !how.tcChildren) return;
    for (size_t i = 0; i < childs.size(); ++i) {
        Entity* child = childs[i]->p_entity;
        if (child != p_entity) EntityManager::SetActivityOfEntity(child, how);
    }
}

void TransformS::Initialize() {
    g_transforms = std::make_unique<TransformRegistry>();
}

void TransformS::Shutdown() {
    if (!g_transforms) return;
    const auto destroy = [](TransformC* component) {
        if (component->transform) component->transform->DestroyNow();
        component->Unlink();
    };
    for (TransformC* component : AllTransforms().components)
        destroy(component);
    for (TransformC* spare : AllTransforms().spares)
        destroy(spare);
    g_transforms.reset();
}

TransformC* TransformS::AddComponent(Entity* _entity, Vector3 _pos, Vector3 _rot) {
    std::vector<Ref<TransformC>>& spares = AllTransforms().spares;
    Ref<TransformC> component;
    if (spares.empty()) {
        component = New<TransformC>();
    } else {
        component = spares.back();
        spares.pop_back();
        component->BeginUse();
    }
    component->Reset();
    component->transform->SetPosition(_pos);
    component->transform->SetEuler(_rot);
    component->transform->SetActive(true);
    AllTransforms().components.Add(component, component);
    EntityManager::AddComponentToEntity(_entity, component);
    return component;
}

void TransformS::RemoveComponent(TransformC* _c) {
    if (!_c || !_c->transform || !_c->p_entity) return;
    Ref<TransformC> held = _c;
    if (_c->parent) std::erase(_c->parent->childs, held);
    _c->parent = nullptr;
    _c->transform->SetParent(nullptr);
    while (!_c->childs.empty()) {
        Ref<TransformC> child = _c->childs.back();
        child->parent = nullptr;
        child->transform->SetParent(nullptr);
        child->level = 0;
        _c->childs.pop_back();
    }
    _c->transform->DetachChildren();
    _c->transform->SetActive(false);
    _c->transform->SetName(kObjectName);
    _c->transform->SetLayer(1);
    EntityManager::RemoveComponentFromEntity(_c);
    AllTransforms().components.RemoveByKey(_c);
    AllTransforms().spares.push_back(held);
    _c->EndUse();
}

void TransformS::ParentComponent(TransformC* _c, TransformC* _parent) {
    ParentComponent(_c, _parent, _c->transform->Position() - _parent->transform->Position());
}

void TransformS::ParentComponent(TransformC* _c, TransformC* _parent, Vector3 _childLocalPos,
                                 bool _setLocalPos) {
    if (_c->transform->Parent()) UnparentComponent(_c, true);
    _c->transform->SetParent(_parent->transform);
    _parent->childs.push_back(_c);
    _c->MarkChanged(true, true, true);
    _c->parent = _parent;
    UpdateChildHierarchyLevel(_parent);
    if (_setLocalPos) SetPosition(_c, _childLocalPos);
}

void TransformS::ParentComponentWithoutPositionChange(TransformC* _c, TransformC* _parent) {
    ParentComponent(_c, _parent, Vector3(0), false);
}

void TransformS::UnparentComponent(TransformC* _c, bool _affectEngineObject) {
    Ref<TransformC> held = _c;
    if (_c->parent) std::erase(_c->parent->childs, held);
    _c->parent = nullptr;
    if (_affectEngineObject) _c->transform->SetParent(nullptr);
    _c->MarkChanged(true, true, true);
    _c->level = 0;
    UpdateChildHierarchyLevel(_c);
}

void TransformS::UpdateChildHierarchyLevel(TransformC* _parent) {
    for (TransformC* child : _parent->childs) {
        child->level = _parent->level + 1;
        UpdateChildHierarchyLevel(child);
    }
}

TransformC* TransformS::GetRootTransformComponent(TransformC* _tc) {
    return _tc->GetRoot();
}

TransformC* TransformS::GetParentTransformComponent(TransformC* _tc) {
    return _tc->parent ? _tc->parent.Get() : _tc;
}

std::vector<TransformC*> TransformS::GetHierarchy(TransformC* _tc, bool _withChildren, bool _wholeHierarchy) {
    if (_wholeHierarchy) return GetHierarchy(_tc->GetRoot(), true, false);
    std::vector<TransformC*> reached;
    for (size_t i = 0; _withChildren && i < _tc->childs.size(); ++i) {
        const std::vector<TransformC*> below = GetHierarchy(_tc->childs[i], true, false);
        reached.insert(reached.end(), below.begin(), below.end());
    }
    reached.push_back(_tc);
    return reached;
}

void TransformS::SetPosition(TransformC* _c, Vector3 _position) {
    _c->transform->SetLocalPosition(_position);
    _c->MarkChanged(true, false, false);
}

void TransformS::SetGlobalPosition(TransformC* _c, Vector3 _position) {
    _c->transform->SetPosition(_position);
    _c->MarkChanged(true, false, false);
}

namespace {

/// Moves or turns a transform while its children keep their places in the world.
template <class Change>
void WithoutChildren(TransformC* component, Change change) {
    for (TransformC* child : component->childs)
        child->transform->SetParent(nullptr);
    change();
    for (TransformC* child : component->childs)
        child->transform->SetParent(component->transform);
}

}  // namespace

void TransformS::SetGlobalPositionWithoutChildren(TransformC* _c, Vector3 _position) {
    WithoutChildren(_c, [&] { SetGlobalPosition(_c, _position); });
}

void TransformS::SetGlobalRotationWithoutChildren(TransformC* _c, Vector3 _rotation) {
    WithoutChildren(_c, [&] { SetGlobalRotation(_c, _rotation); });
}

void TransformS::Move(TransformC* _c, Vector3 _step) {
    SetPosition(_c, _c->transform->LocalPosition() + _step);
}

void TransformS::GlobalMove(TransformC* _c, Vector3 _step) {
    SetGlobalPosition(_c, _c->transform->Position() + _step);
}

void TransformS::SetRotation(TransformC* _c, Vector3 _rotation) {
    if (_c->forceRotation) {
        _c->forcedRotation = FromEuler(_rotation);
    } else {
        _c->transform->SetLocalEuler(_rotation);
    }
    _c->MarkChanged(false, true, false);
}

void TransformS::SetGlobalRotation(TransformC* _c, Vector3 _rotation) {
    _c->transform->SetEuler(_rotation);
    _c->MarkChanged(false, true, false);
}

Vector3 TransformS::Rotate(TransformC* _c, Vector3 _rotation) {
    _c->MarkChanged(false, true, false);
    if (_c->forceRotation) {
        _c->forcedRotation = FromEuler(ToEuler(_c->forcedRotation) + _rotation);
        return ToEuler(_c->forcedRotation);
    }
    _c->transform->Rotate(_rotation);
    return _c->transform->Euler();
}

void TransformS::LookAt(TransformC* _c, const Engine::SceneObject* _t, Vector3 _worldUp) {
    _c->transform->LookAt(_t->Position(), _worldUp);
    _c->MarkChanged(false, true, false);
}

void TransformS::SetScale(TransformC* _c, Vector3 _scale) {
    if (_c->forceScale) {
        _c->forcedScale = _scale;
    } else {
        _c->transform->SetLocalScale(_scale);
    }
    _c->MarkChanged(false, false, true);
}

void TransformS::Scale(TransformC* _c, Vector3 _scale) {
    SetScale(_c, (_c->forceScale ? _c->forcedScale : _c->transform->LocalScale()) * _scale);
}

void TransformS::SetTransform(TransformC* _c, Vector3 _position, Vector3 _rotation) {
    SetPosition(_c, _position);
    SetRotation(_c, _rotation);
}

void TransformS::SetTransform(TransformC* _c, Vector3 _position, Vector3 _rotation, Vector3 _scale) {
    SetTransform(_c, _position, _rotation);
    SetScale(_c, _scale);
}

void TransformS::SetGlobalTransform(TransformC* _c, Vector3 _position, Vector3 _rotation) {
    SetGlobalPosition(_c, _position);
    SetGlobalRotation(_c, _rotation);
}

void TransformS::Update() {
    std::vector<TransformC*>&changed = AllTransforms().changed, &moved = AllTransforms().moved;
    // What moved in the last pass takes its children along in this one.
    for (const TransformC* parent : moved) {
        for (TransformC* child : parent->childs)
            child->FollowParent(*parent);
    }
    for (TransformC* c : moved)
        c->updatedPosition = c->updatedRotation = c->updatedScale = false;
    for (TransformC* c : changed) {
        c->m_awaitsPass = false;
        if (c->updateRotation && c->forceRotation && c->transform)
            c->transform->SetRotation(c->forcedRotation);
        if (c->updateScale && c->forceScale && c->transform) c->transform->SetLocalScale(c->forcedScale);
        c->updatedPosition = std::exchange(c->updatePosition, false);
        c->updatedRotation = std::exchange(c->updateRotation, false);
        c->updatedScale = std::exchange(c->updateScale, false);
    }
    moved.swap(changed);
    changed.clear();
}

int TransformS::LiveCount() {
    return AllTransforms().components.Count();
}
