#pragma once

#include "engine/Material.h"
#include "engine/Resources.h"

/// The shipped assets that code refers to, by name.
struct BM_RESOURCE {
    using Row = std::string_view;
    static constexpr Row ui_atlas_Texture2D = "UI/ui_atlas";
    static constexpr Row ui_atlas_TextAsset = "UI/ui_atlas";
    static constexpr Row Grayscale_Material = "UI/SpecialMaterials/Grayscale";
    static constexpr Row ArtifactMiniIconMaterial_Material = "UI/ArtifactMiniIconMaterial";
    static constexpr Row CustomColorAdjust_Material = "UI/SpecialMaterials/CustomColorAdjust";
};

struct RESOURCE_CORBELINE {
    static constexpr std::string_view UIAtlasMaterial_Material = "Corbeline/Materials/UIAtlasMaterial";
};

/// They are loaded when first asked for; one that is missing or damaged is none.
class ResourceManager {
  public:
    static Engine::Texture* GetTexture(std::string_view asset) {
        return Engine::Resources::Load<Engine::Texture>(asset);
    }
    static Engine::Material* GetMaterial(std::string_view asset) {
        return Engine::Resources::Load<Engine::Material>(asset);
    }
    static Engine::TextAsset* GetTextAsset(std::string_view asset) {
        return Engine::Resources::Load<Engine::TextAsset>(asset);
    }
};
