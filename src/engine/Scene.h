#pragma once

#include <map>
#include <vector>

#include "engine/SceneObject.h"

namespace Engine {

/// From originals to copies while an object is being copied.
class CopiedParts {
  public:
    /// The copy of a copied part, or the part itself when it lies outside of what is copied.
    template <class T>
    T* Of(T* original) const {
        const auto found = m_copies.find(original);
        return found == m_copies.end() ? original : static_cast<T*>(found->second);
    }

  private:
    friend class SceneObject;
    std::map<const Object*, Object*> m_copies;
};

/// All objects of the running scene and the steps of a frame.
class Scene {
  public:
    /// Starts and updates the working components, each guarded: OnStart, OnUpdate, due callbacks, then
    /// OnLateUpdate.
    static void Update();

    /// Carries out deferred destruction.
    static void DestroyMarked();

    /// Destroys everything that doesn't survive a scene change.
    static void Clear();

    /// Destroys everything; a test or the program ends with it.
    static void Reset();

    static const std::vector<Ref<SceneObject>>& Roots();
    static SceneObject* Find(std::string_view name);
    static int ObjectCount();
};

}  // namespace Engine
