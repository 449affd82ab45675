#pragma once

#include <vector>

#include "base/Object.h"
#include "ui/widgets/UICanvas.h"

namespace Corbeline {
class UICTextFitted;
}

namespace Brindlemark {

class BattleState;
class UICAbilityButton;

namespace Data {
class AbilityMetricData;
}

/// What the player can cast in a ranked battle: a row of buttons, and the mana that some cost. Which ones
/// there are depends on the player's group (GameManager::m_abTestGroup) and on how often they have fought
/// with them.
class AbilityManager final : public Object {
  public:
    TYPE_NAME(AbilityManager)
    /// The buttons stand along the screen's lower edge.
    void Construct(BattleState* battle, UIComponent* screen);
    void TweenInAbilityPanel(float delay, float duration);
    /// What is being dragged goes back, and nothing can be cast any more.
    void TweenOutAbilityPanel(float delay, float duration);
    void Destroy();

    /// The fight begins.
    void ActivateButtons();
    int GetPlayerCurrentMana() const { return m_playerCurrentMana; }
    void ChangePlayerMana(int change);
    /// For later screens: mana for players who touch something often enough.
    void IncManaTouches();
    /// In this battle.
    int UsedMana() const;
    void ResetAllSharedCooldowns();
    /// While one is dragged, the others can't be touched.
    void SetTouchesOfOthers(const UICAbilityButton* dragged, bool enabled);

    bool m_isActive = false;
    Ref<BattleState> m_battleState;
    std::vector<Ref<UICAbilityButton>> m_abilityButtons;
    /// How often each was used.
    std::vector<Ref<Data::AbilityMetricData>> m_abilityMetricData;

  private:
    void CreateAbilityButtons();
    void CreateManaDisplay(UIComponent* lastCell);
    void Unlink() override;

    int m_playerCurrentMana = 0, m_manaAtStart = 0, m_manaTouches = 0;
    Ref<UICanvas> m_abilityPanel;
    Ref<Corbeline::UICTextFitted> m_manaText;
};

}  // namespace Brindlemark
