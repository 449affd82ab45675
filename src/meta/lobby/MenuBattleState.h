#pragma once

#include "app/BmState.h"

class UIComponent;

namespace Brindlemark {

class MenuState;

/// The tab for ranked battles: the camp. A flick of its field begins one; a hand shows how to players who
/// haven't fought yet, and to those who tap the tab again.
class MenuBattleState final : public BmState {
  public:
    TYPE_NAME(MenuBattleState)
    void Construct(MenuState* menu, UIComponent* container);
    void Enter() override;
    void Exit() override;

  private:
    void ShowFlick();
    void Unlink() override;
    Ref<MenuState> m_menuState;
    Handle<UIComponent> m_parentContainer, m_hand;
};

}  // namespace Brindlemark
