#pragma once

#include <concepts>
#include <string_view>
#include <vector>

#include "content/AssetTables.h"

namespace Engine {
class Asset;
class FontAsset;
class Material;
class ObjectTemplate;
class Shader;
class TextAsset;
class Texture;
}  // namespace Engine

/// The shipped assets by their rows in the asset tables:
///
///     Engine::Material* wood = ResourceManager::GetMaterial(RESOURCE_CORBELINE::WoodMaterial_Material);
///     Engine::ObjectTemplate* arrow = ResourceManager::GetObjectTemplate(visual + "_Template");
///
/// They are read when first asked for, and shared: who wants to change one makes a copy. What the tables
/// lack, is missing, damaged or of another kind gives none.
class ResourceManager {
  public:
    /// A row, or its name.
    class Key {
      public:
        Key(const AssetInfo& asset) : m_asset(&asset) {}
        template <std::convertible_to<std::string_view> Text>
        Key(const Text& name) : m_asset(GetAssetInfoByName(name)) {}
        operator const AssetInfo*() const { return m_asset; }

      private:
        const AssetInfo* m_asset;
    };

    static Engine::Texture* GetTexture(Key asset);
    static Engine::Shader* GetShader(Key asset);
    static Engine::Material* GetMaterial(Key asset);
    static Engine::TextAsset* GetTextAsset(Key asset);
    static Engine::FontAsset* GetFont(Key asset);
    static Engine::ObjectTemplate* GetObjectTemplate(Key asset);
    template <class T>
    static T* GetResource(Key asset) {
        return dynamic_cast<T*>(Load(asset));
    }

    /// Loads the group's assets of that class. They stay loaded for as long as somebody holds them.
    template <class T = Engine::Asset>
    static std::vector<T*> GetResourcesByGroup(AssetGroup group) {
        std::vector<T*> found;
        for (Engine::Asset* asset : LoadGroup(group)) {
            if (T* wanted = dynamic_cast<T*>(asset)) found.push_back(wanted);
        }
        return found;
    }

    /// None, with one log line, when no table has the name.
    static const AssetInfo* GetAssetInfoByName(std::string_view name);

  private:
    static Engine::Asset* Load(const AssetInfo* asset);
    static std::vector<Engine::Asset*> LoadGroup(AssetGroup group);
};
