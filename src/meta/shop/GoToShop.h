#pragma once

#include "common/BmState.h"

namespace Brindlemark {

class UIFramedPopup;

/// Says what the player lacks, and leads to the part of the shop that sells it.
class GoToShopPopupState final : public State {
  public:
    TYPE_NAME(GoToShopPopupState)
    static constexpr const char* ACTION_GO_TO_SHOP = "ACTION_GO_TO_SHOP";
    /// `otherWay` says what the player can do without it; "" for nothing.
    void Construct(std::string missingResourceName, bool screenCenterPopup, std::string otherWay = "");
    void Enter() override;
    void Exit() override;

    /// Other names are those of blocks already.
    static std::string GetShopBlockNameForResourceName(std::string_view resourceName);

  private:
    void GotoShop();

    Handle<UIFramedPopup> m_popup;
    std::string m_missingResourceName, m_otherWay;
    bool m_screenCenterPopup = false;
};

/// Whether the player has enough. If not, the way to the shop opens over the screen:
///
///     if (!CanPay(this, price, "gems")) return;
bool CanPay(BmState* screen, int price, std::string_view currency, bool inTheMiddle = false,
            const std::string& otherWay = "");
void GoToShop(State* screen, const std::string& missingResource, bool inTheMiddle = false,
              const std::string& otherWay = "");

/// Leads to where the shop sells that resource.
void GoToShopFor(std::string_view resource);

}  // namespace Brindlemark
