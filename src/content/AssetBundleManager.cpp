/*
 * Finds bundles through their manifests, opens them on demand and closes them when they have had
 * no references for a while. Initialize makes the registry, and LoadAssetBundles fills two tables,
 * by asset and by bundle name, that point to the same records. A request opens the bundle and
 * counts a reference; giving back the last one puts the record on the remove list, which Update
 * counts down once per call. A new reference takes it off again. After Close the record stays,
 * ready for the next opening.
 */
#include "content/AssetBundleManager.h"

#include <deque>

#include "base/Text.h"
#include "content/Downloads.h"
#include "data/DataObject.h"
#include "data/FileVersions.h"
#include "engine/Bundle.h"
#include "engine/Files.h"
#include "framework/Debug.h"

namespace Files = Engine::Files;

namespace Corbeline {

namespace {

constexpr char kBundleEnding[] = ".bundle_android";
constexpr std::string_view kManifestEnding = ".manifest";

// At 60 frames per second: 10 and 60 seconds.
constexpr int kBundleDelay = 600, kAssetDelay = 3600;

struct AssetBundleData {
    std::string bundlePath;
    Ref<Engine::Bundle> bundle;  ///< while it is open
    bool disableUnloading = false;
    int refCount = 0;
    int removeTicks = 0;
    // The name GetResources was last asked for; while it is empty, Close tells no listener.
    std::string loadName;
};

struct BundleRegistry {
    // A deque, since the tables and the remove list point into it: adding at its end leaves those
    // pointers valid, where a vector might move its elements.
    std::deque<AssetBundleData> bundles;
    OrderedMap<std::string, AssetBundleData*> byAsset, byName;
    std::vector<AssetBundleData*> removeList;
};
std::unique_ptr<BundleRegistry> g_bundles;

AssetBundleData* Find(const OrderedMap<std::string, AssetBundleData*>& table, std::string_view name) {
    AssetBundleData* const* found = table.Find(name);
    return found ? *found : nullptr;
}

/// The bundle of a manifest, or the bundle itself.
std::string WithoutEnding(const std::string& file) {
    return file.substr(0, file.size() - (file.ends_with(kManifestEnding) ? kManifestEnding.size() : 0));
}

std::string BundleFolder() {
    return DataFilePath("Downloads/AssetBundles/");
}

/// Answers whether the bundle has a manifest.
bool AddToLookupTable(const std::string& path) {
    const std::string_view file = Files::NameOf(path);
    const std::string name(file.substr(0, file.find('.')));
    const std::string manifestPath = path + std::string(kManifestEnding);
    const std::optional<Bytes> manifest =
        Files::Exists(manifestPath) ? Files::Read(manifestPath) : std::nullopt;
    if (!manifest) return false;
    AssetBundleData* bundle = &g_bundles->bundles.emplace_back();
    bundle->bundlePath = path;
    for (const std::string& line : Split(AsText(*manifest), '\n')) {
        // Keeps lines such as "- Assets/Units/bear.png", which is stored as "bear.png", and passes
        // over the heading "Assets:".
        const bool isAsset = line.find("Assets") != line.npos && line.find("Assets:") == line.npos;
        if (isAsset) g_bundles->byAsset.Set(std::string(Files::NameOf(Trim(line))), bundle);
    }
    g_bundles->byName.Set(name, bundle);
    return true;
}

// --- References

bool Open(AssetBundleData* bundle) {
    if (!bundle->bundle) bundle->bundle = Engine::Bundle::Open(bundle->bundlePath);
    return bundle->bundle;
}

void Reference(AssetBundleData* bundle) {
    std::erase(g_bundles->removeList, bundle);
    ++bundle->refCount;
}

void TryToAddRemoveList(AssetBundleData* bundle, int ticks) {
    const bool isWaiting = std::ranges::count(g_bundles->removeList, bundle) > 0;
    // A bundle that waits already keeps its old countdown, so a second release doesn't put the
    // closing off.
    if (!bundle->bundle || bundle->refCount > 0 || bundle->disableUnloading || isWaiting) return;
    bundle->removeTicks = ticks;
    g_bundles->removeList.push_back(bundle);
}

void Release(AssetBundleData* bundle, int ticks) {
    if (!bundle) return;
    // Close sets the count to zero whoever has references, so theirs may still come back
    // afterwards. Below zero, the next reference would be lost in the count.
    bundle->refCount = std::max(bundle->refCount - 1, 0);
    TryToAddRemoveList(bundle, ticks);
}

void Close(AssetBundleData* bundle) {
    const std::string name = bundle->loadName;
    // Listeners are called while the bundle is still open, and before the record changes.
    if (bundle->bundle && !name.empty()) AssetBundleManager::m_assetbundleUnloadedEvent(name);
    std::erase(g_bundles->removeList, bundle);
    bundle->refCount = 0;
    // The record reads as closed before the bundle is destroyed, while the local reference keeps
    // it alive for that call.
    const Ref<Engine::Bundle> open = std::exchange(bundle->bundle, nullptr);
    if (open) open->Destroy();
}

}  // namespace

void AssetBundleManager::Initialize() {
    g_bundles = std::make_unique<BundleRegistry>();
}

void AssetBundleManager::Shutdown() {
    m_assetbundleUnloadedEvent.Clear();
    g_bundles.reset();
}

void AssetBundleManager::LoadAssetBundles() {
    if (!g_bundles->byName.IsEmpty()) return;
    // Must come before the folder is listed, so that the copies are found there.
    const std::vector<std::string> notCopied = StreamingAssetManager::CopyShippedBundles();
    const std::string folder = BundleFolder();
    for (const std::string& file : Files::List(folder, true))
        if (file.ends_with(kManifestEnding)) AddToLookupTable(folder + WithoutEnding(file));
    // Where the disk is full, they are read from the game's own folder.
    for (const std::string& file : notCopied)
        AddToLookupTable(WithoutEnding(file));
}

bool AssetBundleManager::ContainsBundle(std::string_view bundle) {
    return g_bundles->byName.Contains(bundle);
}

bool AssetBundleManager::ContainsBundleOfAsset(std::string_view asset) {
    return g_bundles->byAsset.Contains(asset);
}

// --- Assets

std::vector<Ref<Engine::Asset>> AssetBundleManager::GetResources(std::string_view name) {
    AssetBundleData* bundle = Find(g_bundles->byName, name);
    if (name.empty()) {
        Debug::LogImportantLiveError("NULL BUNDLE NAME WHEN GETTING RESOURCES");
    } else if (!bundle) {
        Debug::LogImportantLiveError("BUNDLE NOT FOUND IN ASSET BUNDLES: " + std::string(name));
    }
    // The reference is counted after the opening worked, so a failure leaves nothing to give back.
    if (!bundle || !Open(bundle)) return {};
    bundle->loadName = name;
    Reference(bundle);
    return bundle->bundle->LoadAll();
}

/// A bundle may have been downloaded after the others were looked through. Then it is called like its asset.
static AssetBundleData* FindBundleOf(std::string_view asset) {
    if (AssetBundleData* known = Find(g_bundles->byAsset, asset)) return known;
    // "Bear.png" leads to "bear.bundle_android". The asset is looked up again afterwards, since
    // the new manifest need not list it.
    const std::string name = ToLower(asset.substr(0, asset.find('.')));
    if (!FileVersions::FileExists(name + kBundleEnding)) return nullptr;
    AddToLookupTable(BundleFolder() + name + kBundleEnding);
    return Find(g_bundles->byAsset, asset);
}

Engine::Asset* AssetBundleManager::GetAsset(std::string_view asset) {
    if (asset.empty()) Debug::LogImportantLiveError("NULL RESOURCE NAME WHEN GETTING RESOURCES");
    AssetBundleData* bundle = FindBundleOf(asset);
    if (!bundle) Debug::LogImportantLiveError("Asset not found in asset bundles: " + std::string(asset));
    if (!bundle || !Open(bundle)) return nullptr;
    Reference(bundle);
    return bundle->bundle->Load(asset);
}

// --- References

void AssetBundleManager::AddBundleRef(std::string_view name) {
    AssetBundleData* bundle = Find(g_bundles->byName, name);
    if (bundle && bundle->bundle) Reference(bundle);
}

void AssetBundleManager::AddBundleRefForResource(std::string_view asset) {
    AssetBundleData* bundle = Find(g_bundles->byAsset, asset);
    if (bundle && bundle->bundle) Reference(bundle);
}

void AssetBundleManager::RemoveBundleRef(std::string_view bundle) {
    // What the last frame frees comes after Shutdown().
    if (g_bundles) Release(Find(g_bundles->byName, bundle), kBundleDelay);
}

void AssetBundleManager::RemoveBundleRefForResource(std::string_view asset) {
    if (g_bundles) Release(Find(g_bundles->byAsset, asset), kAssetDelay);
}

void AssetBundleManager::SetBundlesDisableUnloadingFlag(std::string_view asset, bool disableUnloading) {
    AssetBundleData* bundle = Find(g_bundles->byAsset, asset);
    if (!bundle) return;
    bundle->disableUnloading = disableUnloading;
    // Setting the flag ends a countdown under way; clearing it starts one of 3600 frames if the
    // bundle is open and has no references.
    if (disableUnloading) std::erase(g_bundles->removeList, bundle);
    TryToAddRemoveList(bundle, kAssetDelay);
}

void AssetBundleManager::SetResourceBundleTickerToZero(std::string_view asset) {
    // Update takes one off before it compares, so 0 becomes -1 and the bundle closes. One that
    // isn't waiting is unaffected, as its ticks are set when it joins the list.
    if (AssetBundleData* bundle = Find(g_bundles->byAsset, asset)) bundle->removeTicks = 0;
}

// --- Closing

void AssetBundleManager::Update() {
    std::vector<AssetBundleData*>& waiting = g_bundles->removeList;
    // Backwards, since Close erases the entry at i and those behind it move up. A count of 600
    // reaches 0 in the 600th call.
    for (size_t i = waiting.size(); i-- > 0;) {  // listeners may take others off the list
        if (i < waiting.size() && --waiting[i]->removeTicks <= 0) Close(waiting[i]);
    }
}

void AssetBundleManager::UnloadAllUnusedBundles() {
    while (!g_bundles->removeList.empty())
        Close(g_bundles->removeList.front());
}

void AssetBundleManager::UnloadAllBundles() {
    // This goes over closed records too, where Close tells nobody, and it disregards the flag
    // against unloading.
    for (size_t i = 0; i < g_bundles->bundles.size(); ++i)
        Close(&g_bundles->bundles[i]);
}

void AssetBundleManager::UnloadBundle(std::string_view name) {
    AssetBundleData* bundle = Find(g_bundles->byName, name);
    if (!bundle) return;
    // An empty name silences Close, now or later when others still have references, until
    // GetResources sets it again.
    bundle->loadName.clear();
    if (--bundle->refCount <= 0) Close(bundle);
}

}  // namespace Corbeline
