#pragma once

#include "meta/artifacts/SingleArtifactViewState.h"
#include "meta/widgets/ArmyInstructionText.h"

class HttpC;
class UIRig;

namespace Brindlemark {

class UIArtifactSecondaryEffectRow;

namespace Artifacts {
class ArtifactAttunementValues;
}

/// What stands between the player and an attunement.
enum class ArtifactAttuneButtonStatus { CanAttune, CantAfford, TierTooLow, DontHaveArtifact };

/// Chance gives an artifact's lesser effects their strength. The player pays for a roll, and then keeps it or
/// what was there before. Until that is decided the screen stays, also in later visits.
class ArtifactAttuneViewState final : public ArtifactDialogState, public KeepsArmyTextEmpty {
  public:
    TYPE_NAME(ArtifactAttuneViewState)
    static constexpr const char *ACTION_ATTUNE_ARTIFACT = "AttuneArtifact",
                                *ACTION_ACCEPT_ATTUNEMENT = "AcceptAttunement",
                                *ACTION_DECLINE_ATTUNEMENT = "DeclineAttunement";
    void Construct(ArtifactInventoryState* tab, Artifacts::ArtifactInventoryItem* item);
    void Enter() override;

    bool CanClose() override;
    /// Neither is a roll under way, nor does one wait for the player.
    bool IsDecided() const;
    void ShowWaitForAttuneDecisionFloatingText() const;

    static ArtifactAttuneButtonStatus GetAttuneButtonState(const Artifacts::ArtifactInventoryItem& item,
                                                           const PlayerInventoryData& inventory);
    /// From 0 to 4.
    static int CalculateRollLuckyness(const Artifacts::ArtifactAttunementValues& values, int artifactTier);

  protected:
    void Closed() override;

  private:
    void CreateView(UIComponent* content);
    void ShowItem() override;
    /// A chest may have brought what an attunement costs.
    void ShowChanges() override { ShowButtons(); }
    void Refused() override;
    void ShowButtons();
    void ShowWaiting();

    void Attune();
    void Rolled(HttpC* c);
    void Accept();
    void Decline();

    bool m_waitingForAttunementRollFromServer = false;
    Handle<UIComponent> m_frame, m_icon, m_buttonArea, m_waiting;
    Handle<UIRig> m_light;
    Handle<Corbeline::UICButton> m_acceptButton, m_declineButton;
    std::vector<Handle<UIArtifactSecondaryEffectRow>> m_secondaryEffects;
};

}  // namespace Brindlemark
