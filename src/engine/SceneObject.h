#pragma once

#include <concepts>
#include <string>
#include <vector>

#include "base/Delegate.h"
#include "base/Maths.h"
#include "base/Object.h"

namespace Engine {

class Component;
class Camera;

/// A thing in the scene: a place, a parent, children and components. The scene keeps it until it is
/// destroyed; everybody else holds a Handle, which then reads as none.
class SceneObject final : public Object {
  public:
    TYPE_NAME(SceneObject)

    /// A new active object at the origin, without parent, on layer 0.
    static SceneObject* Create(std::string name = {});

    /// A deep copy with all children and components, under the original's parent, named "... (Clone)".
    /// References between the copied parts lead to the copies.
    SceneObject* Copy() const;

    /// Destroys the object with its children after the frame's updates and before drawing.
    void Destroy();
    void DestroyNow();

    const std::string& Name() const { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }

    /// The object's own switch. Components of an object work only while it and all its parents are active.
    bool IsActive() const { return m_active; }
    bool IsActiveInScene() const { return m_activeInScene; }
    void SetActive(bool active);

    /// 0 to 63; cameras choose what they draw by a mask of layers. Children keep theirs.
    int Layer() const { return m_layer; }
    void SetLayer(int layer) { m_layer = layer; }
    void SetLayerOfAll(int layer);

    /// Marks objects that never move; and those that survive a change of the scene.
    bool m_static = false;
    bool m_survivesSceneChange = false;

    // --- Place. World values are right at once after any change.
    Vector3 LocalPosition() const { return m_localPosition; }
    Quaternion LocalRotation() const { return m_localRotation; }
    Vector3 LocalScale() const { return m_localScale; }
    Vector3 LocalEuler() const { return ToEuler(m_localRotation); }
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    void SetLocalEuler(Vector3 degrees) { SetLocalRotation(FromEuler(degrees)); }
    void SetLocalScale(Vector3 scale);

    Vector3 Position() const { return Vector3(ToWorld()[3]); }
    Quaternion Rotation() const;
    Vector3 Euler() const { return ToEuler(Rotation()); }
    /// The product of all scales up to the root.
    Vector3 WorldScale() const;
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void SetEuler(Vector3 degrees) { SetRotation(FromEuler(degrees)); }

    /// Turns by Euler angles about the object's own axes.
    void Rotate(Vector3 degrees) { SetLocalRotation(m_localRotation * FromEuler(degrees)); }
    void LookAt(Vector3 target, Vector3 up = {0, 1, 0}) {
        SetRotation(LookRotation(target - Position(), up));
    }

    const Matrix4& ToWorld() const;
    Vector3 PointToWorld(Vector3 local) const { return Vector3(ToWorld() * Vector4(local, 1)); }
    Vector3 PointToLocal(Vector3 world) const;
    Vector3 Forward() const { return Rotation() * Vector3(0, 0, 1); }
    Vector3 Up() const { return Rotation() * Vector3(0, 1, 0); }
    Vector3 Right() const { return Rotation() * Vector3(1, 0, 0); }

    // --- Hierarchy.
    SceneObject* Parent() const { return m_parent; }
    /// Hangs the object under another one, or under none. With keepPlace it stays where it is in the world,
    /// else it keeps its local values.
    void SetParent(SceneObject* parent, bool keepPlace = true);
    void DetachChildren();
    int ChildCount() const { return static_cast<int>(m_children.size()); }
    SceneObject* Child(int index) const { return m_children.at(static_cast<size_t>(index)); }
    /// The first direct child of that name, or a path of names: "Arm/Hand".
    SceneObject* FindChild(std::string_view path) const;
    SceneObject* Root();

    // --- Components.
    template <std::derived_from<Component> T>
    T* Add() {
        T* component = New<T>();
        Attach(component);
        return component;
    }
    const std::vector<Ref<Component>>& Components() const { return m_components; }

