#pragma once

#include "ui/widgets/Lists.h"

namespace Brindlemark {

/// Tells what a battle is fought for while its opponent comes: the event's portrait, its name, and a line
/// below it. Each pops up after the other, and goes with a number of the countdown.
class UIBattleEntryCard final : public UIVerticalList {
  public:
    TYPE_NAME(UIBattleEntryCard)
    struct Content {
        std::string portrait;  ///< by its name in the bundles
        std::string title, titleColor;
        std::string subtitle;
    };
    void Construct(UIComponent* hud, const Content& content);

    /// The countdown has begun. The card destroys itself.
    void Leave();

  private:
    std::vector<Handle<UIComponent>> m_rows;
};

}  // namespace Brindlemark
