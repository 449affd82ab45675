#pragma once

#include "meta/army/ArmyScreen.h"
#include "ui/widgets/FrameworkComponents.h"

class TweenC;

namespace Brindlemark {

class UISlider;

/// Stands beside what can be sold.
class UISellButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UISellButton)
    static constexpr const char* ACTION_OPEN_SELL_ITEMS_POPUP = "ACTION_OPEN_SELL_ITEMS_POPUP";
    void Construct(UIComponent* parent, bool isEnabled);
};

/// Asks how many of a tome, or how many fragments of a unit group, the player sells, and for how much.
class SellItemsState final : public ArmyDialogState {
  public:
    TYPE_NAME(SellItemsState)
    /// Of the screen beneath.
    static constexpr const char* UPDATE_PARENT_STATE_AFTER_SALE = "UPDATE_PARENT_STATE_AFTER_SALE";
    /// The category is ItemKinds::TOME or ItemKinds::UNIT_FRAGMENT.
    void Construct(const ArmyScreen& above, std::string_view category, const std::string& id);
    void Enter() override;

  private:
    int Owned() const;
    int PriceOf(int amount) const;
    void AddPicture(UIComponent* place);
    void AddSlider(UIComponent* content);
    void AmountChanged();
    void Sell();

    bool m_isTome = false;
    std::string m_id;
    Handle<UISlider> m_slider;
    Handle<Corbeline::UICTextFitted> m_gold;
    Handle<UIComponent> m_picture;
    Handle<TweenC> m_bounce;
};

}  // namespace Brindlemark
