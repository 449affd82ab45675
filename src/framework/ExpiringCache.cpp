#include "framework/ExpiringCache.h"

#include "base/Guard.h"
#include "base/OrderedMap.h"

namespace {

using Registry = OrderedMap<std::string, Ref<ICache>>;
std::unique_ptr<Registry> g_registry;

Registry& All() {
    if (!g_registry) ThrowNone("cache manager");
    return *g_registry;
}

}  // namespace

void CacheManager::Initialize() {
    g_registry = std::make_unique<Registry>();
}

void CacheManager::Shutdown() {
    g_registry.reset();
}

void CacheManager::AddCache(const std::string& key, ICache* cache) {
    All().Remove(key);
    All().Set(key, cache);
}

bool CacheManager::RemoveCache(std::string_view key) {
    return All().Remove(key);
}

ICache* CacheManager::GetCache(std::string_view name) {
    const Ref<ICache>* cache = All().Find(name);
    return cache ? cache->Get() : nullptr;
}

void CacheManager::Update() {
    for (int i = 0; i < All().Count(); ++i) {
        const Ref<ICache> cache = All().ItemAt(i).value;
        Guarded("cache", [&] { cache->Update(); });
    }
}
