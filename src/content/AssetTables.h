#pragma once

#include <cstdint>
#include <string_view>

/// Assets that are loaded together, ahead of their use.
enum class AssetGroup : uint8_t {
    None,
    Lobby,
    TextSprites  ///< where texts look for pictures that theirs lack
};

/// A shipped asset that code refers to. Its file need not be there.
struct AssetInfo {
    enum class Kind : uint8_t {
        Template,
        Material,
        Shader,
        Texture2D,
        TextAsset,
        FontAsset,
        SpriteAtlas,
        SpriteAsset  ///< pictures that stand between the letters of texts
    };

    std::string_view name;  ///< the file's, "_" and the kind: "Arrow_Template"
    std::string_view path;  ///< below assets/, without ending
    Kind kind;
    AssetGroup group = AssetGroup::None;
};

#define ASSET(kind, folder, file, ...)                                      \
    static constexpr AssetInfo file##_##kind{#file "_" #kind, folder #file, \
                                             AssetInfo::Kind::kind __VA_OPT__(, ) __VA_ARGS__};

/// The game's own.
struct BM_RESOURCE {
#include "content/GameAssets.inc"
};

struct RESOURCE_FRAMEWORK {
#include "content/FrameworkAssets.inc"
};

struct RESOURCE_CORBELINE {
#include "content/CorbelineAssets.inc"
};

#undef ASSET
