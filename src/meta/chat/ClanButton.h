#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class BmState;
class UICNotificationSingle;

/// Opens the clans from a lobby. It has the banner of the player's clan, counts what is new, and glows on
/// days on which the player can ask for mythic fragments.
class UIClanButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIClanButton)
    void Construct(UIComponent* parent, BmState* lobby);
    void Step() override;

  private:
    struct Look {
        std::string banner;
        int news = 0;
        bool isMythic = false;
        bool operator==(const Look&) const = default;
    };
    Look CurrentLook() const;
    void Wear(const Look& look);

    Link<BmState> m_lobby{Self()};
    Handle<UICanvas> m_face;
    Look m_look;
};

}  // namespace Brindlemark
