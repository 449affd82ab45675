#pragma once

#include "common/BmState.h"
#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {

class UIUnitCard;
class UnitGroupData;

/// Lets players choose whose fragments they ask their clan for. Units that they have never met are grey.
class FragmentRequestPopup final : public UIFramedPopup {
  public:
    TYPE_NAME(FragmentRequestPopup)
    /// `chosen` gets the unit group, once the popup is closed.
    void Construct(BmState* screen, Delegate<void(const std::string& unitGroup)> chosen);
    void Step() override;

  private:
    void AddCategory(UIComponent* list, int rarity, const std::vector<const UnitGroupData*>& groups);
    UIComponent* AddCard(UIComponent* row, const UnitGroupData* group);
    void Select(UIComponent* slot, UIUnitCard* card, const UnitGroupData* group);

    Dropped<Delegate<void(const std::string&)>> m_chosen{Self()};
    Handle<UIUnitCard> m_selected;
    Handle<Corbeline::UICButton> m_ask;  ///< below the selected card
};

/// Who in the clan has given the player fragments since they last looked.
class FragmentDonorsState final : public BmState {
  public:
    TYPE_NAME(FragmentDonorsState)
    void Enter() override;

  private:
    void AddDonors(UIComponent* panel);
};

}  // namespace Brindlemark
