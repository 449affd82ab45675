#pragma once

#include "meta/widgets/LobbyScreen.h"

namespace Brindlemark {

/// The screen for raids of clans, which aren't there yet. Its camp can be seen already.
class EventMenuSubState final : public LobbyScreen {
  public:
    TYPE_NAME(EventMenuSubState)
    void Enter() override;
};

}  // namespace Brindlemark
