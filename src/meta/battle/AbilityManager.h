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
    /// Before that: what the player has, which the server knows better.
    void TakeMana(int amount);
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
    Link<BattleState> m_battleState{Self()};
    Dropped<std::vector<Ref<UICAbilityButton>>> m_abilityButtons{Self()};
    /// How often each was used.
    Dropped<std::vector<Ref<Data::AbilityMetricData>>> m_abilityMetricData{Self()};

  private:
    void CreateAbilityButtons();
    void CreateManaDisplay(UIComponent* lastCell);
    void ShowMana();

    int m_playerCurrentMana = 0, m_manaAtStart = 0, m_manaTouches = 0;
    Link<UICanvas> m_abilityPanel{Self()};
    Link<Corbeline::UICTextFitted> m_manaText{Self()};
};

}  // namespace Brindlemark
