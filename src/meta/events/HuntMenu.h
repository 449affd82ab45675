#pragma once

#include "app/BmState.h"
#include "meta/events/EventView.h"

class HttpC;

namespace Brindlemark {

class MenuEventsState;
class UICHuntContract;

namespace Data {
class HuntContractDataObject;
}

/// The player's contracts, and below them the way to the next town.
class UIMenuHunt final : public UIEventView {
  public:
    TYPE_NAME(UIMenuHunt)
    void Construct(UIComponent* container, State* state, int playerRank);
    /// The player may have another army now.
    void UpdateContractUIs();

  private:
    void CreateContent();
    std::vector<Handle<UICHuntContract>> m_contractUis;
};

/// The hunt in the events tab. It shows what the list of events says, and has it fetched anew when a contract
/// has rested.
class MenuEventHuntState final : public BmState {
  public:
    TYPE_NAME(MenuEventHuntState)
    void Construct(MenuEventsState* tab, UIComponent* container);
    void Enter() override;
    void Execute() override;
    void Exit() override;

  private:
    void RegisterActions();
    void Show();
    void RerollContract(Data::HuntContractDataObject* contract);
    void SkipCooldown(Data::HuntContractDataObject* contract);
    void ContractChanged(HttpC* answer);
    /// The player needs it for the contract.
    void OpenUnit(const std::string& unitGroup);
    void Unlink() override;

    Ref<MenuEventsState> m_tab;
    Handle<UIComponent> m_parentContainer;
    Handle<UIMenuHunt> m_huntUI;
    double m_askedAt = 0;
};

}  // namespace Brindlemark
