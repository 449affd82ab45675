#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Delegate.h"
#include "base/Log.h"
#include "engine/Asset.h"

namespace Corbeline {

/// Files that hold many assets each. They are loaded when first asked for, and go some time after the last
/// reference on them.
class AssetBundleManager {
  public:
    static void Initialize() { LogMissing("asset bundles"); }
    static void Shutdown() { m_assetbundleUnloadedEvent.Clear(); }
    /// Finds out which bundles there are.
    static void LoadAssetBundles() {}
    static void UnloadAllBundles() {}
    static void Update() {}

    static bool ContainsBundle(std::string_view name) { return false; }
    /// All that the bundle holds, and one more reference on it; nothing for an unknown name.
    static std::vector<Ref<Engine::Asset>> GetResources(std::string_view name) { return {}; }
    static void AddBundleRef(std::string_view name) {}

    /// Told the bundle's name.
    static inline DelegateList<void(const std::string&)> m_assetbundleUnloadedEvent;
};

}  // namespace Corbeline
