#pragma once

#include "data/Events.h"
#include "ui/core/ObservableValue.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class BrindlemarkLevel;
class UICUnitProgressBar;

/// The army has somebody who can do what it asks for.
bool IsArmyValidForHuntContract(const BrindlemarkLevel& army, const Data::HuntContractDataObject& contract);

/// What a contract asks for, in words.
std::string CreateDescription(const Data::HuntContractDataObject& contract);

/// The unit that has to do it, on a target.
UIComponent* AddHuntTarget(UIComponent* parent, const UIPlace& place,
                           const Data::HuntContractDataObject& contract);

/// The bounty that something brings on the way to the next town, as a number with its coin.
UICanvas* AddBounty(UIComponent* parent, const UIPlace& place, int amount);

/// How far a contract or the way to a town is.
UICUnitProgressBar* AddHuntBar(UIComponent* parent, const UIPlace& place, ObservableValue* progress,
                               int needed);

/// A contract: what is to be done, how far it is and what it brings. A new one takes a while to come. Its
/// buttons call the state's actions with the contract.
class UICHuntContract final : public UICanvas {
  public:
    TYPE_NAME(UICHuntContract)
    static constexpr const char *ACTION_OPEN_UNIT_GROUP_MENU = "ACTION_OPEN_UNIT_GROUP_MENU",
                                *ACTION_REROLL_CONTRACT = "ACTION_REROLL_CONTRACT",
                                *ACTION_SKIP_CONTRACT_COOLDOWN = "ACTION_SKIP_CONTRACT_COOLDOWN";

    void Construct(UIComponent* parent, Data::HuntContractDataObject* contract, bool huntCompleted,
                   bool showButtons);

    /// Whether the army can fight for it may have changed.
    void UpdateBattleButton();
    /// Lets the bar fill, after so many seconds.
    void IncreaseProgress(int amount, float delay);
    /// The contract is fulfilled.
    void CreateRewardClaimEffect(float delay);
    /// It came since the player last looked.
    void CreateNotificationEffect();
    void Step() override;

  private:
    void ShowOngoing();
    void ShowCooldown();
    void ShowWaiting();
    void ShowText(const std::string& key);
    void AddReward();
    void UpdatePrice();

    Link<Data::HuntContractDataObject> m_contract{Self()};
    bool m_showButtons = false;
    int m_shownPrice = -1;
    Link<ObservableValue> m_progress{Self()};
    Handle<Corbeline::UICButton> m_startHuntButton, m_skipButton;
};

}  // namespace Brindlemark
