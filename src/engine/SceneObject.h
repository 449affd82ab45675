#pragma once

#include <concepts>
#include <string>
#include <vector>

#include "base/Delegate.h"
#include "base/Maths.h"
#include "base/Object.h"

namespace Engine {

class Camera;
class Component;
class SceneObject;

/// Objects side by side. One that leaves in the middle leaves a gap, which closes when the list is read next:
/// thousands may go in one frame.
class ObjectList {
  public:
    const std::vector<Ref<SceneObject>>& Items() const {
        if (m_hasGaps) CloseGaps();
        return m_items;
    }

  private:
    friend class SceneObject;
    friend class Scene;
    void Add(SceneObject* object);
    void Remove(SceneObject* object);
    void CloseGaps() const;

    mutable std::vector<Ref<SceneObject>> m_items;
    mutable bool m_hasGaps = false;
};

/// A thing in the scene: a place, a parent, children and components. The scene keeps it until it is
/// destroyed; everybody else holds a Handle, which then reads as none.
class SceneObject final : public Object {
  public:
    TYPE_NAME(SceneObject)

    /// A new active object at the origin, without parent, on layer 0.
    static SceneObject* Create(std::string name = {});

    /// A deep copy with all children and components, under the original's parent, named "...(Clone)".
    /// References between the copied parts lead to the copies. It works from the start if the original does.
    SceneObject* Copy() const;

    /// Destroys the object with its children after the frame's updates and before drawing.
    void Destroy();
    /// Destroys it at once. Its components' last steps still find the hierarchy as it was.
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

    /// Fades the object and all below it, whatever their materials are. 1 shows them as they are.
    void SetOpacity(float opacity);
    float Opacity() const { return m_opacity; }
    /// The product of all up to the root.
    float OpacityInScene() const;

    /// Marks objects that never move; and those without parent that survive a change of the scene.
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
    /// The product of all scales up to the root, along the object's own axes.
    Vector3 WorldScale() const;
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void SetEuler(Vector3 degrees) { SetRotation(FromEuler(degrees)); }

    /// Turns by Euler angles about the object's own axes.
    void Rotate(Vector3 degrees) { SetLocalRotation(m_localRotation * FromEuler(degrees)); }
    void LookAt(Vector3 target, Vector3 up = {0, 1, 0}) {
        SetRotation(LookRotation(target - Position(), up));
    }

    const Matrix4& ToWorld() const {
        if (m_checkedAt != s_moves) CheckPlace();
        return m_toWorld;
    }
    Vector3 PointToWorld(Vector3 local) const { return Vector3(ToWorld() * Vector4(local, 1)); }
    Vector3 PointToLocal(Vector3 world) const;
    Vector3 Forward() const { return Rotation() * Vector3(0, 0, 1); }
    Vector3 Up() const { return Rotation() * Vector3(0, 1, 0); }
    Vector3 Right() const { return Rotation() * Vector3(1, 0, 0); }

    // --- Hierarchy.
    SceneObject* Parent() const { return m_parent; }
    /// Hangs the object under another one, or under none. With keepPlace it stays where it is in the world,
    /// else it keeps its local values. What is below the object can't become its parent, and what is being
    /// destroyed stays where it is.
    void SetParent(SceneObject* parent, bool keepPlace = true);
    void DetachChildren();
    const std::vector<Ref<SceneObject>>& Children() const { return m_children.Items(); }
    int ChildCount() const { return static_cast<int>(Children().size()); }
    SceneObject* Child(int index) const { return Children().at(static_cast<size_t>(index)); }
    /// The first direct child of that name, or a path of names: "Arm/Hand".
    SceneObject* FindChild(std::string_view path) const;
    SceneObject* Root();

