#pragma once

#include "data/Callbacks.h"
#include "meta/army/ArmyScreen.h"
#include "ui/widgets/FrameworkComponents.h"

class UIRig;

namespace Brindlemark {

class ArtifactInventoryState;
class UIArtifactInventoryItem;
class UIArtifactSecondaryEffectSlot;
class UIOnFieldIndicator;
enum class FtueSteps;

namespace Artifacts {
class ArtifactInventoryItem;
class ArtifactItemMetaData;
}  // namespace Artifacts

/// What opens over the artifacts: it leaves the army's slots and the field in sight. A touch on the field
/// closes it.
class ArtifactDialogState : public ArmyDialogState {
  public:
    void Construct(ArtifactInventoryState* tab, Artifacts::ArtifactInventoryItem* item);
    void Enter() override;
    void Exit() override;

    /// The player's own record, if they have the artifact.
    Link<Artifacts::ArtifactInventoryItem> m_inventoryItem{Self()};

  protected:
    /// With the artifact's name, and what stands below it.
    UIFramedPopup* CreateArtifactPopup(const std::string& subtitle, const FontData& font);
    bool IsOwned() const;
    /// Why something can't be done, over the popup.
    void ShowFloatingText(const std::string& key, const std::vector<Any>& arguments = {}) const;
    /// Finished lessons aren't reported again.
    std::optional<int> Lesson(FtueSteps step) const;
    /// All that depends on the item.
    virtual void ShowItem() = 0;
    /// For what the game shows as done already: when the server refuses, it is taken back.
    Corbeline::RequestCallbacks Answer(Corbeline::HttpCallback taken = {});
    virtual void Refused();

    Link<ArtifactInventoryState> m_tab{Self()};
    Ref<const Artifacts::ArtifactItemMetaData> m_kind;
};

/// One artifact: what it does, what its next level or tier would bring, and the button for that.
class SingleArtifactViewState final : public ArtifactDialogState {
  public:
    TYPE_NAME(SingleArtifactViewState)
    static constexpr const char *ACTION_LEVEL_UP_ARTIFACT = "LevelUpArtifact",
                                *ACTION_OPEN_ATTUNEMENT_MENU = "OpenAttunementMenu",
                                *ACTION_INFO_BUTTON_PRESSED = "InfoButtonPressed";
    /// Coming back from what has opened over it, it is just there.
    void Construct(ArtifactInventoryState* tab, Artifacts::ArtifactInventoryItem* item, bool isBack);
    void Enter() override;

  private:
    void CreateTopPart(UIComponent* content);
    void CreateBottomPart(UIComponent* content);
    void ShowItem() override { ShowItem(0); }
    /// The badge can wait for an animation.
    void ShowItem(float seconds);
    void ShowButton();
    void ShowCopies(bool animate);
    void UpdateEquippedStatus();

    void LevelUpButtonPressed();
    void LevelUp();
    void TierUp();
    void ShowNotOwned() const;
    void ShowInfo();

    Handle<UIArtifactInventoryItem> m_artifactItem;
    std::vector<Handle<UIArtifactSecondaryEffectSlot>> m_secondaryEffectSlots;
    Handle<UIOnFieldIndicator> m_equippedOnArmyIndicator;
    Handle<Corbeline::UICTextFitted> m_artifactAmountText;
    Handle<Corbeline::UICTextbox> m_mainEffectText;
    Handle<Corbeline::UICButton> m_levelUpOrTierUpButton, m_infoButton;
    Handle<UIRig> m_light;
    Handle<TweenC> m_count;
    int m_shownAmount = 0;
    bool m_isShownEquipped = false, m_isBack = false;
};

}  // namespace Brindlemark
