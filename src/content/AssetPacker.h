#pragma once

#include <span>
#include <string>
#include <vector>

#include "base/Factory.h"
#include "common/UnitAssets.h"
#include "content/RectanglePacker.h"
#include "engine/SceneObject.h"

namespace Brindlemark {

namespace Data {
class LevelMeta;
}

/// A skin's graphics, as UnitGraphics and the bundles know them.
struct PackedAsset {
    std::string m_assetName;
    /// The skin has no bundle of its own: it is one of this skeleton's.
    bool m_isRig = false;
};

/// Copies the sprites of a battle's units into one texture, so that all units together are drawn at once, and
/// closes their bundles. It takes some frames. One army can be shown while the other is still being copied:
/// there is a first batch and a final one. The texture is there on the device alone, and grows when a battle
/// has more kinds of units than any before it.
class AssetPacker final : public Engine::Component {
  public:
    COMPONENT(AssetPacker)

    /// Units in a skin whose graphics the game lacks, since it is older than the server, wear what opponents
    /// usually do.
    static void ReplaceMissingSkins(Data::LevelMeta& army, const std::vector<std::string>& unitNames);

    /// Begins with an empty texture.
    void Reset();
    /// Assets by their names. The final batch ends with this call.
    void AddAssetsToPack(const std::vector<std::string>& assetNames, bool finalAdd);

    Dropped<Delegate<void()>> FirstPackCompleted{Self()};
    /// Called once, when the final batch is done.
    Dropped<Delegate<void()>> CreatePackCompleted{Self()};

    /// For the layer above: shows the units that live already with their copied graphics.
    static inline Delegate<void(const std::vector<PackedAsset>&)> s_reInitUnitGFX;

  private:
    struct Sprites {
        std::string assetName;
        SpriteList sprites;
    };

    void OnUpdate() override;

    void UseTexture(int height);
    /// Copies everything anew. What is shown already changes over at the batch's end.
    void StartOver(int height);
    void PreloadAssets();
    void PackingLogic();
    /// Leaves out those for which there is no room.
    SpriteList Copy(const SpriteList& sprites);
    void FinishBatch();

    Ref<Engine::RenderTexture> m_texture;
    RectanglePacker m_packer{0, 0, 0};
    std::vector<std::string> m_packedAssetNames, m_bundleNames;
    std::vector<PackedAsset> m_firstAssets, m_secondAssets;  ///< wait for their turn
    std::vector<PackedAsset> m_batch, m_done;                ///< that is being copied, and all before it
    bool m_isFirstBatch = false;
    std::vector<Sprites> m_currentSprites;  ///< of the batch, and not copied yet
    bool m_finalAdd = false;
};

/// For object templates.
std::span<const Maker<Engine::Component>> ContentComponents();

}  // namespace Brindlemark
