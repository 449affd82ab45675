#pragma once

#include "data/Saga.h"
#include "meta/widgets/LobbyScreen.h"

namespace Brindlemark {

class UISagaMenu;

/// The screen of the saga: its camp, with the chapter that the player is in.
class MenuSagaState final : public LobbyScreen {
  public:
    TYPE_NAME(MenuSagaState)
    /// The player comes back from the world map.
    static constexpr const char* ACTION_WORLD_MAP_LEFT = "ACTION_WORLD_MAP_LEFT";
    void Construct(Lobby* lobby, UIComponent* container);
    void Enter() override;
    void Execute() override;
    void Exit() override;
    void StateDataUpdated() override;
    bool IsShowingNews() const override;
    /// By itself: it lies over this screen now, or will in a moment.
    bool HasOpenedMap() const { return m_hasOpenedMap; }

  private:
    void ShowChapter();

    Handle<UISagaMenu> m_sagaMenu;
    SagaPosition m_shown;
    bool m_hasOpenedMap = false;
    double m_newsEnd = 0;
};

}  // namespace Brindlemark
