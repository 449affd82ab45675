/*
 * Keeps the tree of scene objects: their links, places, activity and the life of their components.
 * Lists of siblings hold the Refs, while the links to parent and owner are bare pointers that must
 * be cleared in time. World matrices are computed when asked for, by comparing versions up the
 * tree. A change of activity settles the whole hierarchy before components run their steps, and a
 * copy is complete before its first step. Destruction disables a family's components, then ends
 * them, and retires the objects last.
 */
#include "engine/SceneObject.h"

#include "base/Guard.h"
#include "base/Log.h"
#include "engine/Scene.h"

namespace Engine {

namespace {

uint64_t g_objectsCreated = 0;
int g_faded = 0;  // mostly none is, and then nobody has to look up the tree

/// An axis of scale 0 can't be divided by; what lies below it is placed as if the scale were 1.
Vector3 Divisor(Vector3 scale) {
    return {scale.x == 0 ? 1 : scale.x, scale.y == 0 ? 1 : scale.y, scale.z == 0 ? 1 : scale.z};
}

/// How a rotation looks under a parent of that scale: mirrored axes turn the other way round.
Quaternion Mirrored(Quaternion q, Vector3 scale) {
    const float x = scale.x < 0 ? -1.0f : 1.0f, y = scale.y < 0 ? -1.0f : 1.0f,
                z = scale.z < 0 ? -1.0f : 1.0f;
    // With scale (-1, 1, 1) the turn about x stays and those about y and z reverse. Doing it twice
    // gives the first rotation back, so the same function serves both ways.
    return {q.w, q.x * y * z, q.y * x * z, q.z * x * y};
}

bool IsStretched(Vector3 scale) {
    const Vector3 size = glm::abs(scale);
    return size.x != size.y || size.y != size.z;
}

}  // namespace

// --- ObjectList

void ObjectList::Add(SceneObject* object) {
    // Where nobody asks for the items, as at the root, gaps would pile up for ever.
    if (m_hasGaps && m_items.size() == m_items.capacity()) {
        // Closing gaps walks the whole list, so it waits until the storage is full. The spare room
        // keeps it from being due again after one more object: 7 left of 8 get room for 14.
        CloseGaps();
        m_items.reserve(2 * m_items.size());
    }
    object->m_indexInList = static_cast<uint32_t>(m_items.size());
    m_items.emplace_back(object);
}

void ObjectList::Remove(SceneObject* object) {
    const size_t index = object->m_indexInList;
    // The stored index finds the slot without a search. The comparison turns away an object that
    // isn't in this list, whose index belongs elsewhere or was never set.
    if (index >= m_items.size() || m_items[index].Get() != object) return;
    m_items[index] = nullptr;
    if (index + 1 < m_items.size()) {
        m_hasGaps = true;
        return;
    }
    // Gaps now at the end go too: taking C from [A, gap, C] leaves [A]. The flag may then stay set
    // without a gap, which costs one needless pass.
    while (!m_items.empty() && !m_items.back())
        m_items.pop_back();
    if (m_items.empty()) m_hasGaps = false;
}

void ObjectList::CloseGaps() const {
    std::erase_if(m_items, [](const Ref<SceneObject>& item) { return !item; });
    // Remove relies on these indices, so they must follow whenever items shift.
    for (size_t i = 0; i < m_items.size(); ++i)
        m_items[i]->m_indexInList = static_cast<uint32_t>(i);
    m_hasGaps = false;
}

// --- Life

SceneObject::SceneObject() : m_creationOrder(++g_objectsCreated) {}

SceneObject::~SceneObject() {
    SceneObject::Unlink();
}

SceneObject* SceneObject::Create(std::string name) {
    SceneObject* object = new SceneObject;
    object->m_name = std::move(name);
    Scene::RootList().Add(object);
    return object;
}

void SceneObject::Destroy() {
    if (m_toBeDestroyed || m_ending) return;
    m_toBeDestroyed = true;
    Scene::MarkForDestruction(this);
}

void SceneObject::DestroyNow() {
    if (m_ending) return;
    std::vector<SceneObject*> family;
    // Marks the whole family as ending and inactive before any step runs. If 3 objects end and a
    // last step hangs a fourth below them, the first round covers 0 to 2 and the next just 3; the
    // loop ends when a round finds nobody new.
    GatherForEnd(family);
    // The components' last steps may hang new things under those that go; these go as well.
    for (size_t first = 0; first < family.size();) {
        const size_t end = family.size();
        for (size_t i = first; i < end; ++i) {
            // By index, since a step may add components. None drops out meanwhile:
            // Component::Destroy leaves the list alone while its owner is ending. All are disabled
            // before the first OnDestroyed.
            for (size_t c = 0; c < family[i]->m_components.size(); ++c)
                family[i]->m_components[c]->UpdateWorking();
        }
        for (size_t i = first; i < end; ++i) {
            for (size_t c = 0; c < family[i]->m_components.size(); ++c)
                family[i]->m_components[c]->End();
        }
        for (size_t i = first; i < end; ++i) {
            for (const Ref<SceneObject>& child : family[i]->Children())
                child->GatherForEnd(family);
        }
        first = end;
    }
    ListOfSiblings().Remove(this);
    m_parent = nullptr;
    for (SceneObject* object : family)
        object->Retire();
}

void SceneObject::GatherForEnd(std::vector<SceneObject*>& family) {
    if (m_ending) return;
    m_ending = true;
    m_activeInScene = false;
    family.push_back(this);
    for (const Ref<SceneObject>& child : Children())
        child->GatherForEnd(family);
}

void SceneObject::Unlink() {
    for (const Ref<SceneObject>& child : m_children.m_items) {
        if (child) child->m_parent = nullptr;
    }
    for (const Ref<Component>& component : m_components)
        component->m_owner = nullptr;
    // Takes a faded object out of g_faded, which would otherwise stay above 0 for ever.
    SetOpacity(1);
    m_children.m_items.clear();
    m_components.clear();
}

// --- Copies and instances

SceneObject* SceneObject::MakeLifeless(SceneObject* parent) {
    SceneObject* object = new SceneObject;
    // Differs from a new object's default, so that UpdateActivity in ComeToLife sees a change and
    // sets the components working.
    object->m_activeInScene = false;
    object->m_moved = true;
    object->m_parent = parent;
    if (parent) {
        parent->m_children.Add(object);
    } else {
        ObjectLifetime::ListAsUnheld(object);  // freed if it never comes to life
    }
    return object;
}

void SceneObject::ComeToLife(SceneObject* parent) {
    m_parent = parent;
    ListOfSiblings().Add(this);
    MarkMoved();
    std::vector<Component*> components;
    GatherComponents(components);
    for (Component* component : components) {
        // An OnCreated before this one may have destroyed the component, which clears its owner.
        if (component->m_owner) component->Run("OnCreated", &Component::OnCreated);
    }
    UpdateActivity();
}

void SceneObject::GatherComponents(std::vector<Component*>& all) const {
    all.insert(all.end(), m_components.begin(), m_components.end());
    for (const Ref<SceneObject>& child : Children())
        child->GatherComponents(all);
}

SceneObject* SceneObject::Copy() const {
    CopiedParts parts;
    SceneObject* copy = CopyLifeless(nullptr, parts);
    copy->m_name += "(Clone)";
    // CopiedParts::Find searches by halves and needs this order. AfterCopy comes only now, when
    // all copies exist, since a reference may lead to a part copied later; ComeToLife follows when
    // the references are right.
    std::sort(parts.m_copies.begin(), parts.m_copies.end());
    std::vector<Component*> components;
    copy->GatherComponents(components);
    for (Component* component : components)
        component->AfterCopy(parts);
    copy->ComeToLife(m_parent);
    return copy;
}

SceneObject* SceneObject::CopyLifeless(SceneObject* parent, CopiedParts& parts) const {
    SceneObject* copy = MakeLifeless(parent);
    parts.m_copies.emplace_back(this, copy);
    copy->m_name = m_name;
    copy->m_active = m_active;
    copy->m_layer = m_layer;
    // Not a plain assignment, since g_faded has to count the copy as well.
    copy->SetOpacity(m_opacity);
    copy->m_static = m_static;
    copy->m_survivesSceneChange = m_survivesSceneChange;
    copy->m_localPosition = m_localPosition;
    copy->m_localRotation = m_localRotation;
    copy->m_localScale = m_localScale;
    for (const Ref<Component>& original : m_components) {
        Component* component = original->Clone();
        parts.m_copies.emplace_back(original.Get(), component);
        component->m_owner = copy;
        copy->m_components.emplace_back(component);
    }
    for (const Ref<SceneObject>& child : Children())
        child->CopyLifeless(copy, parts);
    return copy;
}

Object* CopiedParts::Find(const Object* original) const {
    // A null second half sorts before any copy, so the search lands on the pair of this original
    // if there is one. A null original isn't in the table and comes back from Of as null.
    const auto found =
        std::lower_bound(m_copies.begin(), m_copies.end(), std::pair(original, (Object*)nullptr));
    return found != m_copies.end() && found->first == original ? found->second : nullptr;
}

// --- Activity, layer and opacity

void SceneObject::SetOpacity(float opacity) {
    // Counts only crossings of 1: from 1 to 0.5 adds one, from 0.5 to 0.2 nothing, and back to 1
    // takes one off.
    g_faded += (opacity != 1) - (m_opacity != 1);
    m_opacity = opacity;
}

float SceneObject::OpacityInScene() const {
    float opacity = 1;
    for (const SceneObject* object = g_faded ? this : nullptr; object; object = object->m_parent)
        opacity *= object->m_opacity;
    return opacity;
}

void SceneObject::SetActive(bool active) {
    m_active = active;
    UpdateActivity();
}

void SceneObject::UpdateActivity() {
    const bool active = m_active && !m_ending && (!m_parent || m_parent->m_activeInScene);
    if (active == m_activeInScene) return;
    // First the whole hierarchy changes, then the steps run: they may change anything.
    std::vector<Component*> changed;
    SetActiveInScene(active, changed);
    // Each component compares with the state of this moment, so one whose object was switched back
    // by an earlier step does nothing.
    for (Component* component : changed)
        component->UpdateWorking();
}

void SceneObject::SetActiveInScene(bool active, std::vector<Component*>& changed) {
    if (active == m_activeInScene) return;
    m_activeInScene = active;
    changed.insert(changed.end(), m_components.begin(), m_components.end());
    // A child switched off itself stays inactive, and everything below it is left as it is.
    for (const Ref<SceneObject>& child : Children())
        child->SetActiveInScene(active && child->m_active && !child->m_ending, changed);
}

void SceneObject::SetLayerOfAll(int layer) {
    m_layer = layer;
    for (const Ref<SceneObject>& child : Children())
        child->SetLayerOfAll(layer);
}

// --- Place

void SceneObject::SetLocalPosition(Vector3 position) {
    m_localPosition = position;
    MarkMoved();
}

void SceneObject::SetLocalRotation(Quaternion rotation) {
    // Kept at length 1, because the ways back to local values use the conjugate as the inverse.
    m_localRotation = glm::normalize(rotation);
    MarkMoved();
}

void SceneObject::SetLocalScale(Vector3 scale) {
    m_localScale = scale;
    MarkMoved();
}

void SceneObject::SetPosition(Vector3 position) {
    SetLocalPosition(m_parent ? m_parent->PointToLocal(position) : position);
}

void SceneObject::SetRotation(Quaternion rotation) {
    SetLocalRotation(m_parent ? m_parent->RotationToLocal(rotation) : rotation);
}

Quaternion SceneObject::Rotation() const {
    Quaternion rotation = m_localRotation;
    // Built from local rotations, since the matrix has the scales mixed in.
    for (const SceneObject* parent = m_parent; parent; parent = parent->m_parent)
        rotation = parent->m_localRotation * Mirrored(rotation, parent->m_localScale);
    return rotation;
}

Vector3 SceneObject::WorldScale() const {
    Vector3 scale = m_localScale;
    bool turned = m_localRotation != kNoRotation;
    for (const SceneObject* parent = m_parent; parent; parent = parent->m_parent) {
        // The axes of what is turned under a stretched parent mix, and only the matrix tells their lengths.
        if (turned && IsStretched(parent->m_localScale)) {
            // Turning the matrix back leaves each axis's length on the diagonal. An object turned
            // 90 degrees about z under a parent of scale (3, 1, 1) gets (1, 3, 1), where the plain
            // product would say (3, 1, 1).
            const glm::mat3 along = glm::mat3_cast(glm::conjugate(Rotation())) * glm::mat3(ToWorld());
            return {along[0][0], along[1][1], along[2][2]};
        }
        scale *= parent->m_localScale;
        turned |= parent->m_localRotation != kNoRotation;
    }
    return scale;
}

Vector3 SceneObject::PointToLocal(Vector3 world) const {
    // The recursion undoes the topmost parent first. For an object at x = 10 with scale 2, world x
    // = 14 becomes (14 - 10) / 2 = 2.
    const Vector3 point = (m_parent ? m_parent->PointToLocal(world) : world) - m_localPosition;
    return glm::conjugate(m_localRotation) * point / Divisor(m_localScale);
}

Vector3 SceneObject::DirectionToLocal(Vector3 world) const {
    const Vector3 direction = m_parent ? m_parent->DirectionToLocal(world) : world;
    return glm::conjugate(m_localRotation) * direction / Divisor(m_localScale);
}

Quaternion SceneObject::RotationToLocal(Quaternion world) const {
    const Quaternion rotation = m_parent ? m_parent->RotationToLocal(world) : world;
    // Undoes one step of Rotation(): first the turn, then the mirroring.
    return Mirrored(glm::conjugate(m_localRotation) * rotation, m_localScale);
}

Vector3 SceneObject::ScaleFrom(const Matrix4& world) const {
    Vector3 scale;
    for (int axis = 0; axis < 3; ++axis) {
        const Vector3 side = Vector3(world[axis]);
        const Vector3 local = m_parent ? m_parent->DirectionToLocal(side) : side;
        // Takes just the part along the axis, so any slant that a scale can't express is lost. The
        // sign stays, and with it mirroring.
        scale[axis] = (glm::conjugate(m_localRotation) * local)[axis];
    }
    return scale;
}

void SceneObject::CheckPlace() const {
    // Asking for the version brings the parent up to date first, and so on up to the root; its
    // matrix can then be read directly below. If the version is the one last used and the object
    // itself hasn't moved, the old matrix holds. A new parent may happen to have the same version,
    // which is why SetParent marks the object as moved.
    const uint32_t parentVersion = m_parent ? m_parent->PlaceVersion() : 0;
    m_checkedAt = s_moves;
    if (!m_moved && parentVersion == m_parentVersion) return;
    const glm::mat3 rotation = glm::mat3_cast(m_localRotation);
    const Matrix4 local(Vector4(rotation[0] * m_localScale.x, 0), Vector4(rotation[1] * m_localScale.y, 0),
                        Vector4(rotation[2] * m_localScale.z, 0), Vector4(m_localPosition, 1));
    m_toWorld = m_parent ? m_parent->m_toWorld * local : local;
    m_moved = false;
    m_parentVersion = parentVersion;
    ++m_placeVersion;
}

// --- Hierarchy

ObjectList& SceneObject::ListOfSiblings() const {
    return m_parent ? m_parent->m_children : Scene::RootList();
}

void SceneObject::SetParent(SceneObject* parent, bool keepPlace) {
    if (parent && parent->IsRetired()) parent = nullptr;
    if (parent == m_parent || m_ending) return;
    for (const SceneObject* above = parent; above; above = above->m_parent) {
        if (above != this) continue;
        LogError("object \"" + m_name + "\" can't hang under itself");
        return;
    }
    // Read before the links change, since both depend on the old parent.
    const Matrix4 place = ToWorld();
    const Quaternion rotation = Rotation();
    // The list's Ref may be the last one, and Remove drops it before Add makes another.
    const Ref<SceneObject> held = this;
    ListOfSiblings().Remove(this);
    m_parent = parent;
    ListOfSiblings().Add(this);
    if (keepPlace) {
        const Vector3 position = Vector3(place[3]);
        m_localPosition = parent ? parent->PointToLocal(position) : position;
        m_localRotation = glm::normalize(parent ? parent->RotationToLocal(rotation) : rotation);
        // Must follow the rotation, which ScaleFrom reads together with the new parent.
        m_localScale = ScaleFrom(place);
    }
    MarkMoved();
    UpdateActivity();
}

void SceneObject::DetachChildren() {
    const std::vector<Ref<SceneObject>> children = Children();
    for (const Ref<SceneObject>& child : children) {
        // SetParent runs component steps, which may have moved a later child elsewhere by now.
        if (child->m_parent == this) child->SetParent(nullptr);
    }
}

SceneObject* SceneObject::FindChild(std::string_view path) const {
    const size_t slash = path.find('/');
    const std::string_view name = path.substr(0, slash);
    // "Arm/Hand" looks for "Hand" below each child named "Arm" in turn, so a first "Arm" without
    // it doesn't end the search.
    for (const Ref<SceneObject>& child : Children()) {
        if (child->m_name != name) continue;
        if (slash == std::string_view::npos) return child;
        if (SceneObject* found = child->FindChild(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

SceneObject* SceneObject::Root() {
    SceneObject* root = this;
    while (root->m_parent)
        root = root->m_parent;
    return root;
}

// --- Components

void SceneObject::Attach(Component* component) {
    component->m_owner = this;
    m_components.emplace_back(component);
    component->Run("OnCreated", &Component::OnCreated);
    // Does nothing if OnCreated destroyed the component, as it then has no owner.
    component->UpdateWorking();
}

void Component::SetEnabled(bool enabled) {
    m_enabled = enabled;
    UpdateWorking();
}

void Component::UpdateWorking() {
    const bool working = m_enabled && m_owner && m_owner->m_activeInScene && !m_ending;
    if (working == m_working) return;
    // Set before the steps, so that a switch made within one compares with the new state.
    m_working = working;
    if (!working) return Run("OnDisabled", &Component::OnDisabled);
    if (m_steps) Scene::Join(this);
    Run("OnEnabled", &Component::OnEnabled);
}

void Component::Destroy() {
    if (!m_owner || m_ending) return;
    SceneObject* owner = m_owner;
    End();
    // An object that is being destroyed itself goes through its list just now.
    if (owner->m_ending) return;
    std::erase_if(owner->m_components, [this](const Ref<Component>& other) { return other.Get() == this; });
}

void Component::End() {
    if (m_ending) return;
    // Makes UpdateWorking see the component as stopped, so OnDisabled comes before OnDestroyed if
    // it was working. Both still find the owner, which is cleared after them.
    m_ending = true;
    UpdateWorking();
    Run("OnDestroyed", &Component::OnDestroyed);
    m_owner = nullptr;
    Retire();
}

void Component::Run(const char* name, void (Component::*step)()) {
    // The pointer names the base's method, but the call through it is virtual and reaches the
    // subclass's step.
    Guarded(this, name, [&] { (this->*step)(); });
}

}  // namespace Engine
