#pragma once

#include "base/Object.h"

namespace Brindlemark {

/// The lobby's edge buttons.
struct LobbyButtons {
    bool showSettings = false;
    bool showRank = false;
    bool showAutospins = false;
    bool showArmyEdit = false;
    bool showClans = false;
    bool showQuests = false;
    bool showMessageCenter = false;
    /// The button for the army leaves the screen instead.
    bool armyEditAsExit = false;
    bool showSeasonPathButton = false;
    bool showWorldMapButton = false;
    bool showWebShopButton = false;
    bool showExitButton = false;
    bool showWheelOfFortuneButton = false;
};

/// Which of them a screen shows: New<ButtonSetup>(LobbyButtons{.showSettings = true, .showClans = true}).
class ButtonSetup final : public Object, public LobbyButtons {
  public:
    TYPE_NAME(ButtonSetup)
    explicit ButtonSetup(const LobbyButtons& buttons) : LobbyButtons(buttons) {}
};

}  // namespace Brindlemark
