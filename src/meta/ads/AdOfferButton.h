#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// Offers something for an ad: "2x" and a coin, for example. While it takes until the next one, shows how
/// long, and can't be touched.
class UIAdOfferButton : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIAdOfferButton)
    /// No more seconds are left when it may be watched.
    void Construct(UIComponent* parent, Delegate<void()> pressed, const std::string& text,
                   const std::string& icon, Delegate<int()> secondsLeft);
    void Step() override;
    void CreateTouchAreas() override;

  private:
    void ShowFace(bool isOffered);

    std::string m_offer, m_icon;
    Dropped<Delegate<int()>> m_secondsLeft{Self()};
    bool m_isOffered = false;
    Handle<UICanvas> m_face;
};

}  // namespace Brindlemark