    /// The object's first component of that class or a derived one.
    template <class T>
    T* Find() const {
        for (const Ref<Component>& component : m_components) {
            if (T* found = dynamic_cast<T*>(component.Get())) return found;
        }
        return nullptr;
    }
    /// The first one on the object or below it, depth first.
    template <class T>
    T* FindInHierarchy(bool withInactive = true) const {
        if (!withInactive && !m_activeInScene) return nullptr;
        if (T* found = Find<T>()) return found;
        for (const Ref<SceneObject>& child : m_children) {
            if (T* found = child->FindInHierarchy<T>(withInactive)) return found;
        }
        return nullptr;
    }
    /// All on the object and below it, depth first; the object's own come first.
    template <class T>
    std::vector<T*> FindAll(bool withInactive = true) const {
        std::vector<T*> all;
        Collect(all, withInactive);
        return all;
    }
    /// The first one on the object or on its nearest parent that has one.
    template <class T>
    T* FindInParents() const {
        for (const SceneObject* object = this; object; object = object->Parent()) {
            if (T* found = object->Find<T>()) return found;
        }
        return nullptr;
    }

    /// Rises with each object made; equal depths are drawn in this order.
    uint64_t CreationOrder() const { return m_creationOrder; }

    /// Changes whenever the object's place in the world does.
    uint32_t PlaceVersion() const { return m_placeVersion; }

  private:
    friend class Scene;
    friend class Component;
    SceneObject() = default;

    template <class T>
    void Collect(std::vector<T*>& all, bool withInactive) const {
        if (!withInactive && !m_activeInScene) return;
        for (const Ref<Component>& component : m_components) {
            if (T* found = dynamic_cast<T*>(component.Get())) all.push_back(found);
        }
        for (const Ref<SceneObject>& child : m_children)
            child->Collect(all, withInactive);
    }
    void Attach(Component* component);
    void MarkMoved();
    void UpdateActivity();

    std::string m_name;
    SceneObject* m_parent = nullptr;  // the parent holds this object and clears the link when it goes
    std::vector<Ref<SceneObject>> m_children;
    std::vector<Ref<Component>> m_components;
    Vector3 m_localPosition{0};
    Quaternion m_localRotation = kNoRotation;
    Vector3 m_localScale{1};
    mutable Matrix4 m_toWorld{1};
    mutable bool m_moved = false;
    bool m_active = true;
    bool m_activeInScene = true;
    int m_layer = 0;
    uint32_t m_placeVersion = 0;
    uint64_t m_creationOrder = 0;
};

/// What an object can do. Subclasses replace the steps they need.
class Component : public Object {
  public:
    /// The object it is on; none once it was destroyed.
    SceneObject* Owner() const { return m_owner; }

    bool IsEnabled() const { return m_enabled; }
    void SetEnabled(bool enabled);
    /// Enabled, on an object that is active in the scene.
    bool IsWorking() const { return m_working; }

    void Destroy();

    /// Calls back later, unless the component is destroyed before. 0 frames means this frame's end.
    void CallAfterFrames(int frames, Delegate<void()> callback);
    void CallAfterSeconds(float seconds, Delegate<void()> callback);

  protected:
    Component() = default;
    /// Copies the settings, not the place in the scene.
    Component(const Component& other) : Object(other), m_enabled(other.m_enabled) {}

    // --- Steps, in the order in which they come. OnStart runs once, before the first OnUpdate.
    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStart() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    /// Just before a camera draws the object.
    virtual void OnWillDraw(Camera& camera) {}
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}

    /// A copy of the component for a copied object. COMPONENT writes it.
    virtual Component* Clone() const = 0;
    /// Leads references to copied objects and components over to their copies.
    virtual void AfterCopy(const class CopiedParts& parts) {}
    /// Reads the component's fields from an object template.
    virtual void ReadFields(const class TemplateFields& fields) {}

  private:
    friend class SceneObject;
    friend class Scene;
    friend class ObjectTemplate;

    SceneObject* m_owner = nullptr;  // cleared when either goes
    bool m_enabled = true;
    bool m_working = false;
    bool m_started = false;
};

/// States a component's class name and how it is copied.
#define COMPONENT(name)                 \
    TYPE_NAME(name)                     \
    Component* Clone() const override { \
        return New<name>(*this);        \
    }

}  // namespace Engine
