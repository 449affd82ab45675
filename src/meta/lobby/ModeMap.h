#pragma once

#include "meta/player/ModeLocks.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

/// The player's world with a place for each kind of battles, over the whole screen. Lobbies without tabs
/// choose there. A tap on a place calls the state's action with the mode; the back key and the exit call
/// "Back".
class UIGameModeSelection final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIGameModeSelection)
    static constexpr const char *ACTION_EVENT_BUTTON_PRESSED = "ACTION_EVENT_BUTTON_PRESSED",
                                /// For an event that doesn't run now.
        *ACTION_EVENT_TEMP_BUTTON_PRESSED = "ACTION_EVENT_TEMP_BUTTON_PRESSED";
    void Construct(State* state, const Data::PlayerData& player);

  private:
    void AddSlot(const ModeRow& mode, const Data::PlayerData& player);

    Handle<UIComponent> m_world;
};

}  // namespace Brindlemark
