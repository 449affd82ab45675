#pragma once

#include "engine/Skeleton.h"
#include "framework/SpriteAnimation.h"

namespace Brindlemark {

using SpriteList = std::vector<Ref<Engine::Sprite>>;

/// What was made of units' bundles, by the name of the unit's asset. An Add replaces what is there; a Get
/// gives none for an unknown name, and its result is good until the next Add.
class UnitGraphics {
  public:
    static void Shutdown() { Tables() = {}; }

    // --- Sprites, and the animations that their names make.
    static void AddSpriteData(const std::string& asset, SpriteList sprites) {
        Tables().sprites.Set(asset, std::move(sprites));
    }
    static const SpriteList* GetSprites(std::string_view asset) { return Tables().sprites.Find(asset); }
    static void ClearSpriteDatas() { Tables().sprites.Clear(); }

    static void AddAnimationData(const std::string& asset, SpriteAnimations animations) {
        Tables().animations.Set(asset, std::move(animations));
    }
    static const SpriteAnimations* GetAnimations(std::string_view asset) {
        return Tables().animations.Find(asset);
    }
    static void ClearAnimationData(std::string_view asset) { Tables().animations.Remove(asset); }
    /// With clearRigAtlases, also the texts of atlases in use.
    static void ClearAnimationDatas(bool clearRigAtlases);

    /// Forgets what was made of a bundle that is gone.
    static void AssetbundleUnloaded(const std::string& bundle);

    // --- Skeletons: their text and that of their atlas as they came, the atlas's text for the texture in
    // use, and what was read from them.
    static void AddRigSkeletonData(const std::string& asset, std::string text) {
        Tables().skeletonTexts.Set(asset, std::move(text));
    }
    static const std::string* GetRigSkeletonData(std::string_view asset) {
        return Tables().skeletonTexts.Find(asset);
    }
    static void AddRigAtlasData(const std::string& asset, std::string text) {
        Tables().atlasTexts.Set(asset, std::move(text));
    }
    static const std::string* GetRigAtlasData(std::string_view asset) {
        return Tables().atlasTexts.Find(asset);
    }
    static void AddRuntimeRigAtlasData(const std::string& asset, std::string text) {
        Tables().runtimeAtlasTexts.Set(asset, std::move(text));
    }
    static const std::string* GetRuntimeRigAtlasData(std::string_view asset) {
        return Tables().runtimeAtlasTexts.Find(asset);
    }
    static void RemoveRuntimeRigAtlasData(std::string_view asset) {
        Tables().runtimeAtlasTexts.Remove(asset);
    }
    static void ClearRigAtlasDatas() { Tables().runtimeAtlasTexts.Clear(); }

    /// With its atlas.
    static void AddRuntimeSkeletonAsset(const std::string& asset, Engine::SkeletonData* skeleton) {
        Tables().skeletons.Set(asset, skeleton);
    }
    static Engine::SkeletonData* GetRuntimeSkeletonAsset(std::string_view asset);

  private:
    struct Registry {
        OrderedMap<std::string, SpriteList> sprites;
        OrderedMap<std::string, SpriteAnimations> animations;
        OrderedMap<std::string, std::string> skeletonTexts, atlasTexts, runtimeAtlasTexts;
        OrderedMap<std::string, Ref<Engine::SkeletonData>> skeletons;
    };
    static Registry& Tables();
};

}  // namespace Brindlemark
