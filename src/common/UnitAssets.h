#pragma once

#include "base/Delegate.h"
#include "common/UnitGraphics.h"

namespace Brindlemark {

/// Turns the bundles of units' skins into graphics, once for each. A skin is a set of sprites, or one of the
/// skins of a skeleton: then its name is the skeleton's, "-" and more. GameManager inherits this.
class UnitAssets {
  public:
    using BundleContent = std::vector<Ref<Engine::Asset>>;

    struct Skin {
        /// Under which UnitGraphics has it.
        std::string realAssetName;
        /// None when there is no such bundle.
        Ref<Engine::Texture> texture;
        bool isRig = false;
        /// The caller has a reference on the bundle and gives it back.
        bool isBundleReferenced = false;
    };
    static Skin ParseSkinAsset(const std::string& assetName);
    /// Of a skeleton that the interface shows, in its full size on all devices.
    static Skin ParseUIRigSkinAsset(const std::string& assetName);
    /// The skeleton's sprites were copied to another texture: makes the skeleton use it.
    static void ParseRigData(const std::string& assetName, const SpriteList& sprites);

    /// The text of an atlas whose regions are these sprites, with the clear borders that the old text tells.
    static std::string ParseNewRigAtlasAsset(std::string_view baseText, const SpriteList& sprites);
    /// Makes animations of sprites named like "archer-walk_12", which is frame 12 of "Walk". False when there
    /// are fewer than three sprites, or animations already.
    static bool CreateSpriteAnimation(const std::string& assetName);
    /// An atlas's animations, made on first use; none when it has none.
    static const SpriteAnimations* FindAnimations(const std::string& assetName);

    // --- For the layer above, which has the bundles.

    static inline Delegate<bool(std::string_view bundle)> s_containsBundle;
    /// Gives all that a bundle holds, and a reference on it; nothing and none for an unknown one.
    static inline Delegate<BundleContent(std::string_view bundle)> s_getBundleContent;
    static inline Delegate<void(std::string_view bundle)> s_addBundleReference;
    /// Where a battle's sprites are copied to; they don't need their bundles any more.
    static inline Ref<Engine::Texture> s_packedTexture;

  private:
    static Engine::Texture* ReadSprites(const std::string& name, const BundleContent& content);
    static Engine::Texture* ReadRig(const std::string& name, const BundleContent& content);
    /// Writes the atlas's text anew when that was forgotten; answers whether it did.
    static bool RefreshRigAtlas(const std::string& name, const SpriteList& sprites);
};

}  // namespace Brindlemark
