#pragma once

#include "meta/events/EventView.h"

class HttpC;

namespace Brindlemark {

class UICHuntContract;

namespace Data {
class HuntContractDataObject;
class HuntEventDataObject;
class PlayerHuntDataObject;
}  // namespace Data

/// The player's contracts, and below them the way to the next town.
class UIMenuHunt final : public UIEventView {
  public:
    TYPE_NAME(UIMenuHunt)
    void Construct(UIComponent* container, State* state, int playerRank);
    /// The player may have another army now.
    void UpdateContractUIs();
    /// For as long as there is a reason, in place of the divider.
    void TellWhyAutoRollWaits(const char* why);

  private:
    void AddContracts(const Data::HuntEventDataObject& hunt, const Data::PlayerHuntDataObject& progress);
    void AddTown(const Data::HuntEventDataObject& hunt, const Data::PlayerHuntDataObject& progress);
    std::vector<Handle<UICHuntContract>> m_contractUis;
    Handle<UIComponent> m_divider, m_whyAutoRollWaits;
};

/// The hunt in the events tab. It has the list of events fetched anew when a contract has rested.
class MenuEventHuntState final : public EventViewState {
  public:
    TYPE_NAME(MenuEventHuntState)
    void Construct(Lobby* lobby, UIComponent* container);
    void Execute() override;

  private:
    UIEventView* CreateView(UIComponent* container) override;
    void RerollContract(Data::HuntContractDataObject* contract);
    void SkipCooldown(Data::HuntContractDataObject* contract);
    void ContractChanged(HttpC* answer);
    /// The player needs it for the contract.
    void OpenUnit(const std::string& unitGroup);

    Handle<UIMenuHunt> m_huntUI;
    double m_askedAt = 0;
    /// A contract that comes after a rest is no news.
    bool m_awaitsContract = false;
};

}  // namespace Brindlemark
