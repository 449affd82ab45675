#pragma once

#include "ui/widgets/UISprite.h"

namespace Brindlemark {

/// The era's picture behind what a battle has brought, cut to the screen's form.
class UIEraBanner final : public UICanvas {
  public:
    TYPE_NAME(UIEraBanner)
    void Construct(UIComponent* parent, const std::string& picture);
    /// Once it has its place: it lights up, and two edges slide out from behind it.
    void Open();
    /// From the start, for screens that are laid out afterwards.
    void StandOpen();

  private:
    Link<UISpriteBase> m_picture{Self()};
    Link<UICanvas> m_topEdge{Self()}, m_bottomEdge{Self()};
};

/// The era's name on its plate, which is seven times as wide as high. Without a name there is none.
void AddEraName(UIComponent* area);

}  // namespace Brindlemark
