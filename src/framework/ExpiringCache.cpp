#include "framework/ExpiringCache.h"

#include "base/Guard.h"
#include "base/OrderedMap.h"

namespace {

using CacheRegistry = OrderedMap<std::string, Ref<ICache>>;
std::unique_ptr<CacheRegistry> g_caches;

CacheRegistry& AllCaches() {
    if (!g_caches) ThrowNone("cache manager");
    return *g_caches;
}

}  // namespace

void CacheManager::Initialize() {
    g_caches = std::make_unique<CacheRegistry>();
}

void CacheManager::Shutdown() {
    g_caches.reset();
}

void CacheManager::AddCache(const std::string& key, ICache* cache) {
    AllCaches().Remove(key);
    AllCaches().Set(key, cache);
}

bool CacheManager::RemoveCache(std::string_view key) {
    return AllCaches().Remove(key);
}

ICache* CacheManager::GetCache(std::string_view name) {
    const Ref<ICache>* cache = AllCaches().Find(name);
    return cache ? cache->Get() : nullptr;
}

void CacheManager::Update() {
    for (int i = 0; i < AllCaches().Count(); ++i) {
        const Ref<ICache> cache = AllCaches().ItemAt(i).value;
        Guarded("cache", [&] { cache->Update(); });
    }
}
