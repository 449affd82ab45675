#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/SceneObject.h"

namespace Engine {

class ObjectTemplate;

/// From originals to copies while an object is being copied.
class CopiedParts {
  public:
    /// The copy of a copied part, or the part itself when it lies outside of what is copied.
    template <class T>
    T* Of(T* original) const {
        Object* copy = Find(original);
        return copy ? static_cast<T*>(copy) : original;
    }

  private:
    friend class SceneObject;
    Object* Find(const Object* original) const;

    std::vector<std::pair<const Object*, Object*>> m_copies;  // sorted by the original
};

/// All objects of the running scene and the steps of a frame.
class Scene {
  public:
    /// Steps the working components, each guarded: OnStart, OnUpdate, due callbacks, OnStart of newcomers,
    /// OnLateUpdate. Components that begin to work during a pass join from the next one on.
    static void Update();

    /// Carries out deferred destruction; then changes to a scene that was loaded and may begin.
    static void DestroyMarked();

    /// For a camera that is about to draw: calls OnWillDraw of the working components on its layers.
    static void WillDraw(Camera& camera);

    /// Destroys everything that doesn't survive a scene change.
    static void Clear();

    /// Destroys everything; a test or the program ends with it.
    static void Reset();

    static const std::vector<Ref<SceneObject>>& Roots();
    /// The first object of that name, depth first, whether active or not.
    static SceneObject* Find(std::string_view name);
    static int ObjectCount();

  private:
    friend class Component;
    friend class SceneObject;
    static ObjectList& RootList();
    static void Join(Component* component);
    static void MarkForDestruction(SceneObject* object);
    static void RunStarts();
    static void Start(Component* component);
    static void RunLaterCalls(bool atFrameEnd);
    template <class Call>
    static void ForWorking(std::vector<Ref<Component>>& list, uint8_t step, Call&& call);
};

/// A scene on its way: an object template that takes the place of the present scene once it is loaded.
class SceneLoad final : public Object {
  public:
    TYPE_NAME(SceneLoad)

    /// Loads the template at the path while the present scene goes on, and changes to it when a frame ends.
    /// With holdBack the change waits for Activate().
    static SceneLoad* Begin(std::string path, bool holdBack = false);

    void Activate() { m_heldBack = false; }
    /// The new scene has begun, or there is none at the path.
    bool IsDone() const { return m_done; }

  private:
    friend class Scene;
    void Step();

    std::string m_path;
    Ref<ObjectTemplate> m_template;
    bool m_heldBack = false;
    bool m_done = false;
};

}  // namespace Engine
