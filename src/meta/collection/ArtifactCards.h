#pragma once

#include "meta/widgets/ItemDrag.h"
#include "meta/widgets/PictureLooks.h"
#include "ui/core/ObservableValue.h"

class UIRig;

namespace Brindlemark {

class PlayerInventoryData;
class UICRadialProgressBar;

namespace Artifacts {
class ArtifactInventoryItem;
class ArtifactItemMetaData;
}  // namespace Artifacts

/// An artifact without its frame.
class UIArtifactInventoryItemIcon final : public UICanvas {
  public:
    TYPE_NAME(UIArtifactInventoryItemIcon)
    void Construct(UIComponent* parent, const std::string& artifactId);
    /// In the metal of its rarity.
    void ShowAsSilhouette(std::string_view rarity);

  private:
    Handle<Corbeline::UICBundledFittedTexture> m_icon;
};

/// Tier and level, with a ring that the level fills.
class UIArtifactTierAndLevelBadge final : public Corbeline::UICSpriteFitted {
  public:
    TYPE_NAME(UIArtifactTierAndLevelBadge)
    void Construct(UIComponent* parent, int tier, int level);
    void RefreshTexts(int tier, int level);

    static std::string FrameOf(int tier) { return "artifact_tier_badge_tier_" + std::to_string(tier); }
    /// For what opens with that tier.
    static UICSpriteFitted* AddLocked(UIComponent* parent, const UIPlace& place, int tier, bool withLock);

  private:
    int m_tier = 0;
    Handle<Corbeline::UICTextFitted> m_tierText, m_levelText;
    Handle<UICRadialProgressBar> m_ring;
};

/// How much the player has of what the next level or tier needs, with its picture at the left end.
class UICArtifactProgressBar final : public UICanvas {
  public:
    TYPE_NAME(UICArtifactProgressBar)
    /// The resource is a colour of fragments, or an artifact whose copies are counted.
    void Construct(UIComponent* parent, ObservableValue* value, int maxValue, const std::string& resourceName,
                   bool isSmooth = false);
};

/// An artifact in its frame. It can be dragged to the army's slots when the player has it and the army
/// doesn't carry it. A tap calls "ArtifactItemTapped" with the item.
class UIArtifactInventoryItem final : public DraggableCell {
  public:
    TYPE_NAME(UIArtifactInventoryItem)
    static constexpr const char* ACTION_ITEM_SELECTED = "ArtifactItemTapped";
    /// Cells of a list have the inventory, and show what the artifact needs next.
    void Construct(UIComponent* parent, Artifacts::ArtifactInventoryItem* item, ItemPlaces* places,
                   bool isOwned, PlayerInventoryData* inventory = nullptr);
    void SetEquippedStatus(bool equipped);
    /// After the item has changed. The badge can wait for an animation.
    void RefreshStatus(float seconds = 0);
    /// The player has looked at it.
    void RemoveNewBadge();

    void TierUpTween();
    void LevelUpTween();

    Link<Artifacts::ArtifactInventoryItem> m_item{Self()};

  private:
    void CreateProgressBar();
    void StopTweens();
    void HoldUntil(TweenC* last);
    void RefreshBadge();
    void ShakeAll(float strength, float seconds, float delay = 0);
    TweenC* Scale(UIComponent* part, TweenStyle style, float from, float to, float seconds, float delay);

    Link<PlayerInventoryData> m_inventory{Self()};
    bool m_isOwned = false, m_isEquipped = false;
    int m_shownTier = -1, m_shownLevel = -1, m_shownAmount = -1;
    Handle<Corbeline::UICSpriteFitted> m_background;
    Handle<UIArtifactTierAndLevelBadge> m_badge;
    Handle<UICanvas> m_barPlace;
    Handle<UIComponent> m_equippedMark, m_newBadge;
    std::vector<Handle<TweenC>> m_tweens;
};

/// The light behind one that fills a popup, by its rarity. Track 1 is free for what happens to it.
UIRig* AddArtifactLight(UIComponent* parent, const UIPlace& place, std::string_view rarity);

/// Shakes a picture that rests in the middle of its parent. The strength is in heights of the picture.
TweenC* Shake(UIComponent* picture, float strength, float seconds, float delay = 0);

}  // namespace Brindlemark
