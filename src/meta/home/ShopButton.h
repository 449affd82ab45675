#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class LobbyBaseState;
class UILoadingCircle;

/// Leads to the shop, once its catalogue has come, and counts what is new there.
class UIShopButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIShopButton)
    void Construct(UIComponent* parent, LobbyBaseState* lobby);
    void Step() override;

  private:
    Handle<Corbeline::UICSpriteFitted> m_icon;
    Handle<UILoadingCircle> m_loading;
};

}  // namespace Brindlemark
