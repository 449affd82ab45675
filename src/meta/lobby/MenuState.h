#pragma once

#include "app/BmState.h"

class ChipmunkBodyC;
class EventC;

namespace Brindlemark {

class BaseState;
class FlyingResourcesManager;
class UIMainMenu;

/// What the lobby shows between battles: the player's army on its field, the camp beside it, and the tabs of
/// all kinds of battles. The open tab runs in it.
class MenuState final : public BmState {
  public:
    TYPE_NAME(MenuState)
    /// The tabs, from the top.
    enum SubMenuState { BATTLE, SAGA, EVENT, RAID, SHOP, NONE = -1 };

    void Construct(const IBmState& shared, BaseState* lobby);
    void Enter() override;
    void Execute() override;
    void Exit() override;
    void StateDataUpdated() override;

    /// Says that the army could be stronger, before it goes to battle.
    void PointOutArmyPower();

    /// The game has to start anew; the menu does so when nothing else is open.
    bool shouldRelogin = false;
    Ref<BaseState> m_lobby;
    Ref<UIMainMenu> m_menu;

  private:
    void ChangeMainMenuTab(EventC*, const Any& data);
    void CreateEditBounds();
    static void SetPhysics(bool edit);
    void TweenInMenuUI();
    /// What the battle has brought flies to the resource bar.
    void VisualizeResourceChangesAfterBattling();
    void PromptExitGame();
    void Unlink() override;

    Ref<FlyingResourcesManager> m_flyingResourcesManager;
    Handle<ChipmunkBodyC> m_editAreaCmb;
    int m_currentTabIndex = NONE;
};

}  // namespace Brindlemark
