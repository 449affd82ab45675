#pragma once

#include "common/BmState.h"
#include "ui/widgets/Covers.h"

namespace Brindlemark {

class HideableUIElement;
class Lobby;
class UIWorldMapHolder;

/// The map of all regions of the saga. Players who have reached a new one see how it opens first, and what
/// it brings.
class WorldMapState final : public BmState {
  public:
    TYPE_NAME(WorldMapState)
    static constexpr const char* ACTION_ENTER = "ACTION_ENTER_WORLD_MAP_STATE";
    void Construct(Lobby* lobby, BmState* screen);
    void Enter() override;
    void Exit() override;

  private:
    void Celebrate();
    void Close();

    Link<Lobby> m_lobby{Self()};
    Handle<class UIWorldMap> m_worldMapUI;
    bool m_isClosing = false;
};

/// Its view: the map within a frame, and the way back.
class UIWorldMap final : public UIWholeScreen {
  public:
    TYPE_NAME(UIWorldMap)
    /// When the player's region is new, see UIWorldMapHolder, there is no way back until ShowExit().
    void Construct(WorldMapState* state, Delegate<void()> exit, Delegate<void()> enteredNewRegion);
    void ShowExit();

    Handle<UIWorldMapHolder> m_worldMap;

  private:
    void AddFrame(UIComponent* front);
    void AddExitButton(UIComponent* front, Delegate<void()> exit);

    Link<HideableUIElement> m_exitButton{Self()};
    Dropped<std::vector<Ref<HideableUIElement>>> m_boards{Self()};
};

}  // namespace Brindlemark
