#include "content/ResourceManager.h"

#include <unordered_map>

#include "engine/Font.h"
#include "engine/Material.h"
#include "engine/Resources.h"
#include "engine/Sprite.h"
#include "engine/Template.h"

namespace Resources = Engine::Resources;

static constexpr const AssetInfo* kAssets[] = {
#define ASSET(kind, folder, file, ...) &BM_RESOURCE::file##_##kind,
#include "content/GameAssets.inc"
#undef ASSET
#define ASSET(kind, folder, file, ...) &RESOURCE_FRAMEWORK::file##_##kind,
#include "content/FrameworkAssets.inc"
#undef ASSET
#define ASSET(kind, folder, file, ...) &RESOURCE_CORBELINE::file##_##kind,
#include "content/CorbelineAssets.inc"
#undef ASSET
};

const AssetInfo* ResourceManager::GetAssetInfoByName(std::string_view name) {
    static const std::unordered_map<std::string_view, const AssetInfo*> byName = [] {
        std::unordered_map<std::string_view, const AssetInfo*> assets;
        for (const AssetInfo* asset : kAssets)
            assets.emplace(asset->name, asset);
        return assets;
    }();
    const auto found = byName.find(name);
    if (found != byName.end()) return found->second;
    Resources::Report("Asset", name, "is in no table");
    return nullptr;
}

Engine::Asset* ResourceManager::Load(const AssetInfo* asset) {
    if (!asset) return nullptr;
    switch (asset->kind) {
        case AssetInfo::Kind::Template:
            return Resources::Load<Engine::ObjectTemplate>(asset->path);
        case AssetInfo::Kind::Material:
            return Resources::Load<Engine::Material>(asset->path);
        case AssetInfo::Kind::Shader:
            return Engine::Shader::Find(asset->path);
        case AssetInfo::Kind::Texture2D:
            return Resources::Load<Engine::Texture>(asset->path);
        case AssetInfo::Kind::TextAsset:
            return Resources::Load<Engine::TextAsset>(asset->path);
        case AssetInfo::Kind::FontAsset:
            return Resources::Load<Engine::FontAsset>(asset->path);
        case AssetInfo::Kind::SpriteAtlas:
        case AssetInfo::Kind::SpriteAsset:
            return Resources::Load<Engine::SpriteAtlas>(asset->path);
    }
    return nullptr;
}

std::vector<Engine::Asset*> ResourceManager::LoadGroup(AssetGroup group) {
    std::vector<Engine::Asset*> assets;
    for (const AssetInfo* asset : kAssets) {
        if (asset->group == group) assets.push_back(Load(asset));
    }
    return assets;
}

Engine::Texture* ResourceManager::GetTexture(Key asset) {
    return GetResource<Engine::Texture>(asset);
}

Engine::Shader* ResourceManager::GetShader(Key asset) {
    return GetResource<Engine::Shader>(asset);
}

Engine::Material* ResourceManager::GetMaterial(Key asset) {
    return GetResource<Engine::Material>(asset);
}

Engine::TextAsset* ResourceManager::GetTextAsset(Key asset) {
    return GetResource<Engine::TextAsset>(asset);
}

Engine::FontAsset* ResourceManager::GetFont(Key asset) {
    return GetResource<Engine::FontAsset>(asset);
}

Engine::ObjectTemplate* ResourceManager::GetObjectTemplate(Key asset) {
    return GetResource<Engine::ObjectTemplate>(asset);
}
