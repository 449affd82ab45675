#pragma once

#include "net/FailureManager.h"

namespace Brindlemark {

/// Shows players what is wrong between the game and its server.
class FailureHandler final : public Corbeline::FailureHandler {
  public:
    TYPE_NAME(FailureHandler)
    void ContactSupport() override;

  protected:
    Corbeline::FailurePopup* Show(Corbeline::FailurePopup::Kind kind, const Corbeline::FailureText& text,
                                  Corbeline::RetryAction buttonAction) override;
};

}  // namespace Brindlemark
