#pragma once

#include "meta/shop/ShopCards.h"
#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {

class UIPriceButton;

/// The base of questions whether to pay: beside the price there is a way out that is as easy to find.
class UIPriceQuestion : public UIFramedPopup {
  public:
    TYPE_NAME(UIPriceQuestion)
    /// Nothing can be touched until the answer comes.
    void ShowThatItWaits();
    /// Instead of what it asked. The player can close it again.
    void ShowThatItFailed();

  protected:
    /// Two answers: the way out, and the price, which the caller adds to the row.
    UIComponent* AddAnswers(double width, double height);
    Handle<UIPriceButton> m_price;

  private:
    Handle<Corbeline::UICButton> m_cancelButton;
    Handle<UICanvas> m_shield;
};

/// Asks whether to buy: shows what is in it and what it costs. Its state gets one of the two actions.
class UIConfirmPurchaseState final : public UIPriceQuestion {
  public:
    TYPE_NAME(UIConfirmPurchaseState)
    static constexpr const char *ACTION_CONFIRM_PURCHASE = "ACTION_CONFIRM_PURCHASE",
                                *ACTION_CANCEL = "ACTION_CANCEL";
    void Construct(State* state, const ShopOffer& offer);

  private:
    void AddGoods(const ShopOffer& offer);
    void AddThing(UIComponent* card, const ShopOffer& offer, size_t index);
    void AddButtons(const ShopOffer& offer);
};

/// On the corner of a chest's contents: leads to all that it can give.
void AddChestPreviewButton(UIComponent* contents, const std::string& chest, int rank);

}  // namespace Brindlemark
