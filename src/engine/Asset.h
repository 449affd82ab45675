#pragma once

#include <string>
#include <string_view>

#include "base/Object.h"

namespace Engine {

/// Shared data that scenes are made of: textures, meshes, materials, fonts, templates ... Held by Ref.
class Asset : public Object {
  public:
    const std::string& Name() const { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }

    /// Empties the asset at once; whoever still shows it shows nothing. IsRetired() is true from then on.
    void Destroy() {
        if (IsRetired()) return;
        Clear();
        Retire();
    }

  protected:
    explicit Asset(std::string name = {}) : m_name(std::move(name)) {}
    Asset(const Asset&) = default;
    Asset& operator=(const Asset&) = default;

    /// Lets go of pixels, vertices, memory of the graphics device ...
    virtual void Clear() {}

  private:
    std::string m_name;
};

/// The asset when it can still be shown, else none.
template <class T>
T* Alive(const Ref<T>& asset) {
    return asset && !asset->IsRetired() ? asset.Get() : nullptr;
}

}  // namespace Engine
