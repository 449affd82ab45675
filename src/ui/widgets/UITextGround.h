#pragma once

#include <array>

#include "ui/widgets/UICanvas.h"

class UISpriteBase;

namespace Brindlemark {

/// A dark strip that fades out at both ends: bright letters can be read on it, whatever lies below.
class UITextGround final : public UICanvas {
  public:
    TYPE_NAME(UITextGround)
    void Construct(UIComponent* parent);
    void SetAlpha(float alpha);

  private:
    std::array<Handle<UISpriteBase>, 2> m_halves;
};

}  // namespace Brindlemark
