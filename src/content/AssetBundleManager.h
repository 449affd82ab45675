#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Delegate.h"
#include "engine/Asset.h"

namespace Corbeline {

/// Files that hold many assets each, such as all of a unit's graphics. They lie in Downloads/AssetBundles,
/// each with a text beside it that lists its assets. A bundle is opened when something in it is first asked
/// for, and closed some time after its last reference was given back; its assets are empty from then on.
class AssetBundleManager {
  public:
    static void Initialize();
    static void Shutdown();

    /// Copies the bundles that the game came with to the others, and finds out what all of them hold. Only
    /// the first call does something.
    static void LoadAssetBundles();

    static bool ContainsBundle(std::string_view bundle);
    static bool ContainsBundleOfAsset(std::string_view asset);

    // What is unknown, missing or damaged gives nothing, takes no reference and is reported.

    /// All that the bundle holds. Takes a reference on it.
    static std::vector<Ref<Engine::Asset>> GetResources(std::string_view bundle);
    /// One asset by the name of its file with ending: "bear.png". Takes a reference on its bundle.
    template <class T>
    static T* GetResource(std::string_view asset) {
        return dynamic_cast<T*>(GetAsset(asset));
    }

    /// One more reference on a bundle that is open.
    static void AddBundleRef(std::string_view bundle);
    static void AddBundleRefForResource(std::string_view asset);
    /// Without references the bundle is closed after 600 frames ...
    static void RemoveBundleRef(std::string_view bundle);
    /// ... or, when an asset's reference was given back, after 3600.
    static void RemoveBundleRefForResource(std::string_view asset);
    /// Such a bundle stays open without references.
    static void SetBundlesDisableUnloadingFlag(std::string_view asset, bool disableUnloading);
    /// Closes a bundle that waits for it in the next frame.
    static void SetResourceBundleTickerToZero(std::string_view asset);

    /// Once per frame.
    static void Update();

    /// Without waiting any longer.
    static void UnloadAllUnusedBundles();
    /// Whoever has references.
    static void UnloadAllBundles();
    /// For those who have copied what the bundle holds: gives their reference back and closes the bundle now,
    /// unless others have some. Nobody is told, since the copies stay.
    static void UnloadBundle(std::string_view bundle);

    /// Told the name of a bundle that is about to close, as it was last asked for.
    static inline DelegateList<void(const std::string&)> m_assetbundleUnloadedEvent;

  private:
    static Engine::Asset* GetAsset(std::string_view asset);
};

}  // namespace Corbeline
