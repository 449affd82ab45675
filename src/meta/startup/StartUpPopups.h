#pragma once

#include "ui/widgets/Popups.h"

namespace Brindlemark {

/// Leaves players with an outdated game nothing but the way to the store.
class UIPopupOldClientVersion final : public Corbeline::UINoticePopup {
  public:
    TYPE_NAME(UIPopupOldClientVersion)
    void Construct(State* state, Delegate<void()> proceedAction);
};

/// Warns of a large download.
class ContentDownloadConfirmation final : public Corbeline::UINoticePopup {
  public:
    TYPE_NAME(ContentDownloadConfirmation)
    void Construct(State* state, Delegate<void()> proceedAction);
};

/// Asks players whether data about them may be gathered.
class UITermsAndConditionsPopupStateLess final : public Corbeline::UINoticePopup {
  public:
    TYPE_NAME(UITermsAndConditionsPopupStateLess)
    void Construct(State* state, Delegate<void()> proceedAction);
};

}  // namespace Brindlemark
