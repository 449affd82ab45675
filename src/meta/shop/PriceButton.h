#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// Buys something: shows what it costs, in red when the player has too little.
///
///     Add<UIPriceButton>(this, {.width = 0.5 * ParentWidth, .height = 0.3 * OwnWidth},
///                        150, "gems", canAfford, "ACTION_BUY");
class UIPriceButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIPriceButton)
    /// The currency "ad" is paid by watching one. The data go along with the state's action.
    void Construct(UIComponent* parent, int price, const std::string& currency, bool canAfford,
                   const char* stateAction, const Any& data = {});
    /// The same with a price that is a text already.
    void Construct(UIComponent* parent, const std::string& price, bool canAfford, const char* stateAction,
                   const Any& data = {});

    /// Another one, of the same kind.
    void SetPrice(const std::string& price, bool canAfford);
    /// Says above the price what it is for.
    void AddCaption(const std::string& text);
    /// Grey, and says that the answer is awaited.
    void ShowThatItWaits();

  private:
    Handle<UICanvas> m_label, m_caption;
};

}  // namespace Brindlemark