    // --- Components.
    template <std::derived_from<Component> T>
    T* Add();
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
        for (const Ref<SceneObject>& child : Children()) {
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
    uint32_t PlaceVersion() const {
        if (m_checkedAt != s_moves) CheckPlace();
        return m_placeVersion;
    }

  private:
    friend class Scene;
    friend class Component;
    friend class ObjectList;
    friend class ObjectTemplate;
    SceneObject();
    ~SceneObject() override;

    template <class T>
    void Collect(std::vector<T*>& all, bool withInactive) const {
        if (!withInactive && !m_activeInScene) return;
        for (const Ref<Component>& component : m_components) {
            if (T* found = dynamic_cast<T*>(component.Get())) all.push_back(found);
        }
        for (const Ref<SceneObject>& child : Children())
            child->Collect(all, withInactive);
    }
    ObjectList& ListOfSiblings() const;
    /// Brings the matrix up to date with the object's own values and all above it.
    void CheckPlace() const;
    Vector3 DirectionToLocal(Vector3 world) const;
    Quaternion RotationToLocal(Quaternion world) const;
    /// The local scale that gives the axes of a world matrix, for the present parent and rotation.
    Vector3 ScaleFrom(const Matrix4& world) const;
    void MarkMoved() {
        m_moved = true;
        ++s_moves;
    }

    void Attach(Component* component);
    void UpdateActivity();
    void SetActiveInScene(bool active, std::vector<Component*>& changed);

    // A copy or an instance of a template is put together first, without any step of its components, and then
    // comes to life under its parent.
    static SceneObject* MakeLifeless(SceneObject* parent);
    SceneObject* CopyLifeless(SceneObject* parent, class CopiedParts& parts) const;
    void ComeToLife(SceneObject* parent);
    void GatherComponents(std::vector<Component*>& all) const;

    void GatherForEnd(std::vector<SceneObject*>& family);
    void Unlink() override;

    // What moves tells nobody below it: thousands move in a frame, each with a dozen objects. Who is asked
    // for its place looks up the tree, once after each change anywhere.
    static inline uint64_t s_moves = 1;

    // The place comes first and side by side, since it is most of what frames read.
    mutable bool m_moved = false;  // since the matrix was computed
    bool m_active = true;
    bool m_activeInScene = true;
    bool m_toBeDestroyed = false;
    bool m_ending = false;
    SceneObject* m_parent = nullptr;  // the parent holds this object and clears the link when it goes
    Vector3 m_localPosition{0};
    Quaternion m_localRotation = kNoRotation;
    Vector3 m_localScale{1};
    mutable uint32_t m_placeVersion = 0, m_parentVersion = 0;
    mutable uint64_t m_checkedAt = 0;
    mutable Matrix4 m_toWorld{1};

    ObjectList m_children;
    std::vector<Ref<Component>> m_components;
    int m_layer = 0;
    float m_opacity = 1;
    uint32_t m_indexInList = 0;
    uint64_t m_creationOrder;
    std::string m_name;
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

    /// Takes it off its object at once.
    void Destroy();

    /// Calls back later, unless the component is destroyed before. 0 frames means this frame's end. Seconds
    /// are scaled ones.
    void CallAfterFrames(int frames, Delegate<void()> callback);
    void CallAfterSeconds(float seconds, Delegate<void()> callback);

    /// A component that is on no object yet, for SceneObject::Add and for tables of component classes.
    template <class T>
    static T* Make() {
        T* component = New<T>();
        component->m_steps = StepsOf<T>();
        return component;
    }

  protected:
    Component() = default;
    /// Copies the settings, not the place in the scene.
    Component(const Component& other) : Object(other), m_enabled(other.m_enabled), m_steps(other.m_steps) {}

    // --- Steps, in the order in which they come; the base's do nothing and need not be called. OnStart runs
    // once, before the first OnUpdate. A class that doesn't replace the steps of a frame costs nothing there.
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

    enum Step : uint8_t { kStart = 1, kUpdate = 2, kLateUpdate = 4, kWillDraw = 8 };

    /// The steps of a frame that T replaces. What can't be named from here was replaced, too.
    template <class T>
    static constexpr uint8_t StepsOf() {
        using Plain = void (Component::*)();
        using Drawing = void (Component::*)(Camera&);
        uint8_t steps = 0;
        if (!requires { requires std::same_as<decltype(&T::OnStart), Plain>; }) steps |= kStart;
        if (!requires { requires std::same_as<decltype(&T::OnUpdate), Plain>; }) steps |= kUpdate;
        if (!requires { requires std::same_as<decltype(&T::OnLateUpdate), Plain>; }) steps |= kLateUpdate;
        if (!requires { requires std::same_as<decltype(&T::OnWillDraw), Drawing>; }) steps |= kWillDraw;
        return steps;
    }

    /// Runs a step; an error in it is logged with the class and the step's name.
    void Run(const char* name, void (Component::*step)());
    /// Brings m_working in line with the switches.
    void UpdateWorking();
    void End();

    SceneObject* m_owner = nullptr;  // cleared when either goes
    bool m_enabled = true;
    bool m_working = false;
    bool m_started = false;
    bool m_ending = false;
    uint8_t m_steps = 0;
    uint8_t m_listed = 0;  // the steps whose lists hold the component
};

template <std::derived_from<Component> T>
T* SceneObject::Add() {
    T* component = Component::Make<T>();
    Attach(component);
    return component;
}

/// States a component's class name and how it is copied.
#define COMPONENT(name)                 \
    TYPE_NAME(name)                     \
    Component* Clone() const override { \
        return New<name>(*this);        \
    }

}  // namespace Engine
