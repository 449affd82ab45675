#pragma once

#include "app/BmState.h"

class UIComponent;

namespace Brindlemark {

class MenuState;
class UISagaMenu;
class UITabIsLocked;

/// The tab of the saga: its camp, with the chapter that the player is in.
class MenuSagaState final : public BmState {
  public:
    TYPE_NAME(MenuSagaState)
    /// The player comes back from the world map.
    static constexpr const char* ACTION_WORLD_MAP_LEFT = "ACTION_WORLD_MAP_LEFT";
    void Construct(MenuState* menu, UIComponent* container);
    void Enter() override;
    void Execute() override;
    void Exit() override;
    /// Offers have to wait until the player has seen how far they have come.
    bool IsShowingNews() const;

  private:
    void ShowChapter();
    void Unlink() override;

    Ref<MenuState> m_menuState;
    Handle<UIComponent> m_parentContainer;
    Handle<UISagaMenu> m_sagaMenu;
    Handle<UITabIsLocked> m_lockedUI;
    bool m_hasOpenedMap = false;
    double m_newsEnd = 0;
};

}  // namespace Brindlemark
